// Setting and deleting variables and members. Text fields that show a variable follow it.

#pragma once

#include <utility>

#include "script/objects/property_table.h"
#include "script/objects/script_object.h"

struct Actor;
struct ScriptEngine;

// To be asked before the value changes.
void refresh_text_fields(const ScriptVariable& variable, const ScriptValue& new_value);

inline void set_variable_value(ScriptVariable& variable, ScriptValue value)
{
    if (variable.text_fields) refresh_text_fields(variable, value);
    // Last, because others may leave the table with the old value.
    variable.value = std::move(value);
}

// From now on the text field shows the variable.
void show_in_text_field(ScriptEngine& engine, ScriptVariable& variable, Actor& field);

// Finds or adds the variable.
void set_variable_in_vinfo(vhash& table, const ScriptName& name, ScriptValue value);

// A stored member of an object or function. Computed members are set with lookup/member_access.h.
void set_member(MemberOwner& owner, const ScriptName& name, ScriptValue value);

// True when the object or function itself had the member. The name by which a clip knows one that
// stands in it stays.
bool delete_member(MemberOwner& owner, const ScriptName& name);

// A variable of a clip; nothing happens for a clip that has no script object.
void set_variable_in_sprite(Actor& clip, const ScriptName& name, ScriptValue value);

// Deletes what a name or path leads to: true when there was something.
bool delete_variable(ScriptEngine& engine, const ScriptName& name);
