// 4 x 4 matrices of 16.16 numbers, column after column, the translation in elements 12 to 14.
//
// A point is a column, so in a x b it is mapped by b first. An affine matrix has (0, 0, 0, 1) as
// its bottom row. The target of an operation may be one of its operands.

#pragma once

#include "j3/math/vector3.h"

struct MATRIX4 {
    VFIXED m[16] = {kFixedOne, 0, 0, 0, 0, kFixedOne, 0, 0, 0, 0, kFixedOne, 0, 0, 0, 0, kFixedOne};

    VFIXED& operator[](int element) { return m[element]; }
    VFIXED operator[](int element) const { return m[element]; }
    bool operator==(const MATRIX4&) const = default;
};

// The affine matrix with these columns.
inline MATRIX4 matrix_of_columns(const VECTOR3& x, const VECTOR3& y, const VECTOR3& z,
                                 const VECTOR3& translation = {})
{
    const VECTOR3& t = translation;
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, t.x, t.y, t.z, kFixedOne}};
}

// Points and directions under a matrix: without its translation; with it, for an affine matrix.
inline void J3_VECTOR3_Transform3x3_2(VECTOR3& dst, const MATRIX4& m, const VECTOR3& v)
{
    dst = {j3_multiply(m[0], v.x) + j3_multiply(m[4], v.y) + j3_multiply(m[8], v.z),
           j3_multiply(m[1], v.x) + j3_multiply(m[5], v.y) + j3_multiply(m[9], v.z),
           j3_multiply(m[2], v.x) + j3_multiply(m[6], v.y) + j3_multiply(m[10], v.z)};
}
inline void J3_VECTOR3_Transform3x3(const MATRIX4& m, VECTOR3& v)
{
    J3_VECTOR3_Transform3x3_2(v, m, v);
}
inline void J3_VECTOR3_Transform4x3(VECTOR3& dst, const MATRIX4& m, const VECTOR3& v)
{
    J3_VECTOR3_Transform3x3_2(dst, m, v);
    J3_VECTOR3_Add2(dst, {m[12], m[13], m[14]});
}

inline bool j3_MATRIX4_IsIdentity(const MATRIX4& m) { return m == MATRIX4{}; }

// dst = a x b: whole; of affine matrices; the upper left 3 x 3 elements alone, which leaves the
// others in dst as they are; of a projection by an affine matrix.
void j3_MATRIX4_Multiply(MATRIX4& dst, const MATRIX4& a, const MATRIX4& b);
void j3_MATRIX4_Multiply4x3(MATRIX4& dst, const MATRIX4& a, const MATRIX4& b);
void j3_MATRIX4_Multiply3x3(MATRIX4& dst, const MATRIX4& a, const MATRIX4& b);
void j3_MATRIX4_MultiplyPxM(MATRIX4& dst, const MATRIX4& projection, const MATRIX4& m);

// The inverse of the 3 x 3 elements, without a translation. False, with the identity in dst, when
// there is none.
bool j3_MATRIX4_Inverse3x3(MATRIX4& dst, const MATRIX4& src);

// Projections. A view without width, height or depth leaves the matrix as it is.
void j3_MATRIX4_Frustum(MATRIX4& m, VFIXED left, VFIXED right, VFIXED bottom, VFIXED top,
                        VFIXED near, VFIXED far);
void j3_MATRIX4_Ortho(MATRIX4& m, VFIXED left, VFIXED right, VFIXED bottom, VFIXED top, VFIXED near,
                      VFIXED far);

// What a camera sees that stands at `eye`, by its axes, which have a length of 1. It looks
// along -z.
void j3_MATRIX4_LookAtRHExt(MATRIX4& m, const VECTOR3& eye, const VECTOR3& z_axis,
                            const VECTOR3& x_axis, const VECTOR3& y_axis);

// A scale alone.
inline void j3_OP_SetScale(MATRIX4& m, VFIXED x, VFIXED y, VFIXED z)
{
    m = {};
    m[0] = x, m[5] = y, m[10] = z;
}

// m = m x translation: the point is moved before m maps it.
inline void j3_OP_MulTranslate(MATRIX4& m, VFIXED x, VFIXED y, VFIXED z)
{
    VECTOR3 moved;
    J3_VECTOR3_Transform4x3(moved, m, {x, y, z});
    m[12] = moved.x, m[13] = moved.y, m[14] = moved.z;
}

