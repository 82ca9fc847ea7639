// Sorts the elements of an Array upward, without calling a script. Holes become undefined.
// Keys that would be too long together leave the Array as it is.

#pragma once

#include <span>

#include "script/values/value.h"

struct ScriptEngine;

// What the values are converted to for the comparison. Texts compare byte by byte.
enum class SortKeys { texts, numbers };

// Gives the order of a selection sort, which scripts can tell from others by equal elements: each
// place in turn is exchanged with the first of the least elements behind it, if that is less. No
// number is less or more than NaN. False when nothing was sorted.
bool sort_elements(ScriptEngine& engine, ScriptObject& array, SortKeys keys);

// By the members that `fields` names, the first one foremost. Equal elements keep their order, and
// NaN comes last.
void sort_by_fields(ScriptEngine& engine, ScriptObject& array, std::span<const ScriptValue> fields,
                    SortKeys keys);
