// Members that are a getter and a setter (addProperty).

#pragma once

#include <span>

#include "script/objects/script_object.h"

struct ScriptEngine;

// Takes the place of whatever has the name. What is no function is no getter or setter.
void add_script_object_addProperty(ScriptEngine& engine, MemberOwner& owner, const ScriptName& name,
                                   const ScriptValue& getter, const ScriptValue& setter);

// The method addProperty, which every object and function has: its result.
bool call_add_property(ScriptEngine& engine, MemberOwner& owner,
                       std::span<const ScriptValue> arguments);

// The one of that exact name on the object or function itself, or null.
const AccessorProperty* is_script_object_addProperty(const MemberOwner& owner,
                                                     const ScriptName& name);
