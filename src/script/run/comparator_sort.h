// Array.sort with a comparator of the script. Each comparison is a call, so the sort goes on from
// call to call, while the action that began it waits.
//
// It is a selection sort: each pass finds the element that the comparator puts first among the
// rest, and swaps it into its place.

#pragma once

#include "script/objects/script_object.h"
#include "script/values/value.h"

struct ScriptEngine;
struct ScriptRun;

struct ComparatorSort {
    ScriptValue array;
    ScriptValue comparator;
    bool is_downward = false;
    uint32_t outer = 0;    // the place to fill
    uint32_t minimum = 0;  // the element that came first so far
    uint32_t current = 1;  // the one it is compared with
};

// Begins a sort for the running action. Arrays of fewer than two elements stay as they are.
void start_comparator_sort(ScriptEngine& engine, ScriptObject& array, ScriptFunction& comparator,
                           bool is_downward);

// Takes the result of a comparison from the value stack and queues the next one on the level. False
// when the array is in order.
bool continue_comparator_sort(ScriptRun& run, ComparatorSort& sort);
