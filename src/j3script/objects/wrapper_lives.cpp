/*
 * Answers two questions about a wrapper: whether its engine object is still busy, and which other
 * wrappers can be reached through that object. Both start from the native data. The second walks
 * down the engine's own pointers, from scenes to controllers, channels, models and materials, and
 * gathers wrappers on the way.
 */
#include "j3script/objects/wrapper_lives.h"

#include "display/tree/actor.h"
#include "j3/animation/controller.h"
#include "j3/render/effector.h"
#include "j3/render/particle_system.h"
#include "j3/render/skybox.h"
#include "j3/scene/world.h"
#include "j3script/objects/wrappers.h"

namespace {

// Null when the script object holds native data of another kind, or none.
const J3NativeObject* native_of(const ScriptObject& wrapper)
{
    const auto* const native = std::get_if<Shared<J3NativeObject>>(&wrapper.native);
    return native ? native->get() : nullptr;
}

// Goes from an object to all that it leads to. An object without a wrapper leads on to others. This
// ends, because each kind only leads to the kinds below it.
struct WrapperSearch {
    Vector<ScriptObject*> found;

    void add(EngineObject object)
    {
        std::visit(
            [this](auto* target) {
                if (!target) return;
                // The walk stops at an object that has a wrapper, since a search from that wrapper
                // covers what lies below. Without one, its contents must be visited here, or a
                // wrapped material below an unwrapped model would be missed.
                if (!target->wrapper) return (*this)(target);
                found.push_back(static_cast<ScriptObject*>(target->wrapper));
            },
            object);
    }
    template <class Objects>
    void add_all(const Objects& objects)
    {
        for (const auto& object : objects) add(object.get());
    }

    // The active camera and the like may also stand in the lists, so a wrapper can be found twice.
    void operator()(J3Scene* scene)
    {
        const J3World& world = scene->world;
        add_all(world.models);
        add_all(world.cameras);
        add_all(world.lights);
        add_all(world.channels);
        add_all(world.particle_systems);
        add_all(world.effectors);
        add_all(world.controllers);
        add(world.active_camera.get());
        add(world.sorting_camera.get());
        add(world.active_controller.get());
        if (world.skybox) add(world.skybox->material.get());
    }
    void operator()(J3Controller* controller)
    {
        add(controller->camera.get());
        add(controller->model.get());
        add(controller->channel.get());
    }
    void operator()(J3Channel* channel) { add(channel->model.get()); }
    void operator()(J3Model* model)
    {
        // A model without a root has no frames to visit, and leads to nothing.
        if (!model->root) return;
        for_each_frame(*model->root, [this](J3Frame& frame) {
            for (const J3Mesh& mesh : frame.meshes) add(mesh.material.get());
        });
    }
    void operator()(J3ParticleSys* system) { add(system->material.get()); }
    void operator()(J3Effector* effector) { add(effector->material.get()); }
    void operator()(J3Camera*) {}
    void operator()(J3Light*) {}
    void operator()(J3Material*) {}
};

}  // namespace

bool is_wrapper_at_work(ScriptEngine&, const ScriptObject& wrapper)
{
    const J3NativeObject* const native = native_of(wrapper);
    if (!native) return false;
    // For a scene with a link the clip alone decides: no clip, or one that was removed, means not
    // at work. The material test below is for wrappers without a link.
    if (native->clip_link) {
        const Actor* const clip = native->clip_link->clip();
        return clip && !clip->removed;
    }
    J3Material* const* const material = std::get_if<J3Material*>(&native->object);
    return material && (*material)->is_load_event_pending;
}

Vector<ScriptObject*> wrappers_found_through(const ScriptObject& wrapper)
{
    WrapperSearch search;
    if (const J3NativeObject* const native = native_of(wrapper)) {
        // The object is visited directly, not through add, which would stop at once at the very
        // wrapper the search began with.
        std::visit(search, native->object);
    }
    // A member of a local is not moved on return by itself; without std::move the list would be
    // copied.
    return std::move(search.found);
}
