#include "vg/image/pixel_formats.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

struct Pixel {
    uint8_t r = 0, g = 0, b = 0, a = 255;

    bool has_color() const { return r || g || b; }
};

// What a premultiplied colour is multiplied by to undo it, 65536 for 1.
constexpr std::array<uint32_t, 256> make_alpha_quotients()
{
    std::array<uint32_t, 256> quotients = {65536};
    for (uint32_t alpha = 1; alpha < 256; ++alpha) quotients[alpha] = (255u << 16) / alpha;
    return quotients;
}
constexpr std::array<uint32_t, 256> g_tblDivAlp = make_alpha_quotients();

// Both ways round to the nearest: a picture that goes to and fro stays as it is.
Pixel without_alpha(Pixel p)
{
    const uint32_t quotient = g_tblDivAlp[p.a];
    const auto divided = [quotient](uint8_t c) {
        return uint8_t(std::min(255u, (c * quotient + 0x7FFF) >> 16));
    };
    return {divided(p.r), divided(p.g), divided(p.b), p.a};
}

Pixel premultiplied(Pixel p)
{
    const auto multiplied = [&p](uint8_t c) {
        const uint32_t product = c * p.a + 128u;
        return uint8_t((product + (product >> 8)) >> 8);  // divided by 255
    };
    return {multiplied(p.r), multiplied(p.g), multiplied(p.b), p.a};
}

constexpr bool is_premultiplied(VGImageFormat format)
{
    return format == VG_sRGBA_8888_PRE || format == VG_sARGB_8888_PRE;
}

constexpr int32_t size_of(VGImageFormat format)
{
    switch (format) {
        case VG_A_8:
            return 1;
        case VG_sRGB_565:
            return 2;
        case VG_sRGB_888_ZKI:
            return 3;
        default:
            return 4;
    }
}

template <VGImageFormat format>
Pixel load(const uint8_t* p)
{
    if constexpr (format == VG_A_8) return {0, 0, 0, p[0]};
    if constexpr (format == VG_sRGB_888_ZKI) return {p[0], p[1], p[2]};
    if constexpr (format == VG_sARGB_8888_PRE) return {p[1], p[2], p[3], p[0]};
    if constexpr (format == VG_sRGB_565) {
        const uint32_t word = p[0] | p[1] << 8;
        return {uint8_t(word >> 8 & 0xF8), uint8_t(word >> 3 & 0xFC), uint8_t(word << 3 & 0xF8)};
    }
    if constexpr (format == VG_sRGBA_8888 || format == VG_sRGBA_8888_PRE)
        return {p[0], p[1], p[2], p[3]};
}

template <VGImageFormat format>
void store(uint8_t* p, Pixel pixel)
{
    const auto [r, g, b, a] = pixel;
    if constexpr (format == VG_A_8) {
        p[0] = a;
    } else if constexpr (format == VG_sRGB_565) {
        p[0] = uint8_t((g >> 2) << 5 | b >> 3);
        p[1] = uint8_t((r & 0xF8) | g >> 5);
    } else if constexpr (format == VG_sARGB_8888_PRE) {
        p[0] = a, p[1] = r, p[2] = g, p[3] = b;
    } else {
        p[0] = r, p[1] = g, p[2] = b;
        if constexpr (format != VG_sRGB_888_ZKI) p[3] = a;
    }
}

// Coverage that is taken from a picture has none where that is black.
template <VGImageFormat from, VGImageFormat to>
Pixel convert(Pixel pixel)
{
    constexpr bool from_rgba = from == VG_sRGBA_8888 || from == VG_sRGBA_8888_PRE;
    if constexpr (from_rgba && to == VG_A_8) {
        if (!pixel.has_color()) pixel.a = 0;
    } else if constexpr (from == VG_sRGBA_8888 && is_premultiplied(to)) {
        return premultiplied(pixel);
    } else if constexpr (is_premultiplied(from) && !is_premultiplied(to) && to != VG_A_8) {
        return without_alpha(pixel);
    }
    return pixel;
}

using RowConverter = void (*)(const uint8_t* from, uint8_t* to, size_t count);

