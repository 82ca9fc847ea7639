#include "script/actions/action_support.h"

#include <algorithm>

#include "base/numbers.h"
#include "display/tree/actor.h"
#include "script/lookup/target_paths.h"
#include "script/values/value_conversion.h"

PoppedArguments::PoppedArguments(ScriptRun& run)
{
    const auto asked = uint16_t(convert_variable_to_integer<int64_t>(run.values.pop()));
    const size_t count = std::min<size_t>(asked, run.values.available());
    if (count > few_.size()) many_.resize(count);
    all_ = {count > few_.size() ? many_.data() : few_.data(), count};
    for (ScriptValue& argument : all_) argument = run.values.pop();
}

ScriptValue current_clip_object(const ScriptRun& run)
{
    const Actor* const clip = run.running->current_clip.get();
    return clip ? clip->script_object : nullptr;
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
