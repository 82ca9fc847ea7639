// Points, directions and turns in space, for users of the library's 4 x 4 matrices.
//
// The player calls none of this.

#pragma once

#include "vg/math/matrices.h"

struct ZVGVector2 {
    float x = 0, y = 0;
};

struct ZVGVector3 {
    float x = 0, y = 0, z = 0;
};

struct ZVGVector4 {
    float x = 0, y = 0, z = 0, w = 0;
};

struct ZVGRectangle {
    float x = 0, y = 0, width = 0, height = 0;
};

inline void zvgRectangleSet(ZVGRectangle& rectangle, float x, float y, float width, float height)
{
    rectangle = {x, y, width, height};
}

// The direction in radians, from 0 to 2 pi.
float zvgVectorOrientation(ZVGVector2 v);

ZVGVector3 zvgAddVecf(const ZVGVector3& a, const ZVGVector3& b);
ZVGVector3 zvgSubVecf(const ZVGVector3& a, const ZVGVector3& b);
ZVGVector3 zvgCrossProductf(const ZVGVector3& a, const ZVGVector3& b);
ZVGVector3 zvgNormalizeVecf(const ZVGVector3& v);  // of any length but 0

MATRIX4f zvgMatrixTranslate(float x, float y, float z);
MATRIX4f zvgMatrixScale(float x, float y, float z);

MATRIX4f zvgRotateXRadian(float angle);
MATRIX4f zvgRotateYRadian(float angle);
MATRIX4f zvgRotateZRadian(float angle);
MATRIX4f zvgRotateXDegrees(float angle);
MATRIX4f zvgRotateYDegrees(float angle);
MATRIX4f zvgRotateZDegrees(float angle);

// A turn about any axis; none about an axis without length.
MATRIX4f zvgMatrixRotateRadian(const ZVGVector3& axis, float angle);
MATRIX4f zvgMultMatrixRotateRadian(const MATRIX4f& m, const ZVGVector3& axis, float angle);
MATRIX4f zvgMatrixRotateDegrees(const ZVGVector3& axis, float angle);
MATRIX4f zvgMultMatrixRotateDegrees(const MATRIX4f& m, const ZVGVector3& axis, float angle);
void zvgMatrixRotate(MATRIX4f& m, float degrees, float x, float y, float z);

// Puts `eye` at the origin, with `centre` straight ahead.
MATRIX4f zvgLookatMatf(const ZVGVector3& eye, const ZVGVector3& centre, const ZVGVector3& up);

// False, with `inverse` untouched, for a matrix that has none.
bool zvgInvMat4x4f(const MATRIX4f& matrix, MATRIX4f& inverse);

ZVGVector4 zvgTransformHomPointf(const MATRIX4f& matrix, const ZVGVector4& point);
ZVGVector3 zvgTransformPointf(const MATRIX4f& matrix, const ZVGVector3& point);
ZVGVector3 zvgTransformVecf(const MATRIX4f& matrix, const ZVGVector3& vector);  // does not move it
