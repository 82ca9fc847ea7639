// A morph shape at a ratio. Each of its numbers is start + floor((end - start) x ratio / 65536), so
// the highest ratio stops just short of the end.

#pragma once

#include "content/characters/morph_payload.h"
#include "content/shapes/shape_object.h"

vsrect q5_actorPoolBuildMorphBound(const MorphPayload& morph, uint16_t ratio);

// A curve is straight only when it is so at both ends.
void q5_vgIntermediateCurves(const MorphPayload& morph, uint16_t ratio,
                             Vector<CurveRecord>& curves);

// Gives a shape the bounds, styles and paths of the morph at this ratio, in place of those of
// another ratio. The paints that it has stay, and must be built again.
void q5_vgBuildIntermediateShape(MorphPayload& morph, uint16_t ratio, ShapeObject& shape);
