// A paint says how the pixels of a shape are coloured: one colour, a gradient, or the pixels of an
// image.

#pragma once

#include <array>
#include <cstdint>

#include "base/memory.h"
#include "vg/vector_graphics.h"

struct VGContext;
struct ZVGImage;

// Not premultiplied; 1 is full.
struct ZVGColor {
    float red = 0, green = 0, blue = 0, alpha = 0;
};

// A place on a ramp from 0 to 1, and the colour there.
struct ZVGByteStop {
    float offset = 0;
    uint8_t red = 0, green = 0, blue = 0, alpha = 0;
    bool operator==(const ZVGByteStop&) const = default;
};

inline constexpr int32_t kMaxRampStops = 32;

struct ZVGPaint {
    ZVGPaint() = default;
    ~ZVGPaint();
    ZVGPaint(const ZVGPaint&) = delete;
    ZVGPaint& operator=(const ZVGPaint&) = delete;

    int32_t type = VG_PAINT_TYPE_COLOR;
    ZVGColor color = {0, 0, 0, 1};

    // Gradients, in the paint's own coordinates.
    std::array<float, 4> linear_gradient = {};  // x0, y0, x1, y1
    std::array<float, 5> radial_gradient = {};  // cx, cy, fx, fy, r
    int32_t spread_mode = VG_COLOR_RAMP_SPREAD_PAD;
    Vector<ZVGByteStop> input_stops;   // as they were set
    Vector<ZVGByteStop> stops_in_use;  // as the last gradient was drawn with them
    uint32_t ramp_texture = 0;         // made of the stops in use; 0 before the first gradient
    bool is_ramp_current = false;      // no stops were set since

    // Patterns. Another image may have the same handle later, but never the same serial number.
    VGHandle pattern = 0;
    uint64_t pattern_serial = 0;
    int32_t tiling_mode = VG_TILE_FILL;
    bool is_nearest_texel = false;  // instead of a mean of four
    bool has_color_matrix = false;
    std::array<float, 20> color_matrix = {};  // 4 x 4, column by column, then four additions
};

// The paint for VG_FILL_PATH or VG_STROKE_PATH.
ZVGPaint& current_paint(VGContext& context, VGPaintMode mode);

// Whether the paint has a pattern. Without one, a pattern paint is drawn in its colour.
inline bool has_pattern(const ZVGPaint& paint)
{
    return paint.type == VG_PAINT_TYPE_PATTERN && paint.pattern != 0;
}

// The image of the pattern, or null when it is gone.
ZVGImage* pattern_image(const VGContext& context, const ZVGPaint& paint);
