// Which model lies under a point of the view.
//
// Things are hit where the last preparation left them, so nothing is hit that has not been prepared
// yet. What is invisible or behind the camera is never hit.

#pragma once

#include <optional>

#include "j3/scene/ray_tests.h"
#include "j3/scene/world.h"

struct FrameHit {
    J3Frame* frame = nullptr;     // none for a miss
    VFIXED distance = INT32_MAX;  // in lengths of the ray's direction
};

// The pixel counts from the top left corner of the viewport. Of two models that are equally near,
// the first in the list is hit; `frame->model` tells which it is.
FrameHit J3_HitTestPoint2D(J3World& world, int32_t x, int32_t y);

// A point of the view, and what a camera sees there.
struct Pick {
    VFIXED x = 0, y = 0;  // from -1.0 to 1.0
    Ray ray;              // in the camera's coordinates
    MATRIX4 view, billboard;
    bool volumes_are_projected = false;  // they can then tell a miss
};

Pick pick_at(J3Camera& camera, VFIXED x, VFIXED y);

// The nearest hit in a model, computed in floats.
FrameHit J3_IntersectModelf(J3Model& model, const Pick& pick);

// A hit in the tree that is nearer than `best` takes its place.
void J3_IntersectFramef(J3Frame& tree, const Pick& pick, FrameHit& best);

// ---- The player calls none of this

// The nearest hit in a model, computed in 16.16 numbers.
FrameHit J3_IntersectModel(J3Model& model, const Pick& pick);

// A hit in the tree that is nearer than `best` takes its place.
void J3_IntersectFrame(J3Frame& tree, const Pick& pick, FrameHit& best);
