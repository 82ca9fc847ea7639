// Points, directions and turns in space, for users of the library's 4 x 4 matrices.

#pragma once

#include "vg/math/matrices.h"

struct ZVGVector3 {
    float x = 0, y = 0, z = 0;
};

struct ZVGVector4 {
    float x = 0, y = 0, z = 0, w = 0;
};

ZVGVector3 zvgAddVecf(const ZVGVector3& a, const ZVGVector3& b);
ZVGVector3 zvgSubVecf(const ZVGVector3& a, const ZVGVector3& b);
ZVGVector3 zvgCrossProductf(const ZVGVector3& a, const ZVGVector3& b);
ZVGVector3 zvgNormalizeVecf(const ZVGVector3& v);  // of any length but 0

// A turn about any axis, in radians; none about an axis without length.
MATRIX4f zvgMatrixRotateRadian(const ZVGVector3& axis, float angle);
MATRIX4f zvgMultMatrixRotateRadian(const MATRIX4f& m, const ZVGVector3& axis, float angle);

// Puts `eye` at the origin, with `centre` straight ahead.
MATRIX4f zvgLookatMatf(const ZVGVector3& eye, const ZVGVector3& centre, const ZVGVector3& up);

// False, with `inverse` untouched, for a matrix that has none.
bool zvgInvMat4x4f(const MATRIX4f& matrix, MATRIX4f& inverse);

ZVGVector4 zvgTransformHomPointf(const MATRIX4f& matrix, const ZVGVector4& point);
ZVGVector3 zvgTransformPointf(const MATRIX4f& matrix, const ZVGVector3& point);
ZVGVector3 zvgTransformVecf(const MATRIX4f& matrix, const ZVGVector3& vector);  // does not move it
