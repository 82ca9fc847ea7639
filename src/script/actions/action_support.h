// What actions of several kinds need.

#pragma once

#include "base/memory.h"
#include "script/values/value.h"

struct Actor;
struct ScriptRun;

// Takes the name of a variable or member.
ScriptName pop_name(ScriptRun& run);

// Takes a count, and then as many arguments, the first one uppermost.
Vector<ScriptValue> pop_arguments(ScriptRun& run);

// Leaves the two texts as one. Long ones count as several actions, so that a script without end still
// ends soon when it makes a text longer and longer.
void push_joined_text(ScriptRun& run, const ScriptString& begin, const ScriptString& end);

// The object of the current clip; undefined without one.
ScriptValue current_clip_object(const ScriptRun& run);

// The objects whose members are in scope: those of open with-blocks, the innermost first, then
// those that were open where the running function was defined.
Vector<ScriptValue> with_objects(const ScriptRun& run);

// The clip that the target of an action designates, or null. Undefined and "" are the current clip,
// unless SetTarget has named one that does not exist.
Actor* get_target_sprite_of_value(ScriptRun& run, const ScriptValue& value);
