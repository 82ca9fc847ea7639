#include "content/images/pixel_conversion.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace {

// Calls `convert` with the places of each pixel.
template <size_t kSourceBytes, size_t kTargetBytes, class Convert>
void convert_packed(std::span<const uint8_t> source, std::span<uint8_t> target, Convert convert)
{
    const size_t count = std::min(source.size() / kSourceBytes, target.size() / kTargetBytes);
    const uint8_t* from = source.data();
    uint8_t* to = target.data();
    for (size_t pixel = 0; pixel < count; ++pixel, from += kSourceBytes, to += kTargetBytes) {
        convert(from, to);
    }
}

// The same for rows that are padded to a multiple of `kPadding` pixels.
template <size_t kSourceBytes, size_t kPadding, size_t kTargetBytes, class Convert>
void convert_rows(std::span<const uint8_t> source, size_t width, std::span<uint8_t> target,
                  Convert convert)
{
    const size_t source_row = (width + kPadding - 1) / kPadding * kPadding * kSourceBytes;
    const size_t target_row = width * kTargetBytes;
    while (!source.empty() && !target.empty() && width > 0) {
        const std::span row = target.first(std::min(target_row, target.size()));
        convert_packed<kSourceBytes, kTargetBytes>(source, row, convert);
        source = source.subspan(std::min(source_row, source.size()));
        target = target.subspan(row.size());
    }
}

// Of 5 bits of red at the top, 6 of green and 5 of blue.
void store_bgr(uint8_t* to, uint32_t pixel)
{
    to[0] = uint8_t((pixel & 31) << 3);
    to[1] = uint8_t((pixel >> 5 & 63) << 2);
    to[2] = uint8_t((pixel >> 11) << 3);
}

}  // namespace

void q5_256colormapToRGB(std::span<const uint8_t> table, std::span<const uint8_t> indexes,
                         size_t width, std::span<uint8_t> target)
{
    const size_t entries = table.size() / 3;
    convert_rows<1, 4, 3>(indexes, width, target, [&](const uint8_t* index, uint8_t* to) {
        constexpr uint8_t black[3] = {};
        std::memcpy(to, *index < entries ? &table[*index * 3] : black, 3);
    });
}

void q5_256colormapToARGB(std::span<const uint8_t> table, std::span<const uint8_t> indexes,
                          size_t width, std::span<uint8_t> target)
{
    const size_t entries = table.size() / 4;
    convert_rows<1, 4, 4>(indexes, width, target, [&](const uint8_t* index, uint8_t* to) {
        constexpr uint8_t transparent[4] = {};
        const uint8_t* colour = *index < entries ? &table[*index * 4] : transparent;
        to[0] = colour[3];
        std::memcpy(to + 1, colour, 3);
    });
}

void q5_RGB15ToRaw(std::span<const uint8_t> source, size_t width, std::span<uint8_t> target)
{
    convert_rows<2, 2, 3>(source, width, target, [](const uint8_t* from, uint8_t* to) {
        const uint32_t pixel = from[0] << 8 | from[1];
        to[0] = uint8_t((pixel >> 10 & 31) << 3);
        to[1] = uint8_t((pixel >> 5 & 31) << 3);
        to[2] = uint8_t((pixel & 31) << 3);
    });
}

void q5_0RGBToRGB(std::span<const uint8_t> source, std::span<uint8_t> target)
{
    convert_packed<4, 3>(source, target,
                         [](const uint8_t* from, uint8_t* to) { std::memcpy(to, from + 1, 3); });
}

void move_alpha_to_end(std::span<uint8_t> pixels)
{
    static_assert(std::endian::native == std::endian::little);
    convert_packed<4, 4>(pixels, pixels, [](const uint8_t* from, uint8_t* to) {
        uint32_t pixel = 0;
        std::memcpy(&pixel, from, 4);
        pixel = std::rotr(pixel, 8);
        std::memcpy(to, &pixel, 4);
    });
}

void q5_RGBXaddAlphaChannel(std::span<const uint8_t> alpha, std::span<uint8_t> target)
{
    convert_packed<1, 4>(alpha, target, [](const uint8_t* from, uint8_t* to) { to[3] = *from; });
}

