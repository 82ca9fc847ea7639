/*
 * Brings a world up to date before it is drawn: animations and effects take their step, then
 * changes are gathered as flags, and the flags decide how much is worked out anew. Change numbers
 * tell what was marked since the last preparation, so an unmarked context skips the scans of
 * models, cameras and materials. If a redraw is due, meshes are animated, the covered rectangle is
 * found and the draw list is sorted. Settling a world runs the same path without the step.
 */
#include "j3/render/world_preparation.h"

#include <algorithm>

#include "j3/animation/channel_player.h"
#include "j3/render/draw_list.h"
#include "j3/render/effector.h"
#include "j3/render/particle_system.h"
#include "j3/render/skybox.h"
#include "j3/scene/frame_animation.h"

namespace {

void J3_ProcessWorld(J3World& world)
{
    for (const Shared<J3Channel>& channel : world.channels) J3_ProcessChannel(*channel);
    for (const Shared<J3ParticleSys>& system : world.particle_systems) {
        if (J3_ProcessParticleSys(*system, J3_GetBillBoardMatrix(*world.active_camera))) {
            world.flags |= kWorldRedrawAll;
        }
    }
    for (const Shared<J3Effector>& effector : world.effectors) {
        if (J3_ProcessEffector(*effector)) world.flags |= kWorldRedrawAll;
    }
}

// Folds the two marks of each model into one flag of the world and clears them, so that the next
// preparation does not count the same change again.
void take_in_models(J3World& world)
{
    for (const Shared<J3Model>& model : world.models) {
        J3_TransformModel(*model);
        if (model->changed || model->moved) world.flags |= kWorldTransformsChanged;
        model->changed = model->moved = false;
    }
}

// Whether anything but models and cameras was marked since the last preparation.
bool have_looks_changed(const J3World& world)
{
    // Strictly greater, because a number equal to the prepared one was already taken in. After a
    // preparation at 7, an object marked with 8 counts and one with 7 does not. Null objects count
    // as unmarked.
    const auto is_marked = [&](const auto& object) {
        return object && object->change_number > world.prepared_change_number;
    };
    const auto is_marked_with_material = [&](const auto& object) {
        return is_marked(object) || is_marked(object->material);
    };
    const auto has_marked_material = [&](const J3RenderFrame& entry) {
        return entry.frame &&
               std::ranges::any_of(entry.frame->meshes, is_marked, &J3Mesh::material);
    };
    return std::ranges::any_of(world.lights, is_marked) ||
           std::ranges::any_of(world.particle_systems, is_marked_with_material) ||
           std::ranges::any_of(world.effectors, is_marked_with_material) ||
           (world.skybox && is_marked(world.skybox->material)) ||
           std::ranges::any_of(world.draw_list, has_marked_material);
}

bool has_marked_camera(const J3World& world)
{
    return std::ranges::any_of(world.cameras, [&](const Shared<J3Camera>& camera) {
        return camera->change_number > world.prepared_change_number;
    });
}

// The view also changes without any mark: the screen turns, or the camera rides on a model of
// another world.
void take_in_view(J3World& world)
{
    const MATRIX4& view = J3_GetCameraMatrix(*world.active_camera);
    // The exchange stores the new view while comparing it with the old one, so each change is
    // reported once.
    if (std::exchange(world.prepared_view, view) != view) world.flags |= kWorldViewChanged;
}

void animate_meshes(J3World& world)
{
    // Worked out afresh over the whole draw list, since the frames with a GPU skin may have left
    // it.
    world.draws_gpu_skin = false;
    for (const J3RenderFrame& entry : world.draw_list) {
        if (!entry.frame) continue;
        J3_AnimateMeshes(*entry.frame, world.models, J3_GetLightEnabled(world.context));
        world.draws_gpu_skin |= has_gpu_skin(*entry.frame);
    }
}

// True when a visible sky with a material or a distorting effector is there; the rectangles of
// single frames then do not tell what has to be drawn.
bool fills_whole_view(const J3World& world)
{
    const J3Skybox* const sky = world.skybox.get();
    return (sky && sky->is_visible && sky->material) ||
           std::ranges::any_of(world.effectors, [](auto& each) { return distorts_view(*each); });
}

void J3_UpdateBoundRect(J3World& world)
{
    world.bound_rect = {};
    // Without partial updates the rectangle stays empty and no volume is projected here. The
    // caller has to refresh was_partial_update first.
    if (!world.was_partial_update) return;

    J3Camera& camera = *world.active_camera;
    const MATRIX4& view = J3_GetCameraMatrix(camera);
    for (const J3RenderFrame& entry : world.draw_list) {
        J3Frame* const frame = entry.frame.get();
        if (!frame || !frame->is_visible || !frame->bound) continue;
        J3_ProjectionBoundModel(*frame->bound, camera.frustum.projection, view,
                                matrix_of_meshes(*frame),
                                frame->is_billboard ? &J3_GetBillBoardMatrix(camera) : nullptr);
        J3_UnionBoundModelRect(world.bound_rect, *frame->bound);
    }
    if (fills_whole_view(world)) world.bound_rect = kWholeView;
}

void J3_UpdateRenderFrameContainer(J3World& world)
{
    if (world.flags & kWorldTransformsChanged) animate_meshes(world);
    const bool is_partial = is_partial_update(world);
    // Going from partial to full updates, or back, forces a full redraw. The new mode is stored
    // here because J3_UpdateBoundRect reads it next.
    if (std::exchange(world.was_partial_update, is_partial) != is_partial) {
        world.flags |= kWorldRedrawAll;
    }
    J3_UpdateBoundRect(world);
    J3_SortRenderFrameContainer(world);

    // The shadow map and the cached pictures show the scene as it was, so they have to be drawn
    // again.
    world.shadow_map_is_stale = true;
    for (const Shared<J3Effector>& effector : world.effectors) outdate_cached_picture(*effector);
}

void take_in_changes(J3World& world)
{
    const J3Context& context = world.context;
    // Comes first, because the steps below walk the draw list. The added flag gets the meshes of
    // the new list animated.
    if (world.flags & kWorldRebuild) {
        J3_BuildRenderFrameContainer(world);
        world.flags |= kWorldTransformsChanged;
    }
    if (world.prepared_change_number != context.change_number) {
        take_in_models(world);
        if (has_marked_camera(world)) world.flags |= kWorldViewChanged;
        if (have_looks_changed(world)) world.flags |= kWorldRedrawAll;
    }
    // Read after the models were transformed, since the camera may ride on one of them.
    take_in_view(world);

    if (world.flags & kWorldRedrawAll || world.was_partial_update != is_partial_update(world)) {
        J3_UpdateRenderFrameContainer(world);
    }
    // Stored last, so marks made during this preparation count as taken in. The remaining flags
    // stay for whoever shows the world.
    world.prepared_change_number = context.change_number;
    world.flags &= ~(kWorldRebuild | kWorldNew);
}

}  // namespace

void prepare_world(J3World& world)
{
    if (!world.active_camera) return;
    // The camera is checked before this, because the steps below dereference it.
    const CurrentWorldScope current(world.context, world, true);
    J3_ProcessWorld(world);
    take_in_changes(world);
}

void settle_world(J3World& world)
{
    if (!world.active_camera) return;
    const CurrentWorldScope current(world.context, world, true);
    take_in_changes(world);
}

bool is_at_rest(const J3World& world)
{
    const J3Camera* const camera = world.active_camera.get();
    // The frame names tie the eye or the target to a model, which may move without marking
    // anything in this world. Both must be empty for the camera to count as still.
    const bool may_ride_on_a_model =
        camera && !(camera->eye.frame_name.empty() && camera->target.frame_name.empty());
    return world.flags == 0 && world.prepared_change_number == world.context.change_number &&
           world.channels.empty() && world.particle_systems.empty() && world.effectors.empty() &&
           !may_ride_on_a_model;
}
