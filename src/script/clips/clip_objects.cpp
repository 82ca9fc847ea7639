#include "script/clips/clip_objects.h"

#include <utility>

#include "content/library/resource_cache.h"
#include "display/script_ops/clip_operations.h"
#include "display/tree/actor.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/objects/class_registry.h"
#include "script/objects/script_function.h"
#include "script/objects/variables.h"
#include "script/values/known_names.h"

namespace {

std::optional<ObjectType> class_of(ActorTypeCode type)
{
    if (is_button(type)) return ObjectType::button;
    if (type == ActorTypeCode::edit_text) return ObjectType::text_field;
    if (type == ActorTypeCode::sprite) return ObjectType::movie_clip;
    return std::nullopt;
}

// An actor holds its object by a plain pointer, and this is the reference that counts for it.
void give_object(Actor& actor, const ScriptValue& object)
{
    actor.script_object = object.object();
    ++actor.script_object->references;
}

void take_object(Actor& actor)
{
    const ScriptValue object = std::exchange(actor.script_object, nullptr);
    if (object.is_object()) --object.object()->references;
}

ScriptValue make_clip_object(ScriptEngine& engine, Actor& actor, ObjectType type)
{
    ScriptValue value = make_new_script_object(engine, type);
    ScriptObject& object = *value.object();
    object.members.swf_version = actor.movie->swf_version;
    if (const ScriptFunction* const own_class = registered_class_of(engine, actor)) {
        ScriptValue prototype = get_member(*own_class, names::prototype);
        if (!prototype.is_undefined()) set_prototype(object, std::move(prototype));
    }
    object.native = ActorRef(&actor);
    object.number = actor.depth;
    return value;
}

// Only those that have ever met another of their name need look for an heir when they leave.
void note_shared_name(Actor& actor, const ScriptVariable* variable)
{
    if (!variable) return;
    actor.shares_name = true;
    if (Actor* const other = actor_of(variable->value)) other->shares_name = true;
}

// Of clips with the same name the lowest one has it. Other values that a script has stored under
// the name stay.
void enter_in_parent(Actor& actor)
{
    ScriptObject* const parent = actor.parent ? actor.parent->script_object : nullptr;
    if (!parent || actor.name.empty()) return;
    const ScriptName name(actor.name);
    ScriptVariable* const variable = vhash_get(parent->members, name);
    note_shared_name(actor, variable);
    const ScriptObject* const holder = variable ? variable->value.object() : nullptr;
    const bool holds_clip =
        holder && (is_display_object(holder->type) || holder->type == ObjectType::removed_clip);
    const Actor* const other = holds_clip ? actor_of(*holder) : nullptr;
    const bool is_free = !variable || variable->value.is_undefined() ||
                         (holds_clip && (!other || other->removed || other->depth >= actor.depth));
    if (is_free) set_member(*parent, name, actor.script_object);
}

// The next clip of the same name takes over.
void leave_parent(const Actor& actor)
{
    ScriptVariable* const variable = name_in_parent(actor);
    if (!variable) return;
    vhash_delete(actor.parent->script_object->members, *variable);
    if (!actor.shares_name) return;

    for (Actor* child = actor.parent->first_child; child; child = child->next) {
        const bool is_heir = child != &actor && !child->removed && child->script_object;
        if (is_heir && child->name == actor.name) return enter_in_parent(*child);
    }
}

void end_object(ScriptEngine& engine, Actor& actor)
{
    if (!actor.script_object) return;
    path_of_clip(engine, actor);
    leave_parent(actor);
    actor.script_object->type = ObjectType::removed_clip;
    actor.script_object->native = {};
    take_object(actor);
}

}  // namespace

ScriptVariable* name_in_parent(const Actor& actor)
{
    ScriptObject* const parent = actor.parent ? actor.parent->script_object : nullptr;
    ScriptVariable* const variable = parent ? vhash_get(parent->members, actor.name) : nullptr;
    return variable && variable->value.object() == actor.script_object ? variable : nullptr;
}

