// One pixel over another, by the processor. The stage itself is drawn by the vector library.
//
// Pixels are 0xAARRGGBB. What is blended comes out with a top byte of 0; an alpha of 0 leaves the
// destination as it is.
//
// The player calls none of this.

#pragma once

#include <algorithm>
#include <cstdint>
#include <span>

#include "base/color_transform.h"

// Each channel `alpha` 256ths of the way from the destination to the source.
uint32_t blend_pixel(uint32_t source, uint32_t destination, uint8_t alpha);

// A source whose colours are multiplied by the alpha in its top byte.
uint32_t blend_premultiplied(uint32_t source, uint32_t destination);

// The alpha under a transform.
uint8_t transformed_alpha(uint8_t alpha, const vcolor_transform& transform);

// The source under the transform's red, green and blue.
uint32_t vis_apply_ct_alpha(uint32_t source, uint32_t destination,
                            const vcolor_transform& transform, uint8_t alpha);

// For a source whose colours are multiplied by `alpha`: under the transform's alpha multiplier
// alone; under the whole transform; black.
uint32_t vis_apply_ct_alpha_png1(uint32_t source, uint32_t destination,
                                 const vcolor_transform& transform, uint8_t alpha);
uint32_t vis_apply_ct_alpha_png2(uint32_t source, uint32_t destination,
                                 const vcolor_transform& transform, uint8_t alpha);
uint32_t vis_apply_ct_alpha_png3(uint32_t source, uint32_t destination,
                                 const vcolor_transform& transform, uint8_t alpha);

// ---- The same for three bytes. Sources begin with red, destinations with blue.

using RedGreenBlue = std::span<const uint8_t, 3>;
using BlueGreenRed = std::span<uint8_t, 3>;

void vis_apply_ct_24bit(RedGreenBlue source, BlueGreenRed destination,
                        const vcolor_transform& transform);
void vis_apply_ct_alpha_24bit(RedGreenBlue source, BlueGreenRed destination,
                              const vcolor_transform& transform, uint8_t alpha);
void vis_apply_ct_alpha_24bit_png1(RedGreenBlue source, BlueGreenRed destination,
                                   const vcolor_transform& transform, uint8_t alpha);
void vis_apply_ct_alpha_24bit_png2(RedGreenBlue source, BlueGreenRed destination,
                                   const vcolor_transform& transform, uint8_t alpha);
void vis_apply_ct_alpha_24bit_png3(RedGreenBlue source, BlueGreenRed destination,
                                   const vcolor_transform& transform, uint8_t alpha);

// The pixel whose red, green and blue a function gives, from those of two others; limited to a
// byte.
template <class Mix>
uint32_t mix_channels(uint32_t source, uint32_t destination, Mix mix)
{
    uint32_t pixel = 0;
    for (const int place : {16, 8, 0}) {
        const int32_t channel =
            mix(int32_t(source >> place & 255), int32_t(destination >> place & 255));
        pixel |= uint32_t(std::clamp(channel, 0, 255)) << place;
    }
    return pixel;
}
