#include "script/objects/variables.h"

#include <utility>

#include "display/text_fields/field_life.h"
#include "display/tree/actor.h"
#include "script/clips/clip_objects.h"
#include "script/engine_record.h"
#include "script/lookup/variable_lookup.h"
#include "script/values/value_conversion.h"

namespace {

// From the locals of the running code, else from the clip.
bool delete_plain(ScriptEngine& engine, ScriptObject* scope, const ScriptName& name)
{
    vhash& locals = local_variables(*engine.run.running);
    ScriptVariable* const local = vhash_get(locals, name);
    if (local) vhash_delete(locals, *local);
    return local || (scope && delete_member(*scope, name));
}

ScriptString text_shown_for(ScriptEngine& engine, const ScriptValue& value)
{
    return value.is_undefined() ? ScriptString() : convert_variable_to_string(engine, value);
}

}  // namespace

ShowingFields::~ShowingFields()
{
    for (const ActorRef& reference : *this) {
        if (Actor* const field = reference.get()) mark_for_layout(*field);
    }
}

void refresh_text_fields(const ScriptVariable& variable, const ScriptValue& new_value)
{
    ScriptEngine& engine = variable.text_fields->engine;
    const bool is_same_text =
        text_shown_for(engine, variable.value).view() == text_shown_for(engine, new_value).view();
    for (const ActorRef& reference : *variable.text_fields) {
        Actor* const field = reference.get();
        if (field && !is_same_text) show_new_value(*field);
        // The field has to learn that its text can now change without a word.
        if (field && new_value.is_object()) mark_for_layout(*field);
    }
}

void show_in_text_field(ScriptEngine& engine, ScriptVariable& variable, Actor& field)
{
    if (!variable.text_fields) variable.text_fields = make_owned<ShowingFields>(engine);
    Vector<ActorRef>& fields = *variable.text_fields;
    if (std::ranges::find(fields, ActorRef(&field)) != fields.end()) return;
    std::erase_if(fields, [](const ActorRef& other) { return !other.get(); });
    fields.push_back(&field);
}

void set_variable_in_vinfo(vhash& table, const ScriptName& name, ScriptValue value)
{
    if (ScriptVariable* const variable = vhash_get(table, name)) {
        set_variable_value(*variable, std::move(value));
    } else {
        vhash_put_first(table, name, std::move(value));
    }
}

void set_member(MemberOwner& owner, const ScriptName& name, ScriptValue value)
{
    set_variable_in_vinfo(owner.members, name, std::move(value));
}

bool delete_member(MemberOwner& owner, const ScriptName& name)
{
    ScriptVariable* const variable = vhash_get(owner.members, name);
    if (!variable) return false;
    const Actor* const actor = actor_of(variable->value);
    if (!actor || name_in_parent(*actor) != variable) vhash_delete(owner.members, *variable);
    return true;
}

void set_variable_in_sprite(Actor& clip, const ScriptName& name, ScriptValue value)
{
    if (clip.script_object) set_member(*clip.script_object, name, std::move(value));
}

bool delete_variable(ScriptEngine& engine, const ScriptName& name)
{
    Actor* const clip = current_clip(engine);
    ScriptObject* const scope = clip ? clip->script_object : nullptr;
    if (!name.has_path_characters()) return delete_plain(engine, scope, name);

    const auto target = resolve_path(engine, name.string().view());
    if (!target) return false;
    ScriptObject* const object = target->object.object();
    return (object && delete_member(*object, target->name)) ||
           delete_plain(engine, scope, target->name);
}
