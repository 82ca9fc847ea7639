// Lines on whole pixels.
//
// Where pixels have samples, the edge of a box or a grid between two pixels would be grey in both,
// and what scripts draw seldom hits whole pixels. So lines of one or two pixels that only go level
// and upright are moved there, point by point. All others are smooth anyway, and would get dents;
// wider ones would get uneven sides.

#pragma once

#include <optional>

#include "vg/math/matrices.h"
#include "vg/path/outline.h"

// The vertices of a line of one pixel. Its level and upright subpaths move to the pixels that a
// fill of the same shape shades at its edges.
Vector<ZVGIntVertex> thin_line_on_pixels(const ZVGMatrix3x3& to_surface,
                                         const Vector<ZVGIntVertex>& vertices);

// The triangles of a line of two pixels, on those that it has where there are no samples. None when
// the line stays as it is.
std::optional<LineTriangles> wide_line_on_pixels(const ZVGMatrix3x3& to_surface,
                                                 const Outline& outline, float width,
                                                 const LineTriangles& line);
