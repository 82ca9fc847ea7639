// The matrices of the library: 3 x 3 as callers set them, 4 x 4 as GL takes them.
//
// `zvgMult...` functions multiply onto the right: what they add happens to a point first.

#pragma once

#include <cstdint>

#include "base/matrix4f.h"
#include "vg/math/fixed_point.h"

inline constexpr float kRadiansPerDegree = 0.017453292f;

// Row by row: x' = m[0] x + m[1] y + m[2], y' = m[3] x + m[4] y + m[5]. The last row is (0, 0, 1)
// but for images, whose matrix may be projective.
struct ZVGMatrix3x3 {
    float m[9] = {1, 0, 0, 0, 1, 0, 0, 0, 1};

    float& operator[](int element) { return m[element]; }
    float operator[](int element) const { return m[element]; }
    bool operator==(const ZVGMatrix3x3&) const = default;
};

// The same in 16.16 fixed point.
struct FixedMatrix {
    int32_t m[9] = {kFixedOne, 0, 0, 0, kFixedOne, 0, 0, 0, kFixedOne};

    int32_t& operator[](int element) { return m[element]; }
    int32_t operator[](int element) const { return m[element]; }
    bool operator==(const FixedMatrix&) const = default;
};

MATRIX4f zvgMatrixToGL(const ZVGMatrix3x3& matrix);
FixedMatrix zvgMatrixToFixed(const ZVGMatrix3x3& matrix);

// False, with `inverse` untouched, for a matrix that has none.
bool zvgInvertMatrix(const ZVGMatrix3x3& matrix, ZVGMatrix3x3& inverse);

// How long a unit becomes in the direction that the matrix shortens most. 0 without an inverse.
double smallest_scale(const ZVGMatrix3x3& matrix);

// Where the matrix puts a point; far away it stops at the end of the range.
ZVGIntVector2 transform_point(const FixedMatrix& matrix, ZVGIntVector2 point);

// a = a x b for matrices whose last row is (0, 0, 0, 1): that of `a` stays.
void zvgMatrixMultiply(MATRIX4f& a, const MATRIX4f& b);

MATRIX4f zvgMultMatrixTranslate(const MATRIX4f& m, float x, float y, float z);
MATRIX4f zvgMultMatrixScale(const MATRIX4f& m, float x, float y, float z);

// Right-handed turns about an axis.
MATRIX4f zvgMultRotateXRadian(const MATRIX4f& m, float angle);
MATRIX4f zvgMultRotateYRadian(const MATRIX4f& m, float angle);
MATRIX4f zvgMultRotateXDegrees(const MATRIX4f& m, float angle);
MATRIX4f zvgMultRotateYDegrees(const MATRIX4f& m, float angle);

// Multiplies a projection without perspective onto the matrix. An axis without extent is dropped.
void zvgMatrixOrtho(MATRIX4f& matrix, float left, float right, float bottom, float top, float near,
                    float far);

// A perspective projection.
MATRIX4f zvgMatrixFrustum(float left, float right, float bottom, float top, float near, float far);

// ---- The player calls none of this

// False, with `inverse` untouched, for a matrix that has none.
bool zvgInvertFixedMatrix(const FixedMatrix& matrix, FixedMatrix& inverse);
inline bool zvgFMatInv(ZVGMatrix3x3& inverse, const ZVGMatrix3x3& matrix)
{
    return zvgInvertMatrix(matrix, inverse);
}

// Right-handed turns about the z axis.
MATRIX4f zvgMultRotateZRadian(const MATRIX4f& m, float angle);
MATRIX4f zvgMultRotateZDegrees(const MATRIX4f& m, float angle);
