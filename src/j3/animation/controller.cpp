/*
 * Completes a controller's camera, model and channel, and reaches the materials of its meshes by a
 * number counted through the frame tree.
 */
#include "j3/animation/controller.h"

namespace {

J3Mesh* j3_GetMeshAtCount(const J3Controller& controller, int32_t index)
{
    if (!controller.model || !controller.model->root) return nullptr;
    J3Mesh* found = nullptr;
    int32_t count = 0;
    for_each_frame(*controller.model->root, [&](J3Frame& frame) {
        for (J3Mesh& mesh : frame.meshes) {
            // The walk goes on after the match, but the count moves past the index, so only one
            // mesh fits. A negative index or one past the last mesh leaves null.
            if (count++ == index) found = &mesh;
        }
    });
    return found;
}

}  // namespace

Shared<J3Controller> J3_CreateController(J3Context& context)
{
    return make_shared_value<J3Controller>(context);
}

void j3_CreateControllerMembers(J3Controller& controller)
{
    if (!controller.camera) controller.camera = J3_CreateCamera(controller.context, false);
    // These two run for a camera that was already there as well, so both its frames exist
    // afterwards.
    controller.camera->eye.ensure_frame();
    controller.camera->target.ensure_frame();
    if (!controller.model) controller.model = J3_CreateModel(controller.context);
    if (!controller.channel) controller.channel = J3_CreateChannel(controller.context);
}

J3Material* J3_SetControllerMaterial(J3Controller& controller, J3Material* material, int32_t index)
{
    J3Mesh* const mesh = j3_GetMeshAtCount(controller, index);
    if (!mesh) return nullptr;
    J3_SetMeshMaterial(*mesh, material);
    // The model can't be null here, since the mesh was found in it.
    mark_changed(*controller.model);
    // With a null material the answer is null, just as for a missing mesh.
    return material;
}

J3Material* J3_GetControllerMaterial(const J3Controller& controller, int32_t index)
{
    const J3Mesh* const mesh = j3_GetMeshAtCount(controller, index);
    return mesh ? mesh->material.get() : nullptr;
}