// m = translation x m, for an affine m: the point is moved after m has mapped it.
inline void j3_OP_PreMulTranslate(MATRIX4& m, VFIXED x, VFIXED y, VFIXED z)
{
    m[12] += x, m[13] += y, m[14] += z;
}

// m = m x scale, and m = scale x m. A factor of 0 counts as the smallest number, so that the matrix
// keeps an inverse.
void j3_OP_MulScale(MATRIX4& m, VFIXED x, VFIXED y, VFIXED z);
void j3_OP_PreMulScale(MATRIX4& m, VFIXED x, VFIXED y, VFIXED z);

// m = m x scale for an affine m, where 0 stays 0.
void scale_columns(MATRIX4& m, const VECTOR3& scale);

// j3_OP_PreMulTranslate by a vector.
inline void j3_OP_PreMulTranslatev(MATRIX4& m, const VECTOR3& v)
{
    j3_OP_PreMulTranslate(m, v.x, v.y, v.z);
}

const MATRIX4& j3_MATRIX4_GetIdentity();

// ---- The player calls none of this

// A point under a matrix, divided by the fourth coordinate. Points without one become zero.
inline void J3_VECTOR3_TransformPrj(VECTOR3& dst, const MATRIX4& m, const VECTOR3& v)
{
    const auto row = [&](int r) {
        return int64_t{m[r]} * v.x + int64_t{m[r + 4]} * v.y + int64_t{m[r + 8]} * v.z;
    };
    const int64_t w = (row(3) >> 16) + m[15];
    const auto divided = [&](int r) {
        return VFIXED(divide(row(r) + int64_t{m[r + 12]} * kFixedOne, w));
    };
    dst = {divided(0), divided(1), divided(2)};
}

inline void j3_MATRIX4_Identity(MATRIX4& m) { m = {}; }
void j3_MATRIX4_Transpose(MATRIX4& dst, const MATRIX4& src);

// The inverse: of any matrix; of an affine one. False, with the identity in dst, when there is
// none.
bool j3_MATRIX4_Inverse(MATRIX4& dst, const MATRIX4& src);
bool j3_MATRIX4_Inverse4x3(MATRIX4& dst, const MATRIX4& src);

// What a camera sees that stands at `eye`, turned towards a target. It looks along -z.
void j3_MATRIX4_LookAtRH(MATRIX4& m, const VECTOR3& eye, const VECTOR3& target, const VECTOR3& up);

// By how much the matrix stretches each axis, and the most of the three. Only a matrix that does
// nothing but scale tells negative factors.
void j3_MATRIX4_DecomposeScale(const MATRIX4& m, VECTOR3& scale);
VFIXED j3_MATRIX4_DecomposeMaxScale(const MATRIX4& m);

// A translation alone.
inline void j3_OP_SetTranslate(MATRIX4& m, VFIXED x, VFIXED y, VFIXED z)
{
    m = {};
    m[12] = x, m[13] = y, m[14] = z;
}

// The operations for vectors, and under the names of this family.
inline void j3_OP_SetTranslatev(MATRIX4& m, const VECTOR3& v)
{
    j3_OP_SetTranslate(m, v.x, v.y, v.z);
}
inline void j3_OP_SetScalev(MATRIX4& m, const VECTOR3& v) { j3_OP_SetScale(m, v.x, v.y, v.z); }
inline void j3_OP_MulTranslatev(MATRIX4& m, const VECTOR3& v)
{
    j3_OP_MulTranslate(m, v.x, v.y, v.z);
}
inline void j3_OP_Multiply3x3(VECTOR3& dst, const MATRIX4& m, const VECTOR3& v)
{
    J3_VECTOR3_Transform3x3_2(dst, m, v);
}
inline void j3_OP_Multiply4x3(VECTOR3& dst, const MATRIX4& m, const VECTOR3& v)
{
    J3_VECTOR3_Transform4x3(dst, m, v);
}
void j3_OP_Multiply4x4(VECTOR3& dst, const MATRIX4& m, const VECTOR4& v);

inline void j3_MATRIX4_Copy(MATRIX4& dst, const MATRIX4& src) { dst = src; }
void j3_MATRIX4_Set(MATRIX4& m, const VFIXED (&elements)[16]);
void j3_MATRIX4_Add(MATRIX4& dst, const MATRIX4& a, const MATRIX4& b);
VFIXED j3_MATRIX4_Determinant(const MATRIX4& m);
