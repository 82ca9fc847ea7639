// Thin lines of a movie that is shown larger than it is.
//
// On a screen with room for two pixels or more for one of the movie, lines of width 1 have that
// many, and the same in clips that are stretched one way: else some bars of a chart would have
// other outlines than the rest, and those that grow would flicker. Clips that are enlarged or
// scaled down both ways have wider lines, or thinner ones.

#pragma once

#include <cstdint>

#include "base/affine_matrix.h"

struct Actor;
struct Renderer;
struct VGShape;

// How many pixels the screen has for one of the movie, along the side that has fewer.
float movie_scale(const vmatrix& stage);

// How far the lines of an actor's render object reach beyond its bounds, in 1/32 pixel. The tips of
// sharp corners are cut off there, as they are at the bounds of other shapes.
int32_t reach_of_thin_lines(const vmatrix& stage, const Actor& actor);

// Draws a line of that object, whose width is in pixels of the movie. Its paint and the actor's
// matrix are set.
void draw_line(const Renderer& renderer, const Actor& actor, VGShape& line, float width);
