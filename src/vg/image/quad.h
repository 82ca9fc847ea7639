// Rectangles with a texture, as images and targets are drawn.

#pragma once

#include "base/matrix4f.h"
#include "vg/gl/draw_state.h"

// Four corners, one after the other around the middle.
struct Quad {
    FloatPoint corners[4];
};

constexpr Quad make_quad(float x, float y, float width, float height)
{
    return {{{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}}};
}

inline constexpr Quad kUnitQuad = make_quad(0, 0, 1, 1);

// Leads from positions to texture coordinates, for a texture of this size that lies at (x, y).
MATRIX4f texture_place(float x, float y, float width, float height);

void upload_matrix(int32_t location, const MATRIX4f& matrix);

void draw_quad(const Quad& positions, const Quad& texture_coordinates);
