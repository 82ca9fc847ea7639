/*
 * Computes roots, angles, sines and crossings in whole numbers, apart from some divisions and
 * roots in double. Sines, cosines and tangents count 4096 as 1 and angles count 4096 to the
 * degree, while vectors and orientations have 16 bits after the point. The orientation of a vector
 * comes from its length, then the arc cosine of x over that length, and last the sign of y.
 */
#include "vg/math/fixed_point.h"

#include <algorithm>
#include <cmath>

namespace {

// 4096 x sine of each whole degree of a quarter turn.
constexpr int16_t kSines[91] = {
    0,    71,   143,  214,  286,  357,  428,  499,  570,  641,  711,  782,  852,  921,  991,  1060,
    1129, 1198, 1266, 1334, 1401, 1468, 1534, 1600, 1666, 1731, 1796, 1860, 1923, 1986, 2048, 2110,
    2171, 2231, 2290, 2349, 2408, 2465, 2522, 2578, 2633, 2687, 2741, 2793, 2845, 2896, 2946, 2996,
    3044, 3091, 3138, 3183, 3228, 3271, 3314, 3355, 3396, 3435, 3474, 3511, 3547, 3582, 3617, 3650,
    3681, 3712, 3742, 3770, 3798, 3824, 3849, 3873, 3896, 3917, 3937, 3956, 3974, 3991, 4006, 4021,
    4034, 4046, 4056, 4065, 4074, 4080, 4086, 4090, 4094, 4095, 4096,
};

}  // namespace

uint32_t zvgISqrt(uint32_t x) { return whole_root(x); }

int32_t zvgIacos(int32_t cosine)
{
    constexpr int32_t one = 4096;
    // The smallest number has no positive counterpart, so the largest stands in.
    if (cosine < 0) return kHalfTurn - zvgIacos(cosine == INT32_MIN ? INT32_MAX : -cosine);
    if (cosine == 0) return kQuarterTurn;
    if (cosine == one) return 0;
    if (cosine > one) return -1;

    // acos c is about sqrt(2 (1 - c)) (1 + (1 - c) / 12 + ...).
    const auto rest = uint32_t(one - cosine);
    const uint32_t eighth = rest >> 3, highest = rest >> 10;
    // A cosine of 2048, a half, gives 15611819 / 64 = 243934, or 59.6 degrees. The root is at
    // least 1, since rest is not 0 here.
    const uint32_t series =
        7335 * rest - 109 + 9 * eighth * eighth + 3 * highest * highest * highest;
    return int32_t(series / zvgISqrt(2 * rest));
}

int32_t zvgIsin(int64_t angle)
{
    const auto turn = int32_t(angle % kFullTurn);
    if (turn < 0) return -zvgIsin(-turn);
    if (turn <= kQuarterTurn) return kSines[turn / kDegree];
    // Falling quarters mirror the table: 150 degrees reads entry 30, which is 2048. Parts of a
    // degree are cut off.
    if (turn < kHalfTurn) return kSines[(kHalfTurn - turn) / kDegree];
    if (turn > kHalfTurn + kQuarterTurn) return -kSines[(kFullTurn - turn) / kDegree];
    return -kSines[(turn - kHalfTurn) / kDegree];
}

bool zvgLineLineXsection(ZVGIntVector2 p0, ZVGIntVector2 d0, ZVGIntVector2 p1, ZVGIntVector2 d1,
                         ZVGIntVector2& crossing)
{
    const int64_t denominator = fixed_multiply_wide(d1.x, d0.y) - fixed_multiply_wide(d1.y, d0.x);
    if (denominator == 0) return false;

    const int64_t between_x = int64_t{p1.x} - p0.x, between_y = int64_t{p1.y} - p0.y;
    const int64_t numerator =
        fixed_multiply_wide(between_y, d1.x) - fixed_multiply_wide(between_x, d1.y);
    // The lines have no ends, so t may lie outside 0 to 1. From (0, 0) along (1, 1), the line
    // through (4, 0) along (0, 1) has t = -4 / -1 = 4, and the crossing is (4, 4).
    const double t = double(numerator) / double(denominator);
    crossing = {to_integer<int32_t>(p0.x + t * d0.x), to_integer<int32_t>(p0.y + t * d0.y)};
    return true;
}

