// The triangles of a path, given to GL in the fewest calls: what benchmarks hold drawing against.
// They are opaque black, and placed in pixels from the top left corner.

#pragma once

#include <span>

#include "vg/vector_graphics.h"

struct BarePlace {
    float x = 0, y = 0;
};

// Clears the surface, and fills a convex path at each place.
void clear_and_fill_bare(VGHandle path, std::span<const BarePlace> places);

void stroke_bare(VGHandle path, float width);