const ScriptString& path_of_clip(ScriptEngine& engine, const Actor& clip)
{
    ScriptString& path = clip.script_object->path;
    if (path.empty() && clip.parent) path = ScriptString(q5_vgGetSpriteFullPath(engine.vgi, clip));
    return path;
}

void q5_scriptNotifyActorExistanceChange(ScriptEngine& engine, Actor& actor, ExistenceChange change)
{
    const std::optional<ObjectType> type = class_of(actor.type);
    if (actor.flags & ActorFlag::no_events || !type) return;
    if (change == ExistenceChange::name_is_free) {
        if (!actor.script_object) return;
        path_of_clip(engine, actor);
        return leave_parent(actor);
    }
    if (change == ExistenceChange::removed) return end_object(engine, actor);

    take_object(actor);
    give_object(actor, make_clip_object(engine, actor, *type));
    enter_in_parent(actor);
}

void q5_scriptNotifyActorNameChange(ScriptEngine&, Actor& actor, std::string_view new_name)
{
    ScriptObject* const parent = actor.parent ? actor.parent->script_object : nullptr;
    if (!parent || !actor.script_object) return;
    leave_parent(actor);
    note_shared_name(actor, vhash_get(parent->members, new_name));
    set_member(*parent, new_name, actor.script_object);
    actor.script_object->path = {};
}

void tell_scripts_of_actor(ActorPool& pool, Actor& actor, ExistenceChange change)
{
    ScriptEngine* const engine = script_engine_of(pool);
    if (engine) q5_scriptNotifyActorExistanceChange(*engine, actor, change);
}

void tell_scripts_of_name(ActorPool& pool, Actor& actor, std::string_view new_name)
{
    ScriptEngine* const engine = script_engine_of(pool);
    if (engine && actor.script_object) q5_scriptNotifyActorNameChange(*engine, actor, new_name);
}

void q5_scriptEngine_Util_CreateScriptObject(ScriptEngine& engine, Actor& actor, bool is_main_movie)
{
    give_object(actor, make_clip_object(engine, actor, ObjectType::movie_clip));
    if (is_main_movie) actor.name = "_level0";
}

void release_clip_objects(ActorPool& pool)
{
    for (Actor& actor : pool.records) {
        actor.script_data = {};
        take_object(actor);
    }
}

bool q5_actorPoolUpdateRegisterClassInfo(ScriptObject& object, ScriptFunction& own_class)
{
    const ScriptValue prototype = get_member(own_class, names::prototype);
    if (!prototype.is_object()) return false;
    set_prototype(object, prototype);
    set_member(object, names::constructor, &own_class);
    return true;
}

ScriptFunction* registered_class_of(ScriptEngine& engine, const Actor& clip)
{
    if (clip.export_name.empty()) return nullptr;
    return q5_actorPoolFindRegisterClass(engine.registered_classes, clip.export_name, *clip.movie);
}

void bind_registered_class(ScriptEngine& engine, Actor& clip)
{
    if (clip.class_bound || !clip.script_object) return;
    ScriptFunction* const own_class = registered_class_of(engine, clip);
    if (!own_class) return;
    clip.class_bound = q5_actorPoolUpdateRegisterClassInfo(*clip.script_object, *own_class);
}

void q5_setMovieClipInitObject(ScriptEngine& engine, Actor& clip, const ScriptValue& init_object)
{
    bind_registered_class(engine, clip);
    const ScriptValue object = clip.script_object;
    if (!object.is_object() || !init_object.is_object()) return;
    // A store can change the object: it may be the parent's, and hold a `_name`.
    Vector<ScriptVariable> given;
    for (const ScriptVariable& variable : init_object.object()->members.variables) {
        if (variable.value.is_undefined() || variable.name == names::proto) continue;
        given.emplace_back(variable.name, variable.value);
    }
    for (const ScriptVariable& variable : given) {
        if (!set_check_script_object_addProperty(engine, object, variable.name, variable.value)) {
            set_member_with_predefined_member(engine, *object.object(), variable.name,
                                              variable.value);
        }
    }
}