// In whole words, which compilers turn into vector instructions.
void limit_colours_to_alpha(std::span<uint8_t> pixels)
{
    for (size_t i = 0; i + 4 <= pixels.size(); i += 4) {
        uint32_t pixel;
        std::memcpy(&pixel, &pixels[i], 4);
        const uint32_t alpha = pixel >> 24;
        pixel = std::min(pixel & 255, alpha) | std::min(pixel >> 8 & 255, alpha) << 8 |
                std::min(pixel >> 16 & 255, alpha) << 16 | alpha << 24;
        std::memcpy(&pixels[i], &pixel, 4);
    }
}

void premultiply_colours(std::span<uint8_t> pixels)
{
    convert_packed<4, 4>(pixels, pixels, [](const uint8_t* from, uint8_t* to) {
        const uint32_t alpha = from[3];
        for (int colour = 0; colour < 3; ++colour) {
            to[colour] = uint8_t((from[colour] * alpha + 127) / 255);
        }
    });
}

void average_rows(std::span<const uint8_t> rows, size_t width, size_t pixel_size,
                  std::span<uint8_t> target)
{
    if (rows.size() == target.size()) {
        std::memmove(target.data(), rows.data(), rows.size());
        return;
    }
    const size_t row_size = width * pixel_size, target_width = target.size() / pixel_size;
    uint8_t* to = target.data();
    for (size_t x = 0, left = 0, right; x < target_width; ++x, left = right) {
        right = (x + 1) * width / target_width * pixel_size;
        uint32_t sums[4] = {}, count = 0;
        for (size_t row = 0; row < rows.size(); row += row_size) {
            for (size_t pixel = row + left; pixel < row + right; pixel += pixel_size, ++count) {
                for (size_t i = 0; i < pixel_size; ++i) sums[i] += rows[pixel + i];
            }
        }
        for (size_t i = 0; i < pixel_size; ++i) *to++ = uint8_t((sums[i] + count / 2) / count);
    }
}

void q5_OglRGB15ToRaw(std::span<const uint8_t> source, size_t width, std::span<uint8_t> target)
{
    convert_rows<2, 2, 4>(source, width, target, [](const uint8_t* from, uint8_t* to) {
        const uint32_t pixel = from[0] | from[1] << 8;
        to[0] = uint8_t((pixel & 31) << 3);
        to[1] = uint8_t((pixel >> 5 & 31) << 3);
        to[2] = uint8_t((pixel >> 10 & 31) << 3);
        to[3] = 255;
    });
}

void q5_OglRGB16ToRaw(std::span<const uint8_t> source, size_t width, std::span<uint8_t> target)
{
    convert_rows<2, 2, 4>(source, width, target, [](const uint8_t* from, uint8_t* to) {
        store_bgr(to, from[0] | from[1] << 8);
        to[3] = 255;
    });
}

void q5_Ogl0RGBToRGB(std::span<const uint8_t> source, std::span<uint8_t> target)
{
    convert_packed<4, 4>(source, target, [](const uint8_t* from, uint8_t* to) {
        std::memcpy(to, from, 3);
        to[3] = 255;
    });
}

void q5_OglconvertARGB(std::span<const uint8_t> source, std::span<uint8_t> target)
{
    convert_packed<4, 4>(source, target,
                         [](const uint8_t* from, uint8_t* to) { std::memcpy(to, from, 4); });
}

void q5_Ogl0RGB24ToRGB(std::span<const uint8_t> source, std::span<uint8_t> target)
{
    convert_packed<3, 4>(source, target, [](const uint8_t* from, uint8_t* to) {
        std::memcpy(to, from, 3);
        to[3] = 255;
    });
}

void q5_convertARGB(std::span<const uint8_t> source, std::span<uint8_t> target)
{
    convert_packed<4, 4>(source, target, [](const uint8_t* from, uint8_t* to) {
        std::reverse_copy(from, from + 4, to);
    });
}

void q5_RGB16ToRaw(std::span<const uint8_t> source, size_t width, std::span<uint8_t> target)
{
    convert_rows<2, 2, 4>(source, width, target, [](const uint8_t* from, uint8_t* to) {
        store_bgr(to, from[0] << 8 | from[1]);
    });
}

void q5_RGBToARGB(std::span<const uint8_t> source, std::span<const uint8_t> alpha,
                  std::span<uint8_t> target)
{
    convert_packed<3, 4>(source, target,
                         [](const uint8_t* from, uint8_t* to) { std::memcpy(to, from, 3); });
    q5_RGBXaddAlphaChannel(alpha, target);
}
