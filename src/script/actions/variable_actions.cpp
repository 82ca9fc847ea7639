// Actions on variables by name, and on properties of clips by number.

#include <optional>

#include "base/numbers.h"
#include "display/tree/actor.h"
#include "script/actions/action_support.h"
#include "script/actions/action_table.h"
#include "script/clips/clip_properties.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/lookup/method_values.h"
#include "script/lookup/target_paths.h"
#include "script/lookup/variable_lookup.h"
#include "script/objects/variables.h"
#include "script/run/script_run.h"
#include "script/values/value_conversion.h"

namespace {

bool is_frame_list(const ScriptRun& run) { return run.running->kind == ActionListKind::frame; }

// The innermost with-object that has the member.
ScriptObject* with_object_having(ScriptRun& run, const ScriptName& name)
{
    for (const ScriptValue& object : with_objects(run)) {
        if (!get_member_inherit(run.engine, *object.object(), name).is_undefined()) {
            return object.object();
        }
    }
    return nullptr;
}

// ---- Reading

// Undefined is like no value: the search goes on.
ScriptValue value_of_plain_name(ScriptRun& run, const ScriptName& name)
{
    if (const ScriptVariable* const local = find_local_variable(run.engine, name)) {
        return local->value;
    }
    Actor* const clip = run.running->current_clip.get();
    if (clip && clip->script_object) {
        if (const ScriptVariable* const own = find_variable_in_sprite(run.engine, clip, name)) {
            return own->value;
        }
        if (std::optional<ScriptValue> computed =
                get_predefined_member(run.engine, *clip->script_object, name)) {
            return *std::move(computed);
        }
    }
    return get_member_with_predefined_member(run.engine, global_object(run.engine), name);
}

ScriptValue value_of_path(ScriptRun& run, std::string_view path)
{
    const auto target = resolve_variable(run.engine, path, current_clip_object(run));
    if (!target || !target->object.is_object()) return {};
    return get_member_inherit(run.engine, *target->object.object(), target->name);
}

ScriptValue value_of_name(ScriptRun& run, const ScriptName& name)
{
    if (ScriptObject* const object = with_object_having(run, name)) {
        return get_member_inherit(run.engine, *object, name);
    }
    const ScriptString text = name.string();
    ScriptValue value = name.has_path_characters() ? value_of_path(run, text.view())
                                                   : value_of_plain_name(run, name);
    if (!value.is_undefined()) return value;

    Actor* const clip = run.running->current_clip.get();
    if (std::optional<ScriptValue> found =
            get_value_by_name(run.engine, clip, text.view(), PathNames::variables, true)) {
        return *std::move(found);
    }
    if (ScriptFunction* const found = findUserDefinedClassByFullName(run.engine, text.view())) {
        return found;
    }
    return make_global_function_value(run.engine, name);
}

void get_variable(ScriptRun& run)
{
    const ScriptName name = pop_name(run);
    if (!get_check_script_object_addProperty(run.engine, current_clip_object(run), name)) {
        run.values.push(value_of_name(run, name));
    }
}

// ---- Writing

void store_in_object(ScriptRun& run, const ScriptValue& object, const ScriptName& name,
                     const ScriptValue& value)
{
    if (object.is_object()) {
        set_member_with_predefined_member(run.engine, *object.object(), name, value);
    }
}

void set_variable(ScriptRun& run)
{
    ScriptValue value = run.values.pop();
    const ScriptName name = pop_name(run);
    const ScriptValue clip = current_clip_object(run);
    if (set_check_script_object_addProperty(run.engine, clip, name, value)) return;
    if (ScriptObject* const object = with_object_having(run, name)) {
        return set_member_with_predefined_member(run.engine, *object, name, value);
    }
    if (ScriptVariable* const found = find_variable(run.engine, name)) {
        return set_variable_value(*found, std::move(value));
    }

    if (name.has_path_characters()) {
        const auto target = resolve_variable(run.engine, name.string().view(), clip);
        if (target) store_in_object(run, target->object, target->name, value);
        return;
    }
    const bool in_function = !is_frame_list(run) && run.running->kind != ActionListKind::accessor;
    const Actor* const own_clip = in_function ? run.running->clip.get() : nullptr;
    store_in_object(run, own_clip ? own_clip->script_object : clip, name, value);
}

void define_local(ScriptRun& run)
{
    ScriptValue value = run.values.pop();
    const ScriptName name = pop_name(run);
    if (!run.running->with_blocks.empty()) {
        if (ScriptObject* const object = with_object_having(run, name)) {
            return set_member_with_predefined_member(run.engine, *object, name, value);
        }
    }
    if (!is_frame_list(run)) {
        set_variable_in_vinfo(local_variables(*run.running), name, std::move(value));
    } else if (Actor* const clip = run.running->current_clip.get()) {
        set_variable_in_sprite(*clip, name, std::move(value));
    }
}

// Declares a variable without a value; one that is there keeps its value.
void define_local_2(ScriptRun& run)
{
    const ScriptName name = pop_name(run);
    if (!is_frame_list(run)) {
        vhash& locals = local_variables(*run.running);
        if (!vhash_get(locals, name)) vhash_put_first(locals, name);
    } else if (Actor* const clip = run.running->current_clip.get()) {
        if (find_variable_in_sprite(run.engine, clip, name)) return;
        set_variable_in_sprite(*clip, name, {});
    }
}

void delete_2(ScriptRun& run) { run.values.push(delete_variable(run.engine, pop_name(run))); }

// ---- Properties of clips

PropertyType pop_property(ScriptRun& run)
{
    return PropertyType(to_integer<int32_t>(convert_variable_to_double(run.values.pop())));
}

void get_property_action(ScriptRun& run)
{
    const PropertyType property = pop_property(run);
    Actor* const clip = get_target_sprite_of_value(run, run.values.pop());
    run.values.push(clip ? get_property(run.engine, *clip, property) : ScriptValue());
}

void set_property_action(ScriptRun& run)
{
    const ScriptValue value = run.values.pop();
    const PropertyType property = pop_property(run);
    Actor* const clip = get_target_sprite_of_value(run, run.values.pop());
    if (clip) set_property(run.engine, *clip, property, value);
}

constexpr ActionRow kActions[] = {
    {0x1C, get_variable},        {0x1D, set_variable}, {0x22, get_property_action},
    {0x23, set_property_action}, {0x3B, delete_2},     {0x3C, define_local},
    {0x41, define_local_2},
};

}  // namespace

std::span<const ActionRow> variable_actions() { return kActions; }
