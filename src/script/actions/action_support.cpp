#include "script/actions/action_support.h"

#include <algorithm>
#include <ranges>

#include "base/numbers.h"
#include "display/tree/actor.h"
#include "script/lookup/target_paths.h"
#include "script/objects/script_function.h"
#include "script/run/script_run.h"
#include "script/values/value_conversion.h"

ScriptName pop_name(ScriptRun& run)
{
    const ScriptValue name = run.values.pop();
    return name.is_string() ? ScriptName(name.string())
                            : convert_variable_to_name(run.engine, name);
}

Vector<ScriptValue> pop_arguments(ScriptRun& run)
{
    const auto count = uint16_t(to_integer<int64_t>(convert_variable_to_double(run.values.pop())));
    Vector<ScriptValue> arguments(std::min<size_t>(count, run.values.available()));
    for (ScriptValue& argument : arguments) argument = run.values.pop();
    return arguments;
}

void push_joined_text(ScriptRun& run, const ScriptString& begin, const ScriptString& end)
{
    constexpr size_t kBytesForAnAction = 1024;
    ScriptString text(begin.view(), end.view());
    run.running->action_count += uint32_t(text.size() / kBytesForAnAction);
    run.values.push(std::move(text));
}

ScriptValue current_clip_object(const ScriptRun& run)
{
    const Actor* const clip = run.running->current_clip.get();
    return clip ? clip->script_object : nullptr;
}

Vector<ScriptValue> with_objects(const ScriptRun& run)
{
    Vector<ScriptValue> objects;
    for (const WithBlock& block : std::views::reverse(run.running->with_blocks)) {
        objects.push_back(block.object);
    }
    if (const ScriptFunction* const function = run.running->function.function()) {
        const auto captured = std::views::reverse(function->with_objects);
        objects.insert(objects.end(), captured.begin(), captured.end());
    }
    return objects;
}

Actor* get_target_sprite_of_value(ScriptRun& run, const ScriptValue& value)
{
    const ActionListInfo& list = *run.running;
    if (value.is_undefined()) return list.target.is_missing ? nullptr : list.current_clip.get();
    if (const ScriptObject* const object = value.object()) {
        const bool is_clip =
            object->type == ObjectType::movie_clip || object->type == ObjectType::button;
        return is_clip ? actor_of(*object) : nullptr;
    }
    if (value.is_string() && value.string().empty() && !list.target.is_missing) {
        const ScriptObject* const own = list.this_value.object();
        const bool on_own = list.swf_version <= 5 && own && !list.target.is_set;
        return on_own ? actor_of(*own) : list.current_clip.get();
    }
    if (!value.is_string() && !value.is_number()) return nullptr;
    return get_sprite_by_name(run.engine, convert_variable_to_string(run.engine, value).view());
}
