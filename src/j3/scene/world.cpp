/*
 * Changes the settings of a world and answers questions about its view, lights and depth. The
 * viewport yields the aspect, which is handed on to the cameras in the world, and fog changes
 * raise the flags for a full redraw. The depth range reads the combined matrices of the frames as
 * they stand, so J3_TransformWorld has to come first when models have moved.
 */
#include "j3/scene/world.h"

#include <algorithm>
#include <bit>

Shared<J3Scene> J3_CreateScene(J3Context& context) { return make_shared_value<J3Scene>(context); }

void J3_SetViewport(J3World& world, int32_t x, int32_t y, int32_t width, int32_t height)
{
    world.viewport = {x, y, width, height};
    J3_SetViewAspect(world, width, height);
}

void J3_SetViewAspect(J3World& world, int32_t width, int32_t height)
{
    // A width of 0 counts as 1 to keep the division defined. 800 by 600 gives 0.75 here.
    const VFIXED of_pixels = j3_divide(height, width == 0 ? 1 : width);
    world.view_aspect = j3_divide(of_pixels, world.context.stage_scale);
    for (const Shared<J3Camera>& camera : world.cameras) {
        // A copy, because J3_SetAspect works on the camera itself. Cameras whose projection comes
        // out the same are not marked.
        const MATRIX4 before = camera->frustum.projection;
        J3_SetAspect(*camera, world.view_aspect);
        if (camera->frustum.projection != before) mark_changed(*camera);
    }
}

void J3_SetScissorRect(J3World& world, const std::optional<WindowRect>& rect)
{
    world.scissor = rect == world.viewport ? std::nullopt : rect;
}

WindowRect J3_GetBoundRect(const J3World& world)
{
    if (!is_partial_update(world)) return world.viewport;
    return J3_ProjectRect(world.viewport, world.bound_rect);
}

J3Light* J3_GetActivatedLight(const J3World& world, int32_t index)
{
    for (const Shared<J3Light>& light : world.lights) {
        // The index counts down on activated lights only; the others are passed over by the short
        // circuit.
        if (light->is_activated && index-- == 0) return light.get();
    }
    return nullptr;
}

void J3_FogOn(J3World& world, uint32_t colour, VFIXED mode, VFIXED start, VFIXED end,
              bool full_update, VFIXED divisor)
{
    // Start 100, end 300 and divisor 0.5 put the thickest fog at 100 + 200 / 0.5 = 500. The sum is
    // kept in 64 bits and clamped when stored.
    const int64_t thickest = start + divide((int64_t{end} - start) * kFixedOne, int64_t{divisor});
    // Rotating by 8 bits moves the alpha to the front: 0x11223344 becomes 0x44112233.
    world.fog = {.colour = colour_of_argb(std::rotr(colour, 8)),
                 .mode = mode,
                 .start = start,
                 .end = saturate<VFIXED>(thickest),
                 .full_update = full_update,
                 .divisor = divisor};
    world.flags |= kWorldRedrawAll;
}

bool J3_FogOff(J3World& world)
{
    if (!world.fog) return false;
    world.fog.reset();
    world.flags |= kWorldRedrawAll;
    return true;
}

void J3_TransformWorld(J3World& world)
{
    for (const Shared<J3Model>& model : world.models) J3_TransformModel(*model);
}

namespace {

void j3_GetFrameNearFar(const J3Frame& frame, const MATRIX4& view, DepthRange& range)
{
    if (!frame.is_visible || !frame.bound) return;
    MATRIX4 to_camera;
    j3_MATRIX4_Multiply4x3(to_camera, view, frame.combined);
    for (VECTOR3 corner : frame.bound->corners()) {
        J3_VECTOR3_Transform4x3(corner, to_camera, corner);
        // The camera looks along negative z, so the depth in front of it is -z. Corners behind it
        // give negative depths.
        range = {std::min(range.near, -corner.z), std::max(range.far, -corner.z)};
    }
}

}  // namespace

DepthRange J3_GetNearFar(const J3World& world, J3Camera& camera)
{
    const MATRIX4& view = J3_GetCameraMatrix(camera);
    // Stays inverted, with near above far, when no visible frame has a volume.
    DepthRange range;
    for (const Shared<J3Model>& model : world.models) {
        if (!model->is_visible || !model->root) continue;
        for_each_frame(*model->root,
                       [&](const J3Frame& frame) { j3_GetFrameNearFar(frame, view, range); });
    }
    return range;
}
