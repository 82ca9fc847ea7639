// The matrices with which the meshes of a frame are drawn.

#pragma once

#include "j3/scene/world.h"
#include "j3/surface/shader.h"

// As the active camera sees it. With partial updates, the preparation has multiplied them already.
inline J3ShaderPlacement placement_of(const J3Frame& frame, J3World& world)
{
    return {
        .model = matrix_of_meshes(frame),
        .billboard = frame.is_billboard ? &J3_GetBillBoardMatrix(*world.active_camera) : nullptr,
        .whole = world.was_partial_update && frame.bound ? &frame.bound->matrix : nullptr,
    };
}
