// Turns segments into vertices: curves become lines that stay within a unit of them.

#pragma once

#include "vg/path/path.h"

// Vertices are counted in 32 bits, here and by GL. A path that would have more ends early.
inline constexpr size_t kMostVertices = 999'999'999;

// The vertices of all segments of a path.
Vector<ZVGIntVertex> zvgFlattenPath(const ZVGPath& path);
