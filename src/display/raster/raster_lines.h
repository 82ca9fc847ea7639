// Puts one run of an image into a row of pixels, by the processor.
//
// How the source is walked and what becomes of its pixels is decided once for each run: every
// combination has a loop of its own. Pixels are 0xAARRGGBB.
//
// The player calls none of this.

#pragma once

#include <cstdint>
#include <optional>

#include "base/affine_matrix.h"
#include "base/color_transform.h"

enum class RasterWalk {
    identity,  // from `source` on to the right
    mirror,    // and to the left
    scale,     // along one row of the image
    general,   // across the image
};

struct RasterRun {
    uint32_t* destination = nullptr;
    uint8_t* coverage = nullptr;  // of the same pixels: how opaque they have become; may be null
    int32_t last = -1;            // the index of the last pixel
    RasterWalk walk = RasterWalk::identity;
    const uint32_t* source = nullptr;

    // For the last two walks, whose source is the image's first pixel. Where they leave the image,
    // nothing is drawn.
    uint32_t width = 0, height = 0;
    VFIXED u = 0, du = 0;
    uint32_t row = 0;      // scale
    VFIXED v = 0, dv = 0;  // general
};

struct RasterLooks {
    bool is_premultiplied = false;  // with an alpha for each pixel; else the source is opaque

    // Such pixels are left out. The first two walks compare only the colours of an opaque source.
    std::optional<uint32_t> key = std::nullopt;
    std::optional<uint8_t> alpha = std::nullopt;  // of an opaque source
    const vcolor_transform* transform = nullptr;
};

void vis_render_raster_image_line(const RasterRun& run, const RasterLooks& looks);
