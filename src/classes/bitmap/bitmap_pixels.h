// The operations of BitmapData on one bitmap. Colours are 0xAARRGGBB.
//
// What lies outside the bitmap is left out. Operations that write tell whether anything was inside.

#pragma once

#include <cstdint>

#include "base/color_transform.h"
#include "classes/bitmap/pixel_store.h"

// ---- Single pixels

// The channels are divided by the alpha, though they were never multiplied by it. 0 outside.
uint32_t q5_bitmapDataGetPixel32(const PixelStore& store, PixelPoint point);
uint32_t q5_bitmapDataGetPixel(const PixelStore& store, PixelPoint point);  // without the alpha

// Both add the colour's alpha to that of the pixel; in an opaque bitmap it stays.
bool q5_bitmapDataSetPixel32(const PixelStore& store, PixelPoint point, uint32_t colour);
inline constexpr auto& q5_bitmapDataSetPixel = q5_bitmapDataSetPixel32;

// ---- Areas

bool q5_bitmapDataFillRect(const PixelStore& store, const PixelArea& area, uint32_t colour);
bool q5_bitmapDataColorTransform(const PixelStore& store, const PixelArea& area,
                                 const vcolor_transform& transform);

// Fills the pixels that equal the one at the point and are joined to it by their edges.
bool q5_bitmapDataFloodFill(const PixelStore& store, PixelPoint point, uint32_t colour);

// Around the pixels whose masked colour is `colour`, or without `find` is not. The colours of an
// opaque bitmap have an alpha of 0 here. All zeros when there is no such pixel.
PixelArea q5_bitmapDataGetColorBoundsRect(const PixelStore& store, uint32_t mask, uint32_t colour,
                                          bool find);

// ---- Hit tests

// A bitmap somewhere in a plane. Pixels with less alpha than the threshold hit nothing, unless the
// bitmap is opaque.
struct HitShape {
    PixelStore store;
    PixelPoint corner;
    uint32_t threshold = 255;
};

// Black pixels of a transparent bitmap hit no point.
bool q5_bitmapDataHitTest(const HitShape& shape, PixelPoint point);
// Only the bounds count.
bool q5_bitmapDataHitTest(const HitShape& shape, const PixelArea& area);
bool q5_bitmapDataHitTest(const HitShape& shape, const HitShape& other);
