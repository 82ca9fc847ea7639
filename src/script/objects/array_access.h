// Elements of Array objects: members under the names "0", "1" and so on, and a length.

#pragma once

#include <cstdint>

#include "script/class_table.h"
#include "script/objects/script_object.h"

struct ScriptEngine;

ScriptValue make_array(ScriptEngine& engine);

// A length below 0 counts as 0.
uint32_t array_length(const ScriptObject& array);

ScriptValue get_element(const ScriptObject& array, uint32_t index);

// The length stays as it is.
void set_element(ScriptObject& array, uint32_t index, ScriptValue value);

void append_element(ScriptObject& array, ScriptValue value);

// After a script has stored a member: an element behind the end moves the end.
void note_stored_element(ScriptObject& array, const ScriptName& name);

extern const ClassRow array_row;
