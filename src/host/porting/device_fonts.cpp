// Text in the fonts of the device, which the host measures and draws.

#include <algorithm>

#include "base/numbers.h"
#include "host/bitmap_pixels.h"
#include "host/device.h"
#include "host/host_callback.h"
#include "host/java_text.h"
#include "kernel/porting_layer.h"

namespace {

// The coverage of a text picture is its alpha, the highest byte of a pixel.
constexpr uint8_t coverage_of(uint32_t pixel) { return uint8_t(pixel >> 24); }

// A view of the caller's bytes, one byte for each pixel. Rows begin pitch bytes apart, and the
// bytes between width and pitch are left as they are.
struct CoverageImage {
    std::span<uint8_t> bytes;
    int32_t width, height, pitch;

    // The last row needs no padding: width 10, height 3 and pitch 12 need 2 * 12 + 10 = 34 bytes,
    // not 36. A negative row_extra makes pitch smaller than width and is refused here.
    bool is_sound() const
    {
        return width > 0 && height > 0 && pitch >= width &&
               bytes.size() >= size_t(height - 1) * size_t(pitch) + size_t(width);
    }
    uint8_t* row(int32_t y) const { return bytes.data() + size_t(y) * size_t(pitch); }
};

// The host draws the next text over this one, so it gets its bitmap back empty.
void take_from_bitmap(const CoverageImage& image, std::span<uint32_t> pixels, size_t pixels_in_row)
{
    const size_t width = std::min(pixels_in_row, size_t(image.width));
    // Stops early when the bitmap has fewer rows than the image. The last row may lack its
    // padding, so a row is taken as long as its width is there.
    for (int32_t y = 0; y < image.height && width <= pixels.size(); ++y) {
        const std::span row = pixels.first(width);
        std::ranges::transform(row, image.row(y), coverage_of);
        std::ranges::fill(row, 0u);
        pixels = pixels.subspan(std::min(pixels_in_row, pixels.size()));
    }
}

// The rows of the array lie without gaps, width pixels each, and only whole rows are copied. The
// division needs a width above 0, which is_sound has made sure of.
void take_from_array(const CoverageImage& image, const Vector<int32_t>& pixels)
{
    const auto width = size_t(image.width);
    const auto rows = std::min(size_t(image.height), pixels.size() / width);
    for (size_t y = 0; y < rows; ++y) {
        const std::span row(pixels.data() + y * width, width);
        std::ranges::transform(row, image.row(int32_t(y)), coverage_of);
    }
}

}  // namespace

void q5wa_fontGet(DeviceInfo& device, int32_t size, int32_t style)
{
    if (HostCallback host{device}) host.call(HostMethod::choose_font, jint(size), jint(style));
}

TextExtent q5wa_fontMeasureText(DeviceInfo& device, std::u16string_view text, int32_t limit)
{
    HostCallback host(device);
    if (!host) return {};
    if (!host.call(HostMethod::measure_text, java_text(host.java(), text), jint(limit))) {
        return {};
    }
    const Vector<int32_t> measured = host.ints_field(HostField::text_extent);
    if (measured.size() < 3) return {};
    // The host's count is held to the length of the text, so a caller can cut the text there.
    return {.character_count = uint32_t(std::min(saturate<size_t>(measured[0]), text.size())),
            .width = saturate<uint16_t>(measured[1]),
            .height = saturate<uint16_t>(measured[2])};
}

void q5wa_fontDrawText(DeviceInfo& device, std::u16string_view text, std::span<uint8_t> destination,
                       int32_t width, int32_t height, int32_t row_extra)
{
    const CoverageImage image = {destination, width, height, width + row_extra};
    HostCallback host(device);
    // Checked before the host draws, because both ways of copying write rows without looking at
    // the size of the destination again.
    if (!host || !image.is_sound()) return;
    if (!host.call(HostMethod::draw_text, java_text(host.java(), text), jint(width),
                   jint(height))) {
        return;
    }

    if (!host.has_native_pixels()) {
        take_from_array(image, host.ints_field(HostField::text_pixels));
    } else {
        const LockedBitmap bitmap(host, host.int_field(HostField::text_bitmap));
        take_from_bitmap(image, bitmap.pixels(),
                         saturate<size_t>(host.int_field(HostField::text_row_length)));
    }
}