namespace {

// The arc tangent as a straight line in each eighth of the way to 1.
constexpr struct {
    int32_t slope, offset;
} kArcTangents[8] = {{57, 29},    {55, 956},   {52, 4201},  {48, 10500},
                     {44, 19824}, {39, 31614}, {35, 45083}, {31, 59462}};

// Of a tangent from 1 to 4096.
int32_t shallow_arc_tangent(uint64_t tangent)
{
    // Zero would wrap round here, so arc_tangent deals with it first. A tangent of 2048 uses entry
    // 3: 48 x 2048 + 10500 = 108804, or 26.6 degrees.
    const auto& line = kArcTangents[(tangent - 1) / 512];
    return line.slope * int32_t(tangent) + line.offset;
}

// Of any tangent in the first quarter: steep ones are taken from the other side.
int32_t arc_tangent(uint64_t tangent)
{
    constexpr uint64_t one = 4096;
    if (tangent == 0) return 0;
    if (tangent <= one) return shallow_arc_tangent(tangent);
    // A tangent of 8192 becomes 2048, whose 26.6 degrees are taken from 90.
    const uint64_t inverse = one * one / tangent;
    return inverse == 0 ? kQuarterTurn : kQuarterTurn - shallow_arc_tangent(inverse);
}

// Negated as unsigned, which also holds for INT64_MIN.
uint64_t magnitude(int64_t value) { return value < 0 ? -uint64_t(value) : uint64_t(value); }

}  // namespace

uint32_t zvgI64Sqrt(uint64_t x) { return whole_root(x); }

int32_t zvgIatan2(int64_t y, int64_t x)
{
    if (x == 0) return y > 0 ? kQuarterTurn : -kQuarterTurn;
    if (y == 0) return x > 0 ? 0 : kHalfTurn;

    // The quotient is read with 4096 as 1, so y has to carry that factor: y = 12288 and x = 3 make
    // a tangent of 1.
    const int32_t angle = arc_tangent(magnitude(y) / magnitude(x));
    if (x > 0) return y > 0 ? angle : -angle;
    return y > 0 ? kHalfTurn - angle : angle - kHalfTurn;
}

namespace {

int64_t squared_length(ZVGIntVector2 v)
{
    return fixed_multiply_wide(v.x, v.x) + fixed_multiply_wide(v.y, v.y);
}

int32_t orientation_of(ZVGIntVector2 v, int32_t length)
{
    // A length that was rounded down can be less than x.
    const int32_t cosine = std::clamp(fixed_divide(v.x, length), -kFixedOne, kFixedOne);
    const int32_t sine = fixed_divide(v.y, length);

    const int64_t degrees = int64_t{zvgIacos(cosine >> 4)} << 4;
    const int64_t radians = (degrees * kFixedPi / 180 + kFixedOne / 2) >> 16;
    // The arc cosine covers only half a turn; below the x axis the angle is taken from a full one,
    // so (0, -1) gives three halves of pi.
    return int32_t(sine < 0 ? 2 * kFixedPi - radians : radians);
}

}  // namespace

int32_t zvgFixedVectorOrientation(ZVGIntVector2 v)
{
    const double length = std::sqrt(double(squared_length(v)) / kFixedOne);
    return orientation_of(v, to_integer<int32_t>(length * kFixedOne));
}

int32_t zvgIntVectorOrientation(ZVGIntVector2 v)
{
    // The length is a whole number here: (3, 4) gives 25 and then 5.
    const int64_t length = zvgISqrt(uint32_t(squared_length(v) >> 16));
    return orientation_of(v, saturate<int32_t>(length * kFixedOne));
}
