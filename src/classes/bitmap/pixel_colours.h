// Colours as scripts give them, 0xAARRGGBB, and as the four bytes of a pixel.

#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "base/color_transform.h"

using PixelBytes = std::array<uint8_t, 4>;

inline constexpr uint32_t kOpaqueAlpha = 0xFF000000;

// ---- Red, green, blue, alpha: the order of a bitmap's pixels

constexpr PixelBytes ENDIAN_CHANGE_HAS_ALPHA(uint32_t colour)
{
    return {uint8_t(colour >> 16), uint8_t(colour >> 8), uint8_t(colour), uint8_t(colour >> 24)};
}
constexpr PixelBytes ENDIAN_CHANGE_NO_ALPHA(uint32_t colour)
{
    return ENDIAN_CHANGE_HAS_ALPHA(colour | kOpaqueAlpha);
}

// ---- From colour to colour

// Red, green and blue times a fraction, each 255 at most.
constexpr uint32_t with_scaled_channels(uint32_t colour, uint32_t numerator, uint32_t denominator)
{
    const auto scaled = [&](int shift) {
        return std::min((colour >> shift & 0xFF) * numerator / denominator, 255u) << shift;
    };
    return (colour & kOpaqueAlpha) | scaled(16) | scaled(8) | scaled(0);
}
// The alpha must not be 0.
constexpr uint32_t _NONPREMULT(uint32_t colour)
{
    return with_scaled_channels(colour, 255, colour >> 24);
}

// ---- The player calls none of this

// Between 0xAARRGGBB and bytes in the order blue, green, red, alpha.
constexpr PixelBytes _ARGB2VCLR_A(uint32_t colour)
{
    return {uint8_t(colour), uint8_t(colour >> 8), uint8_t(colour >> 16), uint8_t(colour >> 24)};
}
constexpr PixelBytes _ARGB2VCLR(uint32_t colour) { return _ARGB2VCLR_A(colour | kOpaqueAlpha); }
constexpr PixelBytes _ARGB2VCLR_2(uint32_t colour, bool transparent)
{
    return transparent ? _ARGB2VCLR_A(colour) : _ARGB2VCLR(colour);
}

constexpr uint32_t _VCLR2ARGB_A(PixelBytes bytes)
{
    return uint32_t{bytes[3]} << 24 | uint32_t{bytes[2]} << 16 | uint32_t{bytes[1]} << 8 | bytes[0];
}
constexpr uint32_t _VCLR2ARGB(PixelBytes bytes) { return _VCLR2ARGB_A(bytes) | kOpaqueAlpha; }
constexpr uint32_t _VCLR2ARGB_2(PixelBytes bytes, bool transparent)
{
    return transparent ? _VCLR2ARGB_A(bytes) : _VCLR2ARGB(bytes);
}

// Red, green and blue times alpha.
constexpr uint32_t _PREMULT(uint32_t colour)
{
    return with_scaled_channels(colour, colour >> 24, 255);
}

// A channel that would fall below 0 becomes 255, like one that is too large.
constexpr uint32_t _CXFORM(uint32_t colour, const vcolor_transform& transform)
{
    const auto changed = [&](int shift, int32_t multiplier, int32_t addition) {
        const int32_t channel = uint8_t(colour >> shift);
        return std::min(uint32_t(addition + (multiplier * channel >> 8)), 255u) << shift;
    };
    return changed(24, transform.alpha_multiplier, transform.alpha_addition) |
           changed(16, transform.red_multiplier, transform.red_addition) |
           changed(8, transform.green_multiplier, transform.green_addition) |
           changed(0, transform.blue_multiplier, transform.blue_addition);
}
