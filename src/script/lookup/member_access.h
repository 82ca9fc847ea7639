// Members of values: stored, inherited along `__proto__`, computed by a built-in class, or made of
// a getter and a setter.

#pragma once

#include <optional>

#include "script/class_table.h"
#include "script/objects/script_object.h"
#include "script/values/value.h"

struct Actor;
struct ScriptEngine;

// ---- Reading

// The stored member of an object or function itself, or undefined.
ScriptValue get_member(const MemberOwner& owner, const ScriptName& name);

// The stored or computed member, its own or inherited.
ScriptValue get_member_inherit(ScriptEngine& engine, ScriptObject& object, const ScriptName& name);

// The stored or computed member of the object itself.
ScriptValue get_member_with_predefined_member(ScriptEngine& engine, ScriptObject& object,
                                              const ScriptName& name);

// What the class of the object computes; nothing when the member is not one of these.
std::optional<ScriptValue> get_predefined_member(ScriptEngine& engine, ScriptObject& object,
                                                 const ScriptName& name);

// The stored variable, its own or inherited; null for none. A removed clip in it has been replaced
// by its successor.
ScriptVariable* find_variable_in_object(ScriptEngine& engine, ScriptObject* object,
                                        const ScriptName& name);

// The same for a clip, also by the case rule of the running code.
ScriptVariable* find_variable_in_sprite(ScriptEngine& engine, Actor* clip, const ScriptName& name);

// What scripts read with a dot or brackets from any value: leaves the member's value on the value
// stack, at once or when a getter or `__resolve` is through.
void vis_script_process_member(ScriptEngine& engine, const ScriptValue& object,
                               const ScriptName& name);

// ---- Writing. Plain members of the engine's own making are set with set_member.

// Sets a computed member, or else a stored one.
void set_member_with_predefined_member(ScriptEngine& engine, ScriptObject& object,
                                       const ScriptName& name, const ScriptValue& value);

// ---- Getters and setters of scripts (addProperty)

// Whether a getter computes the member, the object's own or an inherited one.
bool has_getter(const ScriptEngine& engine, const ScriptValue& object, const ScriptName& name);

// Queues the call of the member's getter, whose value goes to the running action. False when there
// is no getter.
bool get_check_script_object_addProperty(ScriptEngine& engine, const ScriptValue& object,
                                         const ScriptName& name);
// The same, but the value is a function, and is called on the object in its turn.
bool call_function_of_getter(ScriptEngine& engine, const ScriptValue& object,
                             const ScriptName& name, std::span<const ScriptValue> arguments);
bool set_check_script_object_addProperty(ScriptEngine& engine, const ScriptValue& object,
                                         const ScriptName& name, const ScriptValue& value);