template <VGImageFormat from, VGImageFormat to>
void convert_row(const uint8_t* source, uint8_t* destination, size_t count)
{
    if constexpr (from == to) {
        std::memcpy(destination, source, count * size_of(to));
        return;
    }
    for (size_t i = 0; i < count; ++i, source += size_of(from), destination += size_of(to)) {
        if constexpr (from == VG_A_8) {
            if constexpr (to == VG_sRGBA_8888 || to == VG_sRGBA_8888_PRE)
                destination[3] = source[0];
            if constexpr (to == VG_sARGB_8888_PRE) destination[0] = source[0];
        } else {
            store<to>(destination, convert<from, to>(load<from>(source)));
        }
    }
}

template <VGImageFormat from>
RowConverter converter_to(VGImageFormat to)
{
    switch (to) {
        case VG_sRGBA_8888:
            return convert_row<from, VG_sRGBA_8888>;
        case VG_sRGBA_8888_PRE:
            return convert_row<from, VG_sRGBA_8888_PRE>;
        case VG_sRGB_565:
            return convert_row<from, VG_sRGB_565>;
        case VG_A_8:
            return convert_row<from, VG_A_8>;
        case VG_sRGB_888_ZKI:
            return convert_row<from, VG_sRGB_888_ZKI>;
        case VG_sARGB_8888_PRE:
            return convert_row<from, VG_sARGB_8888_PRE>;
    }
    return nullptr;
}

RowConverter find_converter(VGImageFormat from, VGImageFormat to)
{
    switch (from) {
        case VG_sRGBA_8888:
            return converter_to<VG_sRGBA_8888>(to);
        case VG_sRGBA_8888_PRE:
            return converter_to<VG_sRGBA_8888_PRE>(to);
        case VG_sRGB_565:
            return converter_to<VG_sRGB_565>(to);
        case VG_A_8:
            return converter_to<VG_A_8>(to);
        case VG_sRGB_888_ZKI:
            return converter_to<VG_sRGB_888_ZKI>(to);
        case VG_sARGB_8888_PRE:
            return converter_to<VG_sARGB_8888_PRE>(to);
    }
    return nullptr;
}

// What is left of a copy along one axis.
struct Extent {
    int64_t destination, source, length;
};

Extent clipped(int64_t destination, int64_t source, int64_t length, int64_t destination_size,
               int64_t source_size)
{
    const int64_t outside = std::max({int64_t{0}, -destination, -source});
    destination += outside;
    source += outside;
    length = std::min({length - outside, destination_size - destination, source_size - source});
    return {destination, source, length};
}

}  // namespace

bool is_image_format(int32_t number)
{
    constexpr int32_t formats[] = {VG_sRGBA_8888, VG_sRGBA_8888_PRE, VG_sRGB_565,
                                   VG_A_8,        VG_sRGB_888_ZKI,   VG_sARGB_8888_PRE};
    return std::ranges::find(formats, number) != std::end(formats);
}

int32_t bytes_per_pixel(VGImageFormat format) { return size_of(format); }

void zvgCopyPixels(void* destination, const PixelLayout& destination_layout, int32_t destination_x,
                   int32_t destination_y, const void* source, const PixelLayout& source_layout,
                   int32_t source_x, int32_t source_y, int32_t width, int32_t height)
{
    const Extent across =
        clipped(destination_x, source_x, width, destination_layout.width, source_layout.width);
    const Extent down =
        clipped(destination_y, source_y, height, destination_layout.height, source_layout.height);
    if (across.length <= 0 || down.length <= 0) return;

    const auto place = [](const PixelLayout& layout, int64_t x, int64_t y) {
        return size_t(y) * layout.bytes_per_row() + size_t(x) * size_t(size_of(layout.format));
    };
    auto* to = static_cast<uint8_t*>(destination) +
               place(destination_layout, across.destination, down.destination);
    auto* from =
        static_cast<const uint8_t*>(source) + place(source_layout, across.source, down.source);
    const RowConverter convert = find_converter(source_layout.format, destination_layout.format);
    for (int64_t row = 0; row < down.length; ++row) {
        convert(from, to, size_t(across.length));
        to += destination_layout.bytes_per_row();
        from += source_layout.bytes_per_row();
    }
}
