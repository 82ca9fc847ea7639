// Shapes that the engine makes up itself, from curves and their styles.

#pragma once

#include "content/shapes/curve_record.h"
#include "content/shapes/shape_object.h"

// One table of styles with the curves that use it. Runs count fills and lines each from 0.
struct CurveSet {
    Vector<StyleLook> fills;
    Vector<StrokeLook> lines;
    Vector<CurveRecord> curves;
    Vector<StyleRun> runs;
};

struct ShapeDescription {
    ActorTypeCode type = ActorTypeCode::shape3;
    vsrect bounds;
    Vector<CurveSet> sets;
};

// A rectangle from the origin on, in pixels, that shows the fill.
ShapeDescription describe_rectangle(StyleLook fill, uint16_t width, uint16_t height);

// The shape, still without paints. What the vector library refuses is left out, and lack of memory
// is thrown.
Shared<ShapeObject> q5_vgPatchObjectShape(const ShapeDescription& description);

// The same as a character of a pool.
void q5_vgPatchResourceShape(ResourceCache& cache, const ShapeDescription& description, uint16_t id,
                             uint8_t pool);
