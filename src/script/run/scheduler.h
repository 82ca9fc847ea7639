// All script work is queued here and run by q5_scriptProcess.
//
// Work waits on levels. Frame actions, events and reports wait on the lowest one; what has to
// happen before the running action list goes on, waits above it. A run always takes the highest
// level first, so a call, and all that it calls, is through before the action after it begins.
//
// Lack of memory while something is queued is std::bad_alloc; during a run it ends the run.

#pragma once

#include <cstdint>
#include <span>

#include "display/tree/actor_ref.h"
#include "script/code/code_block.h"
#include "script/run/action_list.h"

struct ScriptEngine;
struct ScriptFunction;

// Work queued for the same moment runs in the order in which it was queued.
enum class RunWhen : int32_t {
    in_turn = 1,  // after all that waits on the lowest level
    as_call = 2,  // at once, for the running action, which goes on when the call is through
    first = 3,    // at once, before what is queued as `next`
    next = 4,  // at once, for nobody: an event that must be over before the running action goes on
};

// Actions of a frame, a clip event or a button. Those of a clip that is removed before their turn
// do not run, unless `run_when_removed`.
//
// This function and q5_insertFuncByteCode give the queued list, for callers that set more of it. It
// stays where it is until it has run.
ActionListInfo& q5_scriptInsertByteCode(ScriptEngine& engine, Shared<CodeBlock> code, Actor& clip,
                                        RunWhen when, bool update_allowed = false);

// Before all that clips do, since they may be of the classes that these actions define.
void q5_scriptInsertInitActionByteCode(ScriptEngine& engine, Shared<CodeBlock> code, Actor& clip);

// Raises an event of the clip when its turn has come; who listens is looked up only then.
void q5_scriptNotifyActorEvent(ScriptEngine& engine, Actor& clip, RunWhen when, ClipEventId event,
                               ListenerMode listeners = ListenerMode::both);

// Whether anything is queued as `first`.
bool has_work_to_do_first(ScriptEngine& engine);

// Queues the call of a script function. Without a `this_value` (undefined) the function runs on the
// clip; without a clip it runs on _level0. `home` is the prototype that the function was found in,
// if it was not the first one of `this_value`; `super` begins above it.
ActionListInfo& q5_insertFuncByteCode(ScriptEngine& engine, RunWhen when, ActionListKind kind,
                                      ScriptFunction* function, const ScriptValue& this_value,
                                      const ActorRef& clip,
                                      std::span<const ScriptValue> arguments = {},
                                      bool update_allowed = false, ScriptObject* home = nullptr);

// The clip's MovieClipLoader reports onLoadInit when all other work is done.
void q5_scriptInsertOnLoadInit(ScriptEngine& engine, Actor& clip);

// Takes back the calls that the timer has queued, but for one that has begun.
void drop_calls_of_timer(ScriptEngine& engine, uint32_t timer);

// Runs everything that is queued. Without `clear_stack` the values that calls have left stay on the
// value stack for the caller. The result is kSuccess, or the negative code of what ended the run.
//
// May be called while a script runs (the host calls back): it then runs what is queued above that
// script, which waits meanwhile.
int32_t q5_scriptProcess(ScriptEngine& engine, bool clear_stack = true);

// The same for what is queued as `next` and `first` alone.
int32_t run_at_once(ScriptEngine& engine);
