// The pixels of a bitmap in memory, and areas of them: what all operations of BitmapData work on.
// Nothing here knows of scripts or of the GPU.
//
// A pixel is four bytes: red, green, blue and straight alpha. The alpha of an opaque bitmap begins
// as 255, but some operations write it all the same, so the flag says nothing about the byte.

#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>

#include "classes/bitmap/pixel_colours.h"

inline constexpr size_t kPixelBytes = 4;

// Owns nothing. The top row comes first, and there is no gap between rows.
struct PixelStore {
    uint8_t* bytes = nullptr;
    int32_t width = 0, height = 0;
    bool transparent = true;

    bool contains(int64_t x, int64_t y) const
    {
        return x >= 0 && x < width && y >= 0 && y < height;
    }
    uint8_t* at(int64_t x, int64_t y) const { return bytes + size_t(y * width + x) * kPixelBytes; }
};

// Scripts give any 32-bit numbers, so sums and differences of them take 64 bits.
struct PixelPoint {
    int64_t x = 0, y = 0;
};

struct PixelArea {
    int64_t x = 0, y = 0, width = 0, height = 0;
    bool operator==(const PixelArea&) const = default;

    bool is_empty() const { return width < 1 || height < 1; }
    size_t row_bytes() const { return size_t(width) * kPixelBytes; }
};

inline PixelArea area_of(const PixelStore& store, PixelPoint corner = {})
{
    return {corner.x, corner.y, store.width, store.height};
}

inline PixelArea common_area(const PixelArea& a, const PixelArea& b)
{
    const int64_t x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::min(a.x + a.width, b.x + b.width) - x,
            std::min(a.y + a.height, b.y + b.height) - y};
}

// ---- A pixel as one word, 0xAABBGGRR

static_assert(std::endian::native == std::endian::little);

inline uint32_t load_pixel(const uint8_t* place)
{
    uint32_t pixel;
    std::memcpy(&pixel, place, sizeof(pixel));
    return pixel;
}
inline void store_pixel(uint8_t* place, uint32_t pixel)
{
    std::memcpy(place, &pixel, sizeof(pixel));
}

// From a pixel to a script's colour, and back.
inline uint32_t swap_red_and_blue(uint32_t word)
{
    return (word & 0xFF00FF00) | (word >> 16 & 0xFF) | (word & 0xFF) << 16;
}

// The pixel with which a colour fills the store.
inline uint32_t fill_pixel(const PixelStore& store, uint32_t colour)
{
    return std::bit_cast<uint32_t>(store.transparent ? ENDIAN_CHANGE_HAS_ALPHA(colour)
                                                     : ENDIAN_CHANGE_NO_ALPHA(colour));
}

// The colour of the new pixel with the sum of both alphas, which wraps.
inline uint32_t with_added_alpha(uint32_t new_pixel, uint32_t old_pixel)
{
    return new_pixel + (old_pixel & kOpaqueAlpha);
}
