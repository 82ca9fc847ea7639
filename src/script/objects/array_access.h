// Elements of Array objects: members under the names "0", "1" and so on, and a length.
//
// An index below the length need not have a member. Such a hole reads as undefined.

#pragma once

#include <cstdint>
#include <string_view>

#include "script/objects/script_object.h"

struct ScriptEngine;

// Scripts set any length at no cost, so nobody walks more indices than these.
inline constexpr uint32_t kLongestArrayWalk = 10'000'000;

ScriptValue make_array(ScriptEngine& engine);

// A length below 0 counts as 0.
uint32_t array_length(const ScriptObject& array);

// Null for a hole.
const ScriptValue* find_element(const ScriptObject& array, uint32_t index);
ScriptValue get_element(const ScriptObject& array, uint32_t index);

// Those from `begin` up to `end`, or all. None when they are too many to walk.
Vector<ScriptValue> get_elements(const ScriptObject& array, uint32_t begin, uint32_t end);
Vector<ScriptValue> get_elements(const ScriptObject& array);

// The length stays as it is.
void set_element(ScriptObject& array, uint32_t index, ScriptValue value);
void delete_element(ScriptObject& array, uint32_t index);

// What lies behind a new end is deleted, so that no loop meets it and no longer length brings it
// back.
void set_array_length(ScriptObject& array, int32_t length);

void append_element(ScriptObject& array, ScriptValue value);

// After a script has stored a member under the key: an index behind the end moves the end.
void note_stored_element(ScriptObject& array, const ScriptValue& key);

// Replaces the elements by the pieces between the separators, up to the index 1023. An empty last
// piece is left out.
void vis_split_string_to_array(ScriptObject& array, std::string_view text, char separator);
