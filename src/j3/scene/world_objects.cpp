/*
 * Moves objects in and out of the lists of a world and keeps its active camera, its active
 * controller and the ties between channels and models in step. The Add functions check the name
 * and go on to J3_AttachObject, which puts the object in its list through enter; the removals let
 * go of whatever refers to the object and end in leave. That order matters, since the list may
 * hold the last owner and the object may be gone after leave. The flags raised on the way tell the
 * next preparation and drawing what to do anew.
 */
#include "j3/scene/world_objects.h"

#include "j3/animation/controller.h"
#include "j3/render/effector.h"
#include "j3/render/particle_system.h"

namespace {

template <class T>
void enter(J3World& world, ObjectList<T>& list, T& object, uint32_t flags)
{
    J3_AddObject(list, Shared<T>::of(&object));
    world.flags |= flags;
}

// Raises the flags only if the object was in the list, so a removal that fails here causes no
// redraw. Callers must not touch the object afterwards.
template <class T>
bool leave(J3World& world, ObjectList<T>& list, const T& object, uint32_t flags)
{
    if (!J3_DeleteObject(list, object)) return false;
    world.flags |= flags;
    return true;
}

// The overload of J3_AttachObject for T does the rest, so a camera or controller added this way
// also becomes the active one. When the name is taken the world stays as it was.
template <class T>
bool add_unless_name_is_taken(J3World& world, const ObjectList<T>& list, T& object)
{
    if (J3_FindObject(list, object.name)) return false;
    J3_AttachObject(world, object);
    return true;
}

template <class T>
bool delete_by_name(J3World& world, const ObjectList<T>& list, const J3Name& name)
{
    T* const object = J3_FindObject(list, name);
    return object && J3_DeleteWorldObject(world, *object);
}

// Takes the front anew each time, as every removal changes the list. The loop ends only because
// each removal succeeds; for models this rests on model.world naming the world whose list they are
// in.
template <class T>
void delete_all(J3World& world, const ObjectList<T>& list)
{
    while (!list.empty()) J3_DeleteWorldObject(world, *list.front());
}

// Finds the successor of an object that is about to leave but is still in the list. Null when it
// is the only one.
template <class T>
T* first_but(const ObjectList<T>& list, const T& object)
{
    for (const Shared<T>& member : list) {
        if (member.get() != &object) return member.get();
    }
    return nullptr;
}

void activate_camera(J3World& world, J3Camera* camera)
{
    world.active_camera = camera;
    world.flags |= kWorldViewChanged;
}

void show_model_of(const J3Controller* controller, bool is_visible)
{
    if (!controller || !controller->model) return;
    controller->model->is_visible = is_visible;
    mark_changed(*controller->model);
}

}  // namespace

void J3_AttachObject(J3World& world, J3Model& model)
{
    // The old world may be the only owner, and leaving it would then end the model before it
    // enters the new one.
    const auto while_moving = Shared<J3Model>::of(&model);
    // Also done when the model is already in this world, so that it is not listed twice.
    if (model.world) J3_DeleteWorldObject(*model.world, model);
    enter(world, world.models, model, kWorldRebuild);
    model.world = &world;
    mark_moved(model);
}

void J3_AttachObject(J3World& world, J3Camera& camera)
{
    enter(world, world.cameras, camera, 0);
    activate_camera(world, &camera);
}

void J3_AttachObject(J3World& world, J3Light& light)
{
    enter(world, world.lights, light, kWorldRedrawAll);
}

void J3_AttachObject(J3World& world, J3Channel& channel)
{
    enter(world, world.channels, channel, 0);
    J3_AttachChnanel(world, channel);
}

void J3_AttachObject(J3World& world, J3ParticleSys& particles)
{
    enter(world, world.particle_systems, particles, kWorldRedrawAll);
}

void J3_AttachObject(J3World& world, J3Effector& effector)
{
    enter(world, world.effectors, effector, kWorldRedrawAll);
}

void J3_AttachObject(J3World& world, J3Controller& controller)
{
    enter(world, world.controllers, controller, 0);
    J3_ActivateController(world, &controller);
}

