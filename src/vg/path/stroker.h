// Builds wide lines: triangles along an outline, with its corners and ends.

#pragma once

#include "vg/path/outline.h"

// The triangles of a line in this style, built anew only when the outline or the style is another
// than last time. They may overlap, and they reach as far as corners and ends take them.
const LineTriangles& zvgStrokePath(Outline& outline, const LineStyle& style);
