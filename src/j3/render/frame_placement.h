// The matrices with which the meshes of a frame are drawn: the camera's, and the frame's own.

#pragma once

#include "j3/scene/world.h"
#include "j3/surface/shader.h"

inline void J3_ApplyFrustum(const J3Camera& camera)
{
    J3_ShaderSetPMatrix(*camera.context.shader, camera.frustum.projection);
}

inline void J3_ApplyCameraMatrix(J3Camera& camera)
{
    J3_ShaderSetVMatrix(*camera.context.shader, J3_GetCameraMatrix(camera));
    J3_ShaderSetEye(*camera.context.shader, J3_GetEye(camera));
}

// As the active camera sees it. With partial updates, the preparation has multiplied them already.
inline J3ShaderPlacement placement_of(const J3Frame& frame, J3World& world)
{
    return {
        .model = matrix_of_meshes(frame),
        .billboard = frame.is_billboard ? &J3_GetBillBoardMatrix(*world.active_camera) : nullptr,
        .whole = world.was_partial_update && frame.bound ? &frame.bound->matrix : nullptr,
    };
}
