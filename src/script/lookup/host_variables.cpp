#include "script/lookup/host_variables.h"

#include <utility>

#include "base/results.h"
#include "base/scoped_value.h"
#include "display/tree/actor.h"
#include "kernel/log.h"
#include "kernel/player_handle.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/lookup/target_paths.h"
#include "script/objects/array_access.h"
#include "script/objects/script_function.h"
#include "script/values/known_names.h"
#include "script/values/value_conversion.h"
#include "text/code_page.h"

namespace {

// An object that holds a member, and the member's name. No object when a path leads nowhere.
struct Holder {
    ScriptObject* object = nullptr;
    std::string_view name;
    ScriptValue keeps_alive;
};

// A path as text fields and the host write it: "clip:a.b".
Holder find_holder(ScriptEngine& engine, ScriptObject& start, std::string_view path)
{
    Holder holder{&start, path, {}};
    if (const size_t colon = path.find(':'); colon != std::string_view::npos) {
        const ScopedValue here(engine.run.running->current_clip, ActorRef(actor_of(start)));
        const Actor* const clip = get_sprite_by_name(engine, path.substr(0, colon));
        if (!clip || !clip->script_object) return {};
        holder = {clip->script_object, path.substr(colon + 1), {}};
    }
    for (size_t dot = holder.name.find('.'); dot != std::string_view::npos;
         dot = holder.name.find('.')) {
        holder.keeps_alive =
            get_member_with_predefined_member(engine, *holder.object, holder.name.substr(0, dot));
        holder.object = holder.keeps_alive.object();
        if (!holder.object) return {};
        holder.name.remove_prefix(dot + 1);
    }
    return holder;
}

// The object of the actor if it is a clip, else of the nearest clip above.
ScriptObject* clip_object_of(Actor& actor)
{
    Actor* clip = &actor;
    while (clip && clip->type != ActorTypeCode::sprite) clip = clip->parent;
    return clip ? clip->script_object : nullptr;
}

// What a name on the way of a flash variable leads to: members of the object, else of `_global`. A
// class leads to its prototype.
ScriptValue step_into(ScriptEngine& engine, const ScriptObject& object, std::string_view name)
{
    ScriptValue value = get_member(object, name);
    if (value.is_undefined()) value = get_member(global_object(engine), name);
    return value.is_function() ? get_member(*value.function(), names::prototype) : value;
}

// A path that leads nowhere is a name of the clip as a whole, so that nothing is lost.
Holder resolve_variable_path(ScriptEngine& engine, Actor& clip, std::string_view path)
{
    const Holder whole{clip.script_object, path, {}};
    Holder holder = whole;
    const Actor* here = &clip;
    while (holder.object) {
        std::string_view& rest = holder.name;
        if (rest.starts_with(':')) rest.remove_prefix(1);
        if (rest.starts_with("./")) {
            rest.remove_prefix(2);
        } else if (rest.starts_with("../")) {
            rest.remove_prefix(3);
            here = here ? here->parent : nullptr;
            holder.object = here ? here->script_object : nullptr;
        } else {
            const size_t end = rest.find_first_of(":./");
            if (end == std::string_view::npos) return rest.empty() ? whole : holder;
            holder.keeps_alive = step_into(engine, *holder.object, rest.substr(0, end));
            holder.object = holder.keeps_alive.object();
            here = actor_of(holder.keeps_alive);
            rest.remove_prefix(end + 1);
        }
    }
    return whole;
}

// Where a flash variable belongs; no object when its target does not exist.
Holder find_flash_variable(ScriptEngine& engine, std::string_view target, std::string_view path)
{
    Actor* const clip = target.empty() ? current_clip(engine) : get_sprite_by_name(engine, target);
    return clip && clip->script_object ? resolve_variable_path(engine, *clip, path) : Holder();
}

}  // namespace

FoundVariable find_stored_variable(ScriptEngine& engine, Actor& actor, std::string_view path)
{
    ScriptObject* const clip = clip_object_of(actor);
    const Holder holder = clip ? find_holder(engine, *clip, path) : Holder();
    // What a computed member has made just now ends with this call.
    if (!holder.object || (holder.keeps_alive.is_object() && holder.object->references == 1)) {
        return {};
    }
    const ScriptName name(holder.name);
    if (ScriptVariable* const own = vhash_get(holder.object->members, name)) {
        return {own, holder.name.size() == path.size()};
    }
    return {find_variable_in_object(engine, holder.object, name)};
}

