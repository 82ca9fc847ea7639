// Points and directions of the 3D engine, in 16.16 numbers.
//
// Lengths come in two kinds: the short norm keeps all 16 bits behind the point but overflows from
// about 181 on; the long length reaches further and has 8 bits behind the point. The target of an
// operation may be one of its operands.

#pragma once

#include <algorithm>
#include <cstdint>

#include "j3/math/fixed_point.h"

// GL reads arrays of them in place.
struct VECTOR3 {
    VFIXED x = 0, y = 0, z = 0;
    bool operator==(const VECTOR3&) const = default;
};
static_assert(sizeof(VECTOR3) == 3 * sizeof(VFIXED));

// A colour or a homogeneous point.
struct VECTOR4 {
    VFIXED x = 0, y = 0, z = 0, w = 0;
    bool operator==(const VECTOR4&) const = default;
};

inline void J3_VECTOR3_Inverse(VECTOR3& v) { v = {-v.x, -v.y, -v.z}; }

inline void J3_VECTOR3_Add(VECTOR3& dst, const VECTOR3& a, const VECTOR3& b)
{
    dst = {a.x + b.x, a.y + b.y, a.z + b.z};
}
inline void J3_VECTOR3_Subtract(VECTOR3& dst, const VECTOR3& a, const VECTOR3& b)
{
    dst = {a.x - b.x, a.y - b.y, a.z - b.z};
}
inline void J3_VECTOR3_Add2(VECTOR3& v, const VECTOR3& a) { J3_VECTOR3_Add(v, v, a); }

// dst = v s for a 16.16 number; for a whole number.
inline void J3_VECTOR3_ScalarProduct(VECTOR3& dst, const VECTOR3& v, VFIXED s)
{
    dst = {j3_multiply(v.x, s), j3_multiply(v.y, s), j3_multiply(v.z, s)};
}
inline void J3_VECTOR3_ScalarProduct_i(VECTOR3& dst, const VECTOR3& v, int32_t n)
{
    dst = {v.x * n, v.y * n, v.z * n};
}

// The sum is rounded, not each product.
inline VFIXED J3_VECTOR3_DotProduct(const VECTOR3& a, const VECTOR3& b)
{
    return VFIXED((int64_t{a.x} * b.x + int64_t{a.y} * b.y + int64_t{a.z} * b.z) >> 16);
}

inline void J3_VECTOR3_CrossProduct(VECTOR3& dst, const VECTOR3& a, const VECTOR3& b)
{
    dst = {j3_multiply(a.y, b.z) - j3_multiply(a.z, b.y),
           j3_multiply(a.z, b.x) - j3_multiply(a.x, b.z),
           j3_multiply(a.x, b.y) - j3_multiply(a.y, b.x)};
}

// The short norm.
inline VFIXED J3_VECTOR3_GetNorm(const VECTOR3& v)
{
    return j3_MathSqrt(j3_multiply(v.x, v.x) + j3_multiply(v.y, v.y) + j3_multiply(v.z, v.z));
}

// The square of the length, 16.16 in 64 bits.
inline int64_t J3_VECTOR3_LengthSquare(const VECTOR3& v)
{
    return (int64_t{v.x} * v.x + int64_t{v.y} * v.y + int64_t{v.z} * v.z) >> 16;
}

// The long length.
inline VFIXED J3_VECTOR3_Length(const VECTOR3& v)
{
    return VFIXED(j3_IntSqrt64(J3_VECTOR3_LengthSquare(v)) << 8);
}

inline int64_t J3_VECTOR3_DistanceSquare(const VECTOR3& a, const VECTOR3& b)
{
    return J3_VECTOR3_LengthSquare({b.x - a.x, b.y - a.y, b.z - a.z});
}
inline VFIXED J3_VECTOR3_Distance(const VECTOR3& a, const VECTOR3& b)
{
    return J3_VECTOR3_Length({b.x - a.x, b.y - a.y, b.z - a.z});
}

// dst = src with a length of 1; zero when it has none. Vectors inside the unit cube go by the short
// norm, all others by the long length.
inline void J3_VECTOR3_Normalize2(VECTOR3& dst, const VECTOR3& src)
{
    const auto below_one = [](VFIXED c) { return -kFixedOne < c && c < kFixedOne; };
    const bool is_short = below_one(src.x) && below_one(src.y) && below_one(src.z);
    const VFIXED length = is_short ? J3_VECTOR3_GetNorm(src) : J3_VECTOR3_Length(src);
    dst = {j3_divide(src.x, length), j3_divide(src.y, length), j3_divide(src.z, length)};
}
inline void J3_VECTOR3_Normalize(VECTOR3& v) { J3_VECTOR3_Normalize2(v, v); }

// The smaller and the larger of each component.
inline void J3_VECTOR3_Minimize(VECTOR3& dst, const VECTOR3& a, const VECTOR3& b)
{
    dst = {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}
inline void J3_VECTOR3_Maximize(VECTOR3& dst, const VECTOR3& a, const VECTOR3& b)
{
    dst = {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

// Component by component, and without any shift: for operands that are whole numbers.
inline void J3_VECTOR3_ElementMul(VECTOR3& dst, const VECTOR3& a, const VECTOR3& b)
{
    dst = {a.x * b.x, a.y * b.y, a.z * b.z};
}

// ---- The player calls none of this

inline void J3_VECTOR3_Set(VECTOR3& v, VFIXED x, VFIXED y, VFIXED z) { v = {x, y, z}; }
inline void J3_VECTOR3_Copy(VECTOR3& dst, const VECTOR3& src) { dst = src; }
inline void J3_VECTOR3_SetZero(VECTOR3& v) { v = {}; }

inline void J3_VECTOR3_Subtract2(VECTOR3& v, const VECTOR3& a) { J3_VECTOR3_Subtract(v, v, a); }

// Of x, y and z alone.
inline VFIXED J3_VECTOR4_DotProduct(const VECTOR4& a, const VECTOR4& b)
{
    return j3_multiply(a.x, b.x) + j3_multiply(a.y, b.y) + j3_multiply(a.z, b.z);
}

// Towards the side from which the three points run counter-clockwise.
inline void J3_VECTOR3_CalcNormalVector(VECTOR3& dst, const VECTOR3& p0, const VECTOR3& p1,
                                        const VECTOR3& p2)
{
    VECTOR3 normal;
    J3_VECTOR3_CrossProduct(normal, {p1.x - p0.x, p1.y - p0.y, p1.z - p0.z},
                            {p2.x - p0.x, p2.y - p0.y, p2.z - p0.z});
    J3_VECTOR3_Normalize2(dst, normal);
}

// Whether two balls overlap; touching is not enough.
inline bool j3_Collision_SphereToSpere(const VECTOR3& centre1, VFIXED radius1,
                                       const VECTOR3& centre2, VFIXED radius2)
{
    return radius1 + radius2 > J3_VECTOR3_Distance(centre1, centre2);
}

// Component by component, and without any shift: for operands that are whole numbers.
inline void J3_VECTOR3_Lerp(VECTOR3& dst, const VECTOR3& a, const VECTOR3& b, int32_t t)
{
    dst = {a.x + t * (b.x - a.x), a.y + t * (b.y - a.y), a.z + t * (b.z - a.z)};
}
