// Floats at the edge of the 3D engine: what GL takes as uniforms, and the float arithmetic of hit
// tests, skinning and effectors.
//
// Each product and each sum is rounded on its own, in the order written here. The target of an
// operation may be one of its operands.

#pragma once

#include "base/matrix4f.h"
#include "j3/math/matrix4.h"

struct VECTOR3f {
    float x = 0, y = 0, z = 0;
    bool operator==(const VECTOR3f&) const = default;
};

struct VECTOR4f {
    float x = 0, y = 0, z = 0, w = 0;
    bool operator==(const VECTOR4f&) const = default;
};

inline void J3_VECTOR3_CopyToFloat(VECTOR3f& dst, const VECTOR3& src)
{
    dst = {fixed_to_float(src.x), fixed_to_float(src.y), fixed_to_float(src.z)};
}
inline void J3_VECTOR4_CopyToFloat(VECTOR4f& dst, const VECTOR4& src)
{
    dst = {fixed_to_float(src.x), fixed_to_float(src.y), fixed_to_float(src.z),
           fixed_to_float(src.w)};
}

// The whole matrix; all but the bottom row, which an affine matrix has set once.
inline void j3_MATRIX4_CopyToFloat(MATRIX4f& dst, const MATRIX4& src)
{
    for (int i = 0; i < 16; ++i) dst[i] = fixed_to_float(src[i]);
}
inline void j3_MATRIX4_CopyToFloat4x3(MATRIX4f& dst, const MATRIX4& src)
{
    for (int column = 0; column < 16; column += 4) {
        for (int i = column; i < column + 3; ++i) dst[i] = fixed_to_float(src[i]);
    }
}

inline void J3_VECTOR3f_Add(VECTOR3f& dst, const VECTOR3f& a, const VECTOR3f& b)
{
    dst = {a.x + b.x, a.y + b.y, a.z + b.z};
}
inline void J3_VECTOR3f_Subtract(VECTOR3f& dst, const VECTOR3f& a, const VECTOR3f& b)
{
    dst = {a.x - b.x, a.y - b.y, a.z - b.z};
}
inline float J3_VECTOR3f_DotProduct(const VECTOR3f& a, const VECTOR3f& b)
{
    return (a.y * b.y + a.x * b.x) + a.z * b.z;
}
inline void J3_VECTOR3f_CrossProduct(VECTOR3f& dst, const VECTOR3f& a, const VECTOR3f& b)
{
    dst = {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

// A direction under a matrix, without its translation.
inline void J3_VECTOR3f_Transform3x3_2(VECTOR3f& dst, const MATRIX4f& m, const VECTOR3f& v)
{
    const auto row = [&](int r) { return (v.y * m[4 + r] + v.x * m[r]) + v.z * m[8 + r]; };
    dst = {row(0), row(1), row(2)};
}

// dst = a x b for affine matrices.
void j3_MATRIX4f_Multiply4x3(MATRIX4f& dst, const MATRIX4f& a, const MATRIX4f& b);

// The inverse of an affine matrix; false, with the identity in dst, when there is none.
bool j3_MATRIX4f_Inverse4x3(MATRIX4f& dst, const MATRIX4f& src);

// ---- The player calls none of this

// All but the zeros of a projection.
inline void j3_MATRIX4_CopyToFloatP(MATRIX4f& dst, const MATRIX4& src)
{
    dst[0] = fixed_to_float(src[0]);
    dst[5] = fixed_to_float(src[5]);
    for (int i = 8; i < 16; ++i) dst[i] = fixed_to_float(src[i]);
}

inline void j3_MATRIX4f_CopyToFixed(MATRIX4& dst, const MATRIX4f& src)
{
    for (int i = 0; i < 16; ++i) dst[i] = float_to_fixed(src[i]);
}

inline void j3_MATRIX4f_Identity(MATRIX4f& m) { m = {}; }
inline void J3_VECTOR3f_SetZero(VECTOR3f& v) { v = {}; }
inline void J3_VECTOR4f_SetZero(VECTOR4f& v) { v = {}; }
