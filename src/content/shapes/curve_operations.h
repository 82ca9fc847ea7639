// What else can be done with curves and the shapes made of them.
//
// The player calls none of this.

#pragma once

#include "content/characters/morph_payload.h"
#include "content/shapes/curve_shapes.h"

// A curve with the styles of its run.
struct OneWayCurve {
    CurveRecord curve;
    StyleRun styles;
    bool is_reversed = false;
};

// Around all paths, with the width of their lines; in 1/32 pixel, and y counted from the other edge
// of a surface of that many pixels.
vsrect q5_vgPathBounds(const ShapeObject& shape, int32_t surface_height);

// The curves under a matrix; those of a morph at a ratio under a matrix.
Vector<CurveRecord> q5_actorPoolBuildEdge(std::span<const CurveRecord> curves,
                                          const vmatrix& matrix);
Vector<CurveRecord> q5_actorPoolBuildMorphEdge(const MorphPayload& morph, uint16_t ratio,
                                               const vmatrix& matrix);

// The curves as they are.
Vector<OneWayCurve> q5_vgStrokeCurves(const CurveSet& set);

// One path for each row of curves with the same line, whose styles follow `fill_count` fills.
void q5_vgCreateMorphStrokeVGPath(std::span<const OneWayCurve> curves, uint32_t fill_count,
                                  SubShape& sub_shape);

// The curves in pieces that run downwards only. Level lines are left out.
Vector<OneWayCurve> q5_vgFillCurves(const CurveSet& set);

// One more than the number of those pieces; 0 without any.
size_t q5_actorPoolGetNumverOfCurves(const CurveSet& set);
