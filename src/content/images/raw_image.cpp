/*
 * Turns a raw picture into 4 bytes for each pixel. The format number in the header picks an entry
 * of `formats`, which gives the function that converts and the byte that missing pixels hold. The
 * target is filled with that byte before the conversion.
 */
#include "content/images/raw_image.h"

#include <algorithm>
#include <iterator>

#include "base/byte_order.h"
#include "content/images/pixel_conversion.h"

namespace {

using Bytes = std::span<const uint8_t>;
using Pixels = std::span<uint8_t>;

constexpr size_t kHeaderSize = 8;
constexpr uint8_t kWhite = 255;

struct Format {
    void (*convert)(Bytes source, size_t width, Pixels target);
    uint8_t missing;  // what each byte of a missing pixel is
};

// The place in this table is the format number in the file, so the order must stay.
constexpr Format formats[] = {
    {q5_OglRGB15ToRaw, kWhite},
    {q5_OglRGB16ToRaw, kWhite},
    {[](Bytes source, size_t, Pixels target) { q5_Ogl0RGBToRGB(source, target); }, kWhite},
    {[](Bytes source, size_t, Pixels target) { q5_OglconvertARGB(source, target); }, 0},
    {[](Bytes source, size_t, Pixels target) { q5_Ogl0RGB24ToRGB(source, target); }, kWhite},
};

}  // namespace

std::optional<RawImageHeader> read_raw_header(Bytes file)
{
    if (file.size() < kHeaderSize || file[2] >= std::size(formats)) return std::nullopt;
    return RawImageHeader{.format = file[2],
                          .width = uint16_t(read_little_endian(file.subspan(3, 2))),
                          .height = uint16_t(read_little_endian(file.subspan(5, 2))),
                          .has_alpha = file[7] != 0};
}

bool decode_raw_image(Bytes file, Pixels pixels)
{
    const auto header = read_raw_header(file);
    if (!header) return false;
    // At most 65535 * 65535 * 4, just below 2^34: in 32 bits it could wrap, and too small a target
    // would pass.
    const uint64_t size = uint64_t{header->width} * header->height * 4;
    if (pixels.size() < size) return false;

    const Format& format = formats[header->format];
    // The converter gets no more than the picture's bytes, even when the target is larger.
    pixels = pixels.first(size_t(size));
    std::ranges::fill(pixels, format.missing);
    format.convert(file.subspan(kHeaderSize), header->width, pixels);
    return true;
}
