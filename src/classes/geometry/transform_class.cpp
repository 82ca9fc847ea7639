// The class Transform: the matrix and the colour transform of a clip, as objects. Each read makes a
// copy. When the clip is gone its members read undefined, and writing them does nothing.

#include "classes/geometry/geometry_classes.h"
#include "classes/geometry/geometry_objects.h"
#include "classes/method_arguments.h"
#include "display/script_ops/clip_properties.h"
#include "display/tree/actor.h"
#include "display/tree/scale_rotation.h"
#include "script/script_engine.h"

namespace {

ConstructResult construct(ScriptEngine&, ScriptObject& transform,
                          std::span<const ScriptValue> arguments)
{
    if (!arguments.empty() && is_clip(arguments[0])) {
        transform.native = ActorRef(actor_of(arguments[0]));
    }
    return ConstructResult::done;
}

ScriptValue own_matrix(ScriptEngine& engine, Actor& clip)
{
    return make_matrix(engine, clip.local_matrix);
}

ScriptValue world_matrix(ScriptEngine& engine, Actor& clip)
{
    return make_matrix(engine, current_world_matrix(clip));
}

ScriptValue own_colour(ScriptEngine& engine, Actor& clip)
{
    return make_color_transform(engine, clip.local_colour);
}

// As the next update will find it: from the root down, because each step rounds.
ScriptValue world_colour(ScriptEngine& engine, Actor& clip)
{
    Vector<const Actor*> way_up;
    for (const Actor* actor = &clip; actor; actor = actor->parent) way_up.push_back(actor);
    vcolor_transform colour;
    for (auto actor = way_up.rbegin(); actor != way_up.rend(); ++actor) {
        color_transform_multiply(colour, (*actor)->local_colour, colour);
    }
    return make_color_transform(engine, colour);
}

ScriptValue pixel_bounds(ScriptEngine& engine, Actor& clip)
{
    const vsrect bounds = q5_vgGetSpriteBounds(bridge_of(engine), clip);
    if (bounds == kEmptyBounds) return make_rectangle(engine, {});
    return make_rectangle(engine, {pixels_for_scripts(bounds.x1), pixels_for_scripts(bounds.y1),
                                   pixels_for_scripts(bounds.x2 - bounds.x1),
                                   pixels_for_scripts(bounds.y2 - bounds.y1)});
}

template <ScriptValue (*read)(ScriptEngine&, Actor&)>
ScriptValue get(ScriptEngine& engine, ScriptObject& transform)
{
    Actor* const clip = actor_of(transform);
    return clip ? read(engine, *clip) : ScriptValue();
}

MemberStore set_matrix(ScriptEngine&, ScriptObject& transform, const ScriptValue& value)
{
    const ScriptObject* const matrix = object_of_class(value, ObjectType::matrix);
    if (!matrix) return MemberStore::declined;
    if (Actor* const clip = actor_of(transform)) {
        change_local_matrix(*clip, fixed_matrix_of(*matrix));
        clip->script_transform_stale = true;
    }
    return MemberStore::handled;
}

MemberStore set_colour(ScriptEngine&, ScriptObject& transform, const ScriptValue& value)
{
    const ScriptObject* const colour = object_of_class(value, ObjectType::color_transform);
    if (!colour) return MemberStore::declined;
    if (Actor* const clip = actor_of(transform)) {
        clip->local_colour = limited_color_transform_of(*colour);
        mark_changed(*clip, ActorFlag::colour_changed);
    }
    return MemberStore::handled;
}

constexpr ComputedMember kMembers[] = {
    {"colorTransform", get<own_colour>, set_colour},
    {"concatenatedColorTransform", get<world_colour>},
    {"concatenatedMatrix", get<world_matrix>},
    {"matrix", get<own_matrix>, set_matrix},
    {"pixelBounds", get<pixel_bounds>, drop_assignment},
};

}  // namespace

const ClassRow transform_row = {
    .type = ObjectType::transform,
    .construct = construct,
    .members = kMembers,
};