void set_skybox(J3World& world, Shared<J3Skybox> skybox)
{
    // Setting the same sky again causes no redraw.
    if (skybox != world.skybox) world.flags |= kWorldRedrawAll;
    world.skybox = std::move(skybox);
}

bool J3_AddModel(J3World& world, J3Model& model)
{
    return add_unless_name_is_taken(world, world.models, model);
}

bool J3_AddCamera(J3World& world, J3Camera& camera)
{
    // The frames are made before the name is checked, so a camera that is turned away has them
    // too.
    camera.eye.ensure_frame();
    camera.target.ensure_frame();
    return add_unless_name_is_taken(world, world.cameras, camera);
}

bool J3_AddLight(J3World& world, J3Light& light)
{
    light.place.ensure_frame();
    return add_unless_name_is_taken(world, world.lights, light);
}

bool J3_AddChannel(J3World& world, J3Channel& channel)
{
    return add_unless_name_is_taken(world, world.channels, channel);
}

bool J3_AddParticle(J3World& world, J3ParticleSys& particles)
{
    return add_unless_name_is_taken(world, world.particle_systems, particles);
}

bool J3_AddEffector(J3World& world, J3Effector& effector)
{
    return add_unless_name_is_taken(world, world.effectors, effector);
}

void J3_AttachCamera(J3World& world, J3Camera& camera)
{
    camera.eye.find_in(world.models);
    camera.target.find_in(world.models);
    mark_changed(camera);
}

void J3_AttachLight(J3World& world, J3Light& light)
{
    light.place.find_in(world.models);
    light.target.find_in(world.models);
    mark_changed(light);
}

// The first model with the frame is taken for the time being, and the search goes on for one whose
// mesh fits the vertex sets. If A and B have the frame and only B fits, the channel gets A, then
// B, and the result is true. If none fits it keeps A, yet the result is false: false does not mean
// that the channel has no model.
bool J3_AttachChnanel(J3World& world, J3Channel& channel)
{
    if (channel.animations.empty()) return false;
    const J3Animation& first = channel.animations.front();
    bool has_model = false;
    for (const Shared<J3Model>& model : world.models) {
        J3Frame* const frame = find_frame(*model, first.target_name);
        if (!frame) continue;
        // Only the first mesh of the frame is compared, and a frame without meshes cannot take
        // vertex sets.
        const bool takes_sets = first.keys && !frame->meshes.empty() &&
                                has_vertex_sets_for(*first.keys, frame->meshes[0]);
        if (takes_sets || !has_model) set_channel_model(channel, model.get());
        if (takes_sets) return true;
        has_model = true;
    }
    return false;
}

void J3_DetachChnanel(J3World& world, const J3Model& model)
{
    for (const Shared<J3Channel>& channel : world.channels) {
        if (channel->model.get() == &model) set_channel_model(*channel, nullptr);
    }
}

void J3_ActivateController(J3World& world, J3Controller* controller)
{
    // Activating the same controller again changes nothing, so a camera that was activated since
    // then stays.
    if (world.active_controller == controller) return;
    // Hiding comes before showing: if both controllers share one model, it ends up visible.
    show_model_of(world.active_controller.get(), false);
    world.active_controller = controller;
    world.flags |= kWorldViewChanged;
    // Without a controller the camera stays as it is. A controller without a camera leaves the
    // world with none, and then nothing is drawn.
    if (controller) activate_camera(world, controller->camera.get());
    show_model_of(controller, true);
}

bool J3_ActivateObject(J3World& world, J3ObjectKind kind, const J3Name& name)
{
    if (kind == J3ObjectKind::camera) {
        J3Camera* const camera = name.empty() ? nullptr : J3_FindObject(world.cameras, name);
        // Null stands for both "none wanted" and "not found"; only the name tells them apart.
        if (!camera && !name.empty()) return false;
        activate_camera(world, camera);
        return true;
    }
    if (kind == J3ObjectKind::controller) {
        J3Controller* const found = name.empty() ? nullptr : J3_FindObject(world.controllers, name);
        if (!found && !name.empty()) return false;
        J3_ActivateController(world, found);
        return true;
    }
    // Lights do not replace each other as cameras do: activating one leaves the others on, and an
    // empty name switches none off.
    if (kind != J3ObjectKind::light || name.empty()) return false;
    J3Light* const light = J3_FindObject(world.lights, name);
    if (!light) return false;
    // A light that was already on is not marked as changed.
    if (!std::exchange(light->is_activated, true)) mark_changed(*light);
    return true;
}

