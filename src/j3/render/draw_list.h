// The order in which the frames of a world are drawn: from the largest depth layer to the smallest,
// and within a layer from far to near, if the world sorts. Frames with equal keys keep the order
// that they had; at first that is the order of the models and their trees.

#pragma once

#include <span>

#include "j3/scene/world.h"

// Lists the frames that have meshes anew, and has their bones looked up again.
void J3_BuildRenderFrameContainer(J3World& world);

// By the world's `z_sort`. With partial updates, the volumes must have been projected.
void J3_SortRenderFrameContainer(J3World& world);

// Which value of its corners stands for a volume.
enum class J3CornerKey { nearest = 1, middle = 2, farthest = 3 };

// The keys of a volume, 0 for an empty one: by z / w with 32 bits of fraction; by the square of the
// distance, where the middle is the mean. `world` may be null.
int64_t j3_ProjectiondDepth(const J3BoundModel& bound, const MATRIX4& projection,
                            const MATRIX4& view, const MATRIX4* world, J3CornerKey key);
int64_t j3_CameraLengthSquare(const J3BoundModel& bound, const VECTOR3& eye, const MATRIX4* world,
                              J3CornerKey key);

// The frame of an entry, unless it has gone, or it or its model is invisible.
inline J3Frame* visible_frame(const J3RenderFrame& entry)
{
    J3Frame* const frame = entry.frame.get();
    return frame && frame->is_visible && frame->model && frame->model->is_visible ? frame : nullptr;
}
