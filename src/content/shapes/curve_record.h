// Outlines that are kept as curves because they are not final yet: of glyphs, which get their size
// from the text, and of morph shapes, which lie between two outlines.

#pragma once

#include "base/affine_matrix.h"

// Points are in 1/32 pixel. A straight curve has its control point in the middle.
struct CurveRecord {
    bool is_straight = false;
    vspoint start, control, end;
};

inline constexpr uint16_t kNoStyle = 0xFFFF;

// The styles of the curves from the end of the run before up to its own end.
struct StyleRun {
    uint32_t end = 0;
    uint16_t fill0 = kNoStyle;
    uint16_t fill1 = kNoStyle;
    uint16_t line = kNoStyle;
};
