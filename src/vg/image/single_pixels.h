// Single pixels in memory, as colours.
//
// The player calls none of this.

#pragma once

#include "vg/image/pixel_formats.h"
#include "vg/paint/paint.h"

// The colour of the pixel at an address, and the pixel that comes nearest to a colour. Colours are
// straight; channels outside 0 to 1 are clamped.
ZVGColor zvgLoadColor(const void* pixel, VGImageFormat format);
void zvgStoreColor(const ZVGColor& color, void* pixel, VGImageFormat format);

// A pixel of a tiled picture of VG_sRGBA_8888. Beyond the picture, VG_TILE_FILL gives `fill`.
ZVGColor zvgReadTiledPixel(int32_t x, int32_t y, int32_t width, int32_t height, VGTilingMode mode,
                           const void* pixels, const ZVGColor& fill);
