// A shape on its way from one outline to another. An actor shows it at its ratio.

#pragma once

#include "base/rectangles.h"
#include "content/characters/character.h"
#include "content/shapes/curve_record.h"
#include "content/shapes/edge_chains.h"
#include "content/shapes/style_record.h"

// Start and end belong together one by one: their styles have the same looks, their curves the same
// number.
struct MorphPayload : Character {
    static constexpr bool is_kind(ActorTypeCode type) { return type == ActorTypeCode::morph_shape; }

    vsrect start_bounds, end_bounds;
    Vector<StyleLook> start_styles, end_styles;  // fills, then lines
    uint32_t fill_count = 0;
    Vector<CurveRecord> start_curves, end_curves;
    Vector<StyleRun> runs;  // of both outlines

    // What blending works in. A tween blends in every frame, so the room is kept.
    struct {
        Vector<CurveRecord> curves;
        Vector<StyleUnit> units;
    } workbench;
};
