// What text fields ask of scripts: the variables that they show.

#include "display/tree/actor_pool.h"
#include "display/upward_calls.h"
#include "script/clips/clip_objects.h"
#include "script/engine_record.h"
#include "script/lookup/host_variables.h"
#include "script/objects/variables.h"
#include "script/values/value_conversion.h"

BoundText bound_text(ActorPool& pool, Actor& field, std::string_view variable_name)
{
    ScriptEngine* const engine = script_engine_of(pool);
    if (!engine) return {};
    const WorkForMovie paths(engine->run, *field.movie);
    const FoundVariable found = find_stored_variable(*engine, field, variable_name);
    if (!found.variable) return {};

    show_in_text_field(*engine, *found.variable, field);
    const ScriptValue value = found.variable->value;
    if (value.is_undefined()) return {std::nullopt, found.is_of_clip};
    // The text of an object changes without an assignment.
    return {String(convert_variable_to_string(*engine, value).view()),
            found.is_of_clip && !value.is_object()};
}

void set_bound_text(ActorPool& pool, Actor& field, std::string_view variable_name,
                    std::optional<std::string_view> text)
{
    ScriptEngine* const engine = script_engine_of(pool);
    if (!engine) return;
    const WorkForMovie paths(engine->run, *field.movie);
    q5_scriptSetSpriteVariableValue(*engine, field, variable_name,
                                    text ? ScriptValue(*text) : ScriptValue());
}

void unbind_text(ActorPool& pool, Actor& field, std::string_view variable_name)
{
    ScriptEngine* const engine = script_engine_of(pool);
    if (!engine) return;
    const WorkForMovie paths(engine->run, *field.movie);
    const FoundVariable found = find_stored_variable(*engine, field, variable_name);
    if (found.variable && found.variable->text_fields) {
        std::erase(*found.variable->text_fields, ActorRef(&field));
    }
}
