// What the layers have in common when they count in 16.16 numbers and in whole roots. The vector
// library and the 3D engine have their own products and quotients, because they round differently.

#pragma once

#include <cmath>
#include <cstdint>

#include "base/affine_matrix.h"
#include "base/numbers.h"

constexpr VFIXED float_to_fixed(float value)
{
    return to_integer<VFIXED>(double(value) * kFixedOne);
}

constexpr float fixed_to_float(VFIXED value) { return float(value) * 0x1p-16f; }

constexpr double convert_fixed_to_double(VFIXED value) { return value / 65536.0; }

// Numbers beyond the range wrap, which content can see.
constexpr VFIXED convert_double_to_fixed(double value)
{
    const int32_t whole = to_integer<int32_t>(value);
    const int32_t fraction = to_integer<int32_t>((value - whole) * 65536.0);
    return VFIXED((uint32_t(whole) << 16) + uint32_t(fraction));
}

// The whole part of the root.
inline uint32_t whole_root(uint64_t x)
{
    // The double may have lost the lowest bits of x, so its root can be one too large.
    const auto root = uint64_t(std::sqrt(double(x)));
    if (root > UINT32_MAX || root * root > x) return uint32_t(root - 1);
    return uint32_t(root);
}
