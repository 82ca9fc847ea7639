/*
 * Blends one pixel at a time in whole numbers. The functions for packed pixels give mix_channels a
 * rule for one channel, and it runs that rule for red, green and blue. Those for three bytes pack
 * their input, call the packed function through blend_bytes and store the result with blue first,
 * so both forms give the same colours. Nothing is kept between calls but a constant table of
 * divisors.
 */
#include "display/raster/pixel_blending.h"

#include <array>

#include "base/pixel_colour.h"

namespace {

// 255 / alpha in 8.8.
constexpr std::array<uint16_t, 256> alpha_divisor = [] {
    std::array<uint16_t, 256> table = {};
    // Begins at 1 to avoid a division by zero; entry 0 stays 0. 65280 is 255 * 256, so the largest
    // entry, for alpha 1, still fits 16 bits. Alpha 128 gives 510, which is 1.99.
    for (uint32_t alpha = 1; alpha < table.size(); ++alpha) table[alpha] = uint16_t(65280 / alpha);
    return table;
}();

uint32_t packed(RedGreenBlue bytes) { return uint32_t(bytes[0] << 16 | bytes[1] << 8 | bytes[2]); }

void store(BlueGreenRed bytes, uint32_t pixel)
{
    // The lowest byte of the pixel is blue and goes first; the top byte is dropped.
    for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = uint8_t(pixel >> 8 * i);
}

template <auto blend>
void blend_bytes(RedGreenBlue source, BlueGreenRed destination, const vcolor_transform& transform,
                 uint8_t alpha)
{
    // The destination has blue first, so its bytes are taken backwards to match the order of
    // packed().
    const auto under = uint32_t(destination[2] << 16 | destination[1] << 8 | destination[0]);
    store(destination, blend(packed(source), under, transform, alpha));
}

}  // namespace

uint32_t blend_pixel(uint32_t source, uint32_t destination, uint8_t alpha)
{
    return mix_channels(source, destination, [&](int32_t over, int32_t under) {
        // The shift rounds down: at alpha 255, 0 over 255 comes out as 0, but 255 over 0 as 254.
        return under + ((over - under) * alpha >> 8);
    });
}

uint32_t blend_premultiplied(uint32_t source, uint32_t destination)
{
    const auto alpha = int32_t(source >> 24);
    // An opaque source is returned whole, with its top byte still 255.
    if (alpha == 255) return source;
    if (alpha == 0) return destination;
    return mix_channels(source, destination, [&](int32_t over, int32_t under) {
        // The source already holds its share, so only the destination is scaled. With alpha 128,
        // 100 over 200 gives 100 + 100 = 200.
        return over + (under * (256 - alpha) >> 8);
    });
}

uint8_t transformed_alpha(uint8_t alpha, const vcolor_transform& transform)
{
    // A multiplier of 256 leaves alpha alone. Alpha 200 with multiplier 128 and addition 50 gives
    // 100 + 50 = 150.
    return uint8_t(
        std::clamp(transform.alpha_addition + (transform.alpha_multiplier * alpha >> 8), 0, 255));
}

uint32_t vis_apply_ct_alpha(uint32_t source, uint32_t destination,
                            const vcolor_transform& transform, uint8_t alpha)
{
    if (alpha == 0) return destination;
    return blend_pixel(vis_apply_ct(source, transform), destination, alpha);
}

uint32_t vis_apply_ct_alpha_png1(uint32_t source, uint32_t destination,
                                 const vcolor_transform& transform, uint8_t alpha)
{
    if (alpha == 0) return destination;
    const int32_t multiplier = transform.alpha_multiplier;
    const int32_t opacity = std::clamp(multiplier * alpha >> 8, 0, 255);
    return mix_channels(source, destination, [&](int32_t over, int32_t under) {
        // `over` has been multiplied by alpha before, so only the multiplier is applied to it.
        // With alpha and multiplier both 128, opacity is 64, and 100 over 200 gives (12800 +
        // 38200) >> 8 = 199.
        return (over * multiplier + under * (255 - opacity)) >> 8;
    });
}

uint32_t vis_apply_ct_alpha_png2(uint32_t source, uint32_t destination,
                                 const vcolor_transform& transform, uint8_t alpha)
{
    if (alpha == 0) return destination;
    // The transform has to work on colours that are not multiplied, so alpha is divided out first:
    // 64 at alpha 128 becomes 64 * 510 >> 8 = 127. Line by line after that, the changed alpha is
    // multiplied in again.
    const uint32_t straight = mix_channels(
        source, 0, [&](int32_t channel, int32_t) { return channel * alpha_divisor[alpha] >> 8; });
    const int32_t opacity = transformed_alpha(alpha, transform);
    return mix_channels(vis_apply_ct(straight, transform), destination,
                        [&](int32_t over, int32_t under) {
                            return (over * opacity + under * (255 - opacity)) >> 8;
                        });
}

uint32_t vis_apply_ct_alpha_png3(uint32_t, uint32_t destination, const vcolor_transform&,
                                 uint8_t alpha)
{
    if (alpha == 0) return destination;
    return mix_channels(0, destination,
                        [&](int32_t, int32_t under) { return under * (255 - alpha) >> 8; });
}

void vis_apply_ct_24bit(RedGreenBlue source, BlueGreenRed destination,
                        const vcolor_transform& transform)
{
    store(destination, vis_apply_ct(packed(source), transform));
}

void vis_apply_ct_alpha_24bit(RedGreenBlue source, BlueGreenRed destination,
                              const vcolor_transform& transform, uint8_t alpha)
{
    blend_bytes<vis_apply_ct_alpha>(source, destination, transform, alpha);
}

void vis_apply_ct_alpha_24bit_png1(RedGreenBlue source, BlueGreenRed destination,
                                   const vcolor_transform& transform, uint8_t alpha)
{
    blend_bytes<vis_apply_ct_alpha_png1>(source, destination, transform, alpha);
}

void vis_apply_ct_alpha_24bit_png2(RedGreenBlue source, BlueGreenRed destination,
                                   const vcolor_transform& transform, uint8_t alpha)
{
    blend_bytes<vis_apply_ct_alpha_png2>(source, destination, transform, alpha);
}

void vis_apply_ct_alpha_24bit_png3(RedGreenBlue source, BlueGreenRed destination,
                                   const vcolor_transform& transform, uint8_t alpha)
{
    blend_bytes<vis_apply_ct_alpha_png3>(source, destination, transform, alpha);
}
