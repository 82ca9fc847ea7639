// What the vector library and the 3D engine have in common when they count in 16.16 numbers and in
// whole roots. Each has its own products and quotients, because they round differently.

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

// The whole part of the root.
inline uint32_t whole_root(uint64_t x)
{
    // The double may have lost the lowest bits of x, so its root can be one too large.
    const auto root = uint64_t(std::sqrt(double(x)));
    if (root > UINT32_MAX || root * root > x) return uint32_t(root - 1);
    return uint32_t(root);
}
