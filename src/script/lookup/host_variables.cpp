#include "script/lookup/host_variables.h"

#include "base/results.h"
#include "display/tree/actor.h"
#include "kernel/log.h"
#include "kernel/player_handle.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/lookup/target_paths.h"
#include "script/lookup/variable_lookup.h"
#include "script/objects/array_access.h"
#include "script/values/value_conversion.h"
#include "text/code_page.h"

namespace {

// The object of the actor if it is a clip, else of the nearest clip above.
ScriptObject* clip_object_of(Actor& actor)
{
    Actor* clip = &actor;
    while (clip && clip->type != ActorTypeCode::sprite) clip = clip->parent;
    return clip ? clip->script_object : nullptr;
}

// Where a variable of the host belongs; nothing when its target does not exist. A path may also
// begin in `_global`. One that leads nowhere is a name of the clip as a whole, so that nothing is
// lost.
std::optional<PathTarget> find_flash_variable(ScriptEngine& engine, std::string_view target,
                                              std::string_view path)
{
    Actor* const clip = target.empty() ? current_clip(engine) : get_sprite_by_name(engine, target);
    if (!clip || !clip->script_object) return std::nullopt;
    auto found = resolve_variable(engine, path, clip->script_object);
    if (!found) found = resolve_variable(engine, path, engine.global);
    if (!found || found->name.string().empty()) return PathTarget{clip->script_object, path};
    return found;
}

}  // namespace

FoundVariable find_stored_variable(ScriptEngine& engine, Actor& actor, std::string_view path)
{
    ScriptObject* const clip = clip_object_of(actor);
    const auto target = clip ? resolve_variable(engine, path, clip) : std::nullopt;
    if (!target) return {};
    ScriptObject* const holder = target->object.object();
    if (ScriptVariable* const own = vhash_get(holder->members, target->name)) {
        return {own, target->name == path};
    }
    return {find_variable_in_object(engine, holder, target->name)};
}

void q5_setVariableValue(ScriptEngine& engine, ScriptObject& object, std::string_view path,
                         const ScriptValue& value)
{
    const auto target = resolve_variable(engine, path, &object);
    if (!target) return;
    set_member_with_predefined_member(engine, *target->object.object(), target->name, value);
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
    const auto place = find_flash_variable(engine, text_from_host(engine, target), name);
    if (!place) return kNoTarget;
    ScriptObject& object = *place->object.object();
    const bool was_there = vhash_get(object.members, place->name);
    if (set_check_script_object_addProperty(engine, &object, place->name, text)) {
        return was_there ? 2 : kSuccess;
    }
    set_member_with_predefined_member(engine, object, place->name, text);
    return kSuccess;
}

int32_t q5_scriptSetSpriteVariableValue2Ex(ScriptEngine& engine, std::string_view path,
                                           std::string_view value, std::string_view target,
                                           char separator)
{
    const String name = text_from_host(engine, path), text = text_from_host(engine, value);
    const auto place = find_flash_variable(engine, text_from_host(engine, target), name);
    if (!place) return kNoTarget;
    ScriptValue stored = std::string_view(text);
    if (separator != 0) {
        stored = make_array(engine);
        vis_split_string_to_array(*stored.object(), text, separator);
    }
    set_member_with_predefined_member(engine, *place->object.object(), place->name, stored);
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
    const auto target = resolve_variable(engine, path, &object);
    if (!target) return std::nullopt;
    return get_member_with_predefined_member(engine, *target->object.object(), target->name);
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
