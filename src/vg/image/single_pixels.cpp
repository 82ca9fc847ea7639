/*
 * Reads and writes one pixel as a colour by way of zvgCopyPixels, which converts between the
 * pixel's format and four bytes of VG_sRGBA_8888. Tiled reads first bring the position into the
 * picture and then load the pixel there.
 */
#include "vg/image/single_pixels.h"

#include <algorithm>

#include "base/numbers.h"

namespace {

constexpr PixelLayout single(VGImageFormat format) { return {format, kPackedRows, 1, 1}; }

// The place within the picture that is seen at `position`.
int32_t tiled(int32_t position, int32_t size, VGTilingMode mode)
{
    if (mode != VG_TILE_REPEAT && mode != VG_TILE_REFLECT) return std::clamp(position, 0, size - 1);
    // Reflection repeats after two sizes, with the edge pixel doubled: for size 4, position 4
    // gives place 4 and so 3, and -1 gives place 7 and so 0.
    const int64_t period = mode == VG_TILE_REPEAT ? int64_t{size} : 2 * int64_t{size};
    const int64_t place = (position % period + period) % period;
    return int32_t(place < size ? place : period - 1 - place);
}

}  // namespace

ZVGColor zvgLoadColor(const void* pixel, VGImageFormat format)
{
    // The zeros remain as the colour when the format has only alpha, since the copy then leaves it
    // alone.
    uint8_t channels[4] = {};
    zvgCopyPixels(channels, single(VG_sRGBA_8888), 0, 0, pixel, single(format), 0, 0, 1, 1);
    const auto part = [&](int channel) { return float(channels[channel]) / 255; };
    return {part(0), part(1), part(2), part(3)};
}

void zvgStoreColor(const ZVGColor& color, void* pixel, VGImageFormat format)
{
    const auto byte = [](float part) {
        return to_integer<uint8_t>(0.5 + std::clamp(double(part), 0.0, 1.0) * 255);
    };
    const uint8_t channels[] = {byte(color.red), byte(color.green), byte(color.blue),
                                byte(color.alpha)};
    zvgCopyPixels(pixel, single(format), 0, 0, channels, single(VG_sRGBA_8888), 0, 0, 1, 1);
}

ZVGColor zvgReadTiledPixel(int32_t x, int32_t y, int32_t width, int32_t height, VGTilingMode mode,
                           const void* pixels, const ZVGColor& fill)
{
    if (width < 1 || height < 1) return fill;
    const bool is_inside = x >= 0 && x < width && y >= 0 && y < height;
    if (!is_inside && mode == VG_TILE_FILL) return fill;
    // Rows follow each other without gaps.
    const size_t index =
        size_t(tiled(y, height, mode)) * size_t(width) + size_t(tiled(x, width, mode));
    return zvgLoadColor(static_cast<const uint8_t*>(pixels) + 4 * index, VG_sRGBA_8888);
}