void q5_setVariableValue(ScriptEngine& engine, ScriptObject& object, std::string_view path,
                         const ScriptValue& value)
{
    const Holder holder = find_holder(engine, object, path);
    if (!holder.object) return;
    set_member_with_predefined_member(engine, *holder.object, holder.name, value);
}

void q5_scriptSetSpriteVariableValue(ScriptEngine& engine, Actor& actor, std::string_view path,
                                     const ScriptValue& value)
{
    if (ScriptObject* const object = clip_object_of(actor)) {
        q5_setVariableValue(engine, *object, path, value);
    }
}

String text_from_host(ScriptEngine& engine, std::string_view text)
{
    return is_utf8(engine) ? String(text) : q5_utf82ksc(text);
}

int32_t q5_scriptSetSpriteVariableValue2(ScriptEngine& engine, std::string_view target,
                                         std::string_view path, std::string_view value)
{
    const String name = text_from_host(engine, path);
    const ScriptValue text = std::string_view(text_from_host(engine, value));
    const Holder holder = find_flash_variable(engine, text_from_host(engine, target), name);
    if (!holder.object) return kNoTarget;
    const bool was_there = vhash_get(holder.object->members, holder.name);
    if (set_check_script_object_addProperty(engine, holder.object, holder.name, text)) {
        return was_there ? 2 : kSuccess;
    }
    set_member_with_predefined_member(engine, *holder.object, holder.name, text);
    return kSuccess;
}

int32_t q5_scriptSetSpriteVariableValue2Ex(ScriptEngine& engine, std::string_view path,
                                           std::string_view value, std::string_view target,
                                           char separator)
{
    const String name = text_from_host(engine, path), text = text_from_host(engine, value);
    const Holder holder = find_flash_variable(engine, text_from_host(engine, target), name);
    if (!holder.object) return kNoTarget;
    ScriptValue stored = std::string_view(text);
    if (separator != 0) {
        stored = make_array(engine);
        vis_split_string_to_array(*stored.object(), text, separator);
    }
    set_member_with_predefined_member(engine, *holder.object, holder.name, stored);
    return kSuccess;
}

int32_t q5_scriptEngine_Util_setFlashVar(ScriptEngine& engine)
{
    Vector<PendingFlashVar>& pending = player_of(engine).player->pending_flash_vars;
    while (!pending.empty()) {
        const PendingFlashVar& variable = pending.back();
        const int32_t result = q5_scriptSetSpriteVariableValue2(engine, variable.target,
                                                                variable.name, variable.value);
        if (result < 1) {
            log_line(LogLevel::warning, kLogTag, "the variable %s of the host has no place",
                     variable.name.c_str());
        }
        pending.pop_back();
    }
    return kSuccess;
}

namespace {

std::optional<ScriptValue> find_value(ScriptEngine& engine, Actor& actor, std::string_view path)
{
    ScriptObject* const object = clip_object_of(actor);
    auto value = object ? q5_findVariableValue(engine, *object, path) : std::nullopt;
    if (value && (value->is_undefined() || value->is_function())) return std::nullopt;
    return value;
}

std::optional<ScriptString> text_of(ScriptEngine& engine, const std::optional<ScriptValue>& value)
{
    return value ? std::optional(convert_variable_to_string(engine, *value)) : std::nullopt;
}

}  // namespace

std::optional<ScriptValue> q5_findVariableValue(ScriptEngine& engine, ScriptObject& object,
                                                std::string_view path)
{
    const Holder holder = find_holder(engine, object, path);
    if (!holder.object) return std::nullopt;
    return get_member_with_predefined_member(engine, *holder.object, holder.name);
}

std::optional<ScriptString> q5_scriptGetSpriteVariableValue(ScriptEngine& engine, Actor& actor,
                                                            std::string_view path)
{
    auto value = find_value(engine, actor, path);
    if (value && value->is_nan()) value.reset();
    return text_of(engine, value);
}

std::optional<ScriptString> q5_scriptGetSpriteVariableValueWithNan(ScriptEngine& engine,
                                                                   Actor& actor,
                                                                   std::string_view path)
{
    return text_of(engine, find_value(engine, actor, path));
}

std::optional<ScriptString> q5_scriptGetSpriteVariableValue2(ScriptEngine& engine, Actor& actor,
                                                             std::string_view path)
{
    auto value = find_value(engine, actor, path);
    if (value && value->is_object()) value.reset();
    return text_of(engine, value);
}
