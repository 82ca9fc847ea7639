// The numbers of the 3D engine are 16.16, and its angles are degrees.
//
// Products are rounded down and quotients towards zero; in a sum of products each is rounded on its
// own. All results wrap in 32 bits. Sines and cosines are those of the C library in single
// precision.

#pragma once

#include <cstdint>

#include "base/fixed_point.h"

constexpr VFIXED j3_multiply(VFIXED a, VFIXED b) { return VFIXED((int64_t{a} * b) >> 16); }

// 0 for a divisor of 0.
constexpr VFIXED j3_divide(VFIXED a, VFIXED b)
{
    return VFIXED(divide(int64_t{a} * kFixedOne, int64_t{b}));
}

// The root of a 16.16 number; 0 below 0, where there is none.
VFIXED j3_MathSqrt(VFIXED x);

// The whole part of the root; 0 below 0.
inline int64_t j3_IntSqrt64(int64_t n) { return n < 0 ? 0 : whole_root(uint64_t(n)); }

constexpr float degrees_to_radians(VFIXED degrees)
{
    return fixed_to_float(degrees) * 0.017453292f;
}
constexpr VFIXED radians_to_degrees(float radians) { return float_to_fixed(radians * 57.29578f); }

struct SineAndCosine {
    VFIXED sine = 0, cosine = kFixedOne;
};
SineAndCosine sine_and_cosine(VFIXED degrees);

// The angle of a cosine, in degrees. Those beyond 1, which come from rounding, count as 1.
VFIXED arc_cosine(VFIXED cosine);

// ---- The player calls none of this

// 1 by the root of a 16.16 number; 0 below 0, where there is none.
VFIXED j3_MathIsqrt(VFIXED x);

// The angle of a sine, in degrees. Those beyond 1 count as 1.
VFIXED arc_sine(VFIXED sine);

// The direction of (x, y), from minus half a turn to half a turn.
VFIXED arc_tangent(VFIXED y, VFIXED x);
