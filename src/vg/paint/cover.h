// A cover gives the pixels of a shape the colours of a paint.
//
// For most paints the colour of a pixel follows from its place alone: the program computes it from
// the position, and any triangles will do that hold the shape. A radial gradient brings its own.

#pragma once

#include "base/memory.h"
#include "vg/context.h"
#include "vg/gl/draw_state.h"
#include "vg/path/path.h"

struct ZVGImage;

// What is to be painted.
struct PaintedArea {
    const ZVGPath& path;
    VGPaintMode mode;  // the path's inside or its line
    FixedBox box;      // encloses every pixel, in the path's coordinates
    Mask mask;
};

struct Cover {
    // A fan of the paint's own; empty when any triangles will do.
    Vector<FloatPoint> positions;
    Vector<FloatPoint> texture_coordinates;

    // The fan may leave out a part of the area, which then stays unpainted.
    bool is_partial = false;

    bool is_one_colour = false;  // the program needs no texture coordinates
    bool is_opaque = false;      // a pixel may be painted twice
};

// Sets program, colours, textures and blending for the paint of the area's mode. False when nothing
// can be painted with it. Throws std::bad_alloc.
bool prepare_cover(VGContext& context, const PaintedArea& area, Cover& cover);

// For each kind of paint, the same.
bool prepare_color(VGContext& context, const PaintedArea& area, const ZVGPaint& paint,
                   Cover& cover);
bool prepare_pattern(VGContext& context, const PaintedArea& area, const ZVGPaint& paint);
void prepare_linear_gradient(VGContext& context, const PaintedArea& area, ZVGPaint& paint);
void prepare_radial_gradient(VGContext& context, const PaintedArea& area, ZVGPaint& paint,
                             Cover& cover);

// The matrix from the paint's coordinates to those of the path.
inline const ZVGMatrix3x3& paint_to_user(const VGContext& context, VGPaintMode mode)
{
    return mode == VG_FILL_PATH ? context.fill_paint_to_user : context.stroke_paint_to_user;
}

// ---- The player calls none of this

// Binds the image with linear filters and the wrap of a tiling mode; VG_TILE_FILL leaves the wrap.
// An image that GL cannot repeat is clamped.
void zvgSetImageTexGLState(const ZVGImage& image, int32_t tiling_mode);
