/*
 * Ties script objects to engine objects in both directions. The wrapper's native data shares
 * ownership of the engine object, while the object's header keeps a plain pointer back, which is
 * cleared when the native data dies. Asking for a wrapper follows that pointer, and makes and
 * pairs a new script object when it is null.
 */
#include "j3script/objects/wrappers.h"

#include <cstdio>

#include "j3/animation/controller.h"
#include "j3/render/effector.h"
#include "j3/render/particle_system.h"
#include "j3/scene/world.h"

namespace {

// By J3EffectorType. The depth effect has no class of its own.
constexpr ObjectType kEffectorClasses[] = {
    ObjectType::effector_3d,        ObjectType::color_effector_3d, ObjectType::water_effector_3d,
    ObjectType::blur_effector_3d,   ObjectType::cache_effector_3d, ObjectType::effector_3d,
    ObjectType::ripple_effector_3d,
};

// Picks the script class by the static kind of the pointer, and looks into the object for
// materials and effectors. It reads through those pointers, so null must be sorted out before.
struct ClassOf {
    ObjectType operator()(const J3Scene*) const { return ObjectType::scene_3d; }
    ObjectType operator()(const J3Camera*) const { return ObjectType::camera_3d; }
    ObjectType operator()(const J3Light*) const { return ObjectType::light_3d; }
    ObjectType operator()(const J3Model*) const { return ObjectType::model_3d; }
    ObjectType operator()(const J3Channel*) const { return ObjectType::channel_3d; }
    ObjectType operator()(const J3ParticleSys*) const { return ObjectType::particle_3d; }
    ObjectType operator()(const J3Controller*) const { return ObjectType::controller_3d; }
    ObjectType operator()(const J3Material* material) const
    {
        return material->text ? ObjectType::text_material_3d : ObjectType::material_3d;
    }
    ObjectType operator()(const J3Effector* effector) const
    {
        // The type is used as an index without a check, so a new effector type needs its entry in
        // the table, at the same position.
        return kEffectorClasses[size_t(effector->type)];
    }
};

// The conversion to the base keeps null as null, whichever kind the variant holds.
J3ObjectHeader* header_of(EngineObject object)
{
    return std::visit([](J3ObjectHeader* header) { return header; }, object);
}

}  // namespace

J3NativeObject::J3NativeObject(EngineObject object)
    : object(object), header(Shared<J3ObjectHeader>::of(header_of(object)))
{
}

J3NativeObject& pair_objects(ScriptObject& wrapper, EngineObject object)
{
    const auto native = make_shared_value<J3NativeObject>(object);
    wrapper.native = native;
    // This pointer owns nothing. The reference returned stays good as long as the wrapper keeps
    // this native data.
    native->header->wrapper = &wrapper;
    return *native;
}

ScriptValue wrapper_of(ScriptEngine& engine, EngineObject object)
{
    const J3ObjectHeader* const header = header_of(object);
    if (!header) return nullptr;
    if (header->wrapper) return static_cast<ScriptObject*>(header->wrapper);

    ScriptValue wrapper = make_new_script_object(engine, std::visit(ClassOf{}, object));
    pair_objects(*wrapper.object(), object);
    return wrapper;
}

// The number is raised before it is printed: a count of 30 becomes 31 and gives "model_0x1f". A
// word too long for the buffer is cut, and the number with it.
J3Name J3i_MakeDefaultName(J3Context& context, const char* word)
{
    char name[J3Name::kMaxLength + 1];
    std::snprintf(name, sizeof name, "%s_%#x", word, ++context.default_name_count);
    return name;
}
