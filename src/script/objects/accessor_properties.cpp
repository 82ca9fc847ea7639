/*
 * Keeps the getters and setters that scripts attach to an owner of members. call_add_property
 * checks the arguments of a script, add_script_object_addProperty stores the pair, and
 * is_script_object_addProperty finds it again by name.
 */
#include "script/objects/accessor_properties.h"

#include "script/engine_record.h"

void add_script_object_addProperty(ScriptEngine& engine, MemberOwner& owner, const ScriptName& name,
                                   const ScriptValue& getter, const ScriptValue& setter)
{
    const auto function_or_none = [](const ScriptValue& value) {
        return value.is_function() ? value : ScriptValue();
    };
    // Removing the old entry first keeps one accessor per name at most.
    std::erase_if(owner.accessors, [&](const AccessorProperty& old) { return old.name == name; });
    owner.accessors.insert(owner.accessors.begin(),
                           {name, function_or_none(getter), function_or_none(setter)});
    // A stored value of the same name is deleted, so it cannot compete with the accessor.
    if (ScriptVariable* const stored = vhash_get(owner.members, name)) {
        vhash_delete(owner.members, *stored);
    }
    // The mark belongs to the name and not to this owner, so it says only that some owner may have
    // such an accessor.
    name.change_meaning([](NameMeaning& meaning) { meaning.is_accessor = true; });
    // Once set it stays set, whatever names follow.
    engine.has_numbered_accessors |= name.is_index();
}

bool call_add_property(ScriptEngine& engine, MemberOwner& owner,
                       std::span<const ScriptValue> arguments)
{
    if (arguments.size() < 3) return false;
    const ScriptValue& name = arguments[0];
    const ScriptValue& setter = arguments[2];
    if (!name.is_string() || name.string().empty() || !arguments[1].is_function()) return false;
    // Null means no setter and is stored as undefined; anything else that is no function rejects
    // the whole call.
    if (!setter.is_function() && !setter.is_null()) return false;
    add_script_object_addProperty(engine, owner, name.string(), arguments[1], setter);
    return true;
}

const AccessorProperty* is_script_object_addProperty(const MemberOwner& owner,
                                                     const ScriptName& name)
{
    for (const AccessorProperty& accessor : owner.accessors) {
        if (accessor.name == name) return &accessor;
    }
    return nullptr;
}
