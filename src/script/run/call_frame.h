// What the code of an action list finds when it starts: its registers, the fixed names such as
// `this` and `_root`, and the parameters.
//
// `super` is an object of its own. Its prototype is the one above the running method, and its
// `real_this` the object that the method runs on.

#pragma once

#include <span>

#include "script/run/action_list.h"
#include "script/values/value.h"

struct Actor;
struct ScriptRun;

// The object of the movie that the clip belongs to; undefined without one.
ScriptValue q5_getScriptRootObject(const Actor* clip);

// The object of the clip's parent. The unnamed root counts as none.
ScriptValue parent_object_of(const Actor* clip);

// The fixed names of frame actions.
void define_frame_names(ScriptRun& run, ActionListInfo& list);

// The frame of a call. `clip` says what `_root` is.
void q5_insertFuncByteCodeInit_pqe(ScriptRun& run, ActionListInfo& list, const Actor* clip,
                                   std::span<const ScriptValue> arguments);

// ---- Registers of the running list; frame actions share four of the engine

// Undefined for a number that the list does not have.
ScriptValue q5_getRegistersValue(ScriptRun& run, uint8_t number);

// False, and nothing stored, for a number that the list does not have.
bool q5_setRegistersValue(ScriptRun& run, uint8_t number, ScriptValue value);