bool J3_DeleteWorldObject(J3World& world, J3Model& model)
{
    // Keeps a model of another world from losing its ties there.
    if (model.world != &world) return false;
    model.world = nullptr;
    J3_DetachChnanel(world, model);
    // Has to run while the model still exists, because it follows the frames back to their model.
    // Entries whose frame is already gone are dropped along with them.
    std::erase_if(world.draw_list, [&](const J3RenderFrame& entry) {
        return !entry.frame || entry.frame->model == &model;
    });
    return leave(world, world.models, model, kWorldRebuild | kWorldRedrawAll);
}

bool J3_DeleteWorldObject(J3World& world, J3Camera& camera)
{
    // Comes first because a controller can activate a camera that is not in the list; such a
    // camera stays active and the result is false.
    if (!J3_FindObjectPtr(world.cameras, camera)) return false;
    // Picks the successor while the list is still whole. When the last camera goes, none is
    // active.
    if (world.active_camera == &camera) activate_camera(world, first_but(world.cameras, camera));
    if (world.sorting_camera == &camera) world.sorting_camera = nullptr;
    return leave(world, world.cameras, camera, kWorldRedrawAll);
}

bool J3_DeleteWorldObject(J3World& world, J3Light& light)
{
    return leave(world, world.lights, light, kWorldRedrawAll);
}

bool J3_DeleteWorldObject(J3World& world, J3Channel& channel)
{
    return leave(world, world.channels, channel, 0);
}

bool J3_DeleteWorldObject(J3World& world, J3ParticleSys& particles)
{
    return leave(world, world.particle_systems, particles, kWorldRedrawAll);
}

bool J3_DeleteWorldObject(J3World& world, J3Effector& effector)
{
    return leave(world, world.effectors, effector, kWorldRedrawAll);
}

bool J3_DeleteWorldObject(J3World& world, J3Controller& controller)
{
    // Handing over first hides the model of the leaving controller, which needs the controller
    // alive, and brings in the successor's camera and model.
    if (world.active_controller == &controller)
        J3_ActivateController(world, first_but(world.controllers, controller));
    return leave(world, world.controllers, controller, kWorldRebuild);
}

bool J3_DeleteWorldObjectByName(J3World& world, J3ObjectKind kind, const J3Name& name)
{
    switch (kind) {
        case J3ObjectKind::model:
            return delete_by_name(world, world.models, name);
        case J3ObjectKind::camera:
            return delete_by_name(world, world.cameras, name);
        case J3ObjectKind::light:
            return delete_by_name(world, world.lights, name);
        case J3ObjectKind::channel:
            return delete_by_name(world, world.channels, name);
        case J3ObjectKind::particle_system:
            return delete_by_name(world, world.particle_systems, name);
        case J3ObjectKind::effector:
            return delete_by_name(world, world.effectors, name);
        case J3ObjectKind::controller:
            return delete_by_name(world, world.controllers, name);
        default:
            return false;
    }
}

void J3_DeleteAllWorldObjects(J3World& world, J3ObjectKind kind)
{
    // The empty name clears the active camera or controller first. Otherwise each deleted camera
    // would pass its role to the next, only for that one to go too. For models, lights and
    // channels this call does nothing.
    J3_ActivateObject(world, kind, {});
    if (kind == J3ObjectKind::model) delete_all(world, world.models);
    if (kind == J3ObjectKind::camera) delete_all(world, world.cameras);
    if (kind == J3ObjectKind::light) delete_all(world, world.lights);
    if (kind == J3ObjectKind::channel) delete_all(world, world.channels);
}

bool J3_AddController(J3World& world, J3Controller& controller)
{
    return add_unless_name_is_taken(world, world.controllers, controller);
}
