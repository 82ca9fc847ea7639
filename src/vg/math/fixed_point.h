// Integers that stand for fractions: 16.16 fixed point (0x10000 is 1), and whole-number roots and
// angles.
//
// Angles are degrees x 4096, sines and cosines 4096 for 1, unless a function tells otherwise.

#pragma once

#include <cstddef>
#include <cstdint>

#include "base/fixed_point.h"

// A point or a distance in 16.16 fixed point. GL reads arrays of them in place.
struct ZVGIntVector2 {
    int32_t x = 0, y = 0;
    bool operator==(const ZVGIntVector2&) const = default;
};
static_assert(sizeof(ZVGIntVector2) == 8 && offsetof(ZVGIntVector2, y) == 4);

// Far away, sums stop at the end of the range.
constexpr ZVGIntVector2 operator+(ZVGIntVector2 a, ZVGIntVector2 b)
{
    return {saturate<int32_t>(int64_t{a.x} + b.x), saturate<int32_t>(int64_t{a.y} + b.y)};
}
constexpr ZVGIntVector2 operator-(ZVGIntVector2 a, ZVGIntVector2 b)
{
    return {saturate<int32_t>(int64_t{a.x} - b.x), saturate<int32_t>(int64_t{a.y} - b.y)};
}

inline constexpr int32_t kFixedPi = 205887;

inline constexpr int32_t kDegree = 4096;
inline constexpr int32_t kQuarterTurn = 90 * kDegree;
inline constexpr int32_t kHalfTurn = 180 * kDegree;
inline constexpr int32_t kFullTurn = 360 * kDegree;

// The product rounded to the nearest, as wide as it comes: squares of long lengths need the room.
constexpr int64_t fixed_multiply_wide(int64_t a, int64_t b) { return (a * b + 0x8000) >> 16; }

// The whole part of the root.
uint32_t zvgISqrt(uint32_t x);

// From 0 for a cosine of 1 to half a turn for -1, up to three degrees off; -1 above 1.
int32_t zvgIacos(int32_t cosine);

// By whole degrees.
int32_t zvgIsin(int64_t angle);

// Where the lines p0 + t d0 and p1 + s d1 cross; false, with `crossing` untouched, for parallels.
bool zvgLineLineXsection(ZVGIntVector2 p0, ZVGIntVector2 d0, ZVGIntVector2 p1, ZVGIntVector2 d1,
                         ZVGIntVector2& crossing);

// ---- The player calls none of this

// The product rounded to the nearest.
constexpr int32_t fixed_multiply(int32_t a, int32_t b)
{
    return int32_t(fixed_multiply_wide(a, b));
}

// The quotient with half the divisor added first; 0 for a divisor of 0.
constexpr int32_t fixed_divide(int32_t a, int32_t b)
{
    return int32_t(divide((int64_t{a} << 16) + (b >> 1), int64_t{b}));
}

// The whole part of the root.
uint32_t zvgI64Sqrt(uint64_t x);

// The angle whose tangent is y / x, from minus half a turn to half a turn. The quotient is taken in
// whole numbers and read as a tangent of 4096 for 1, so y comes multiplied by 4096.
int32_t zvgIatan2(int64_t y, int64_t x);

// The direction of a 16.16 vector in radians, 16.16, from 0 to 2 pi; a quarter turn for one without
// length.
int32_t zvgFixedVectorOrientation(ZVGIntVector2 v);

// The same by its length in whole units, so that one shorter than 1 has no length.
int32_t zvgIntVectorOrientation(ZVGIntVector2 v);
