// Where one row of pixels lies inside a mask, found by the processor.
//
// The player calls none of this.

#pragma once

#include <cstdint>
#include <span>

#include "base/memory.h"
#include "base/rectangles.h"
#include "content/shapes/curve_record.h"

// In 1/256 pixel; both ends belong to it.
struct MaskSpan {
    int32_t from = 0, to = 0;
    bool operator==(const MaskSpan&) const = default;
};

using MaskSpans = Vector<MaskSpan>;  // from left to right, and apart

// An edge with a fill on one side only is part of the outline.
struct MaskEdge {
    CurveRecord curve;  // it only rises, or only falls
    bool has_fill0 = false, has_fill1 = false;
};

// Adds what the outline holds of the row at `y` pixels. Its points have so many bits, 6 at most,
// behind the point.
void q5_actorPoolGetShapeMaskSlab(std::span<const MaskEdge> edges, uint32_t fraction_bits,
                                  int32_t y, MaskSpans& spans);

// The same for the rectangle of a text field. False when it does not reach the row.
bool q5_actorPoolGetEditTextMaskSlab(const vrect& field, int32_t y, MaskSpans& spans);
