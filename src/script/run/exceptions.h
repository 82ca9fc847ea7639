// Try statements of a running action list, and what is thrown in them.
//
// A value that is thrown goes to the innermost try statement whose try block is running: to its
// catch block, or past its finally block further out. One that leaves the list belongs to the list
// that made the call.

#pragma once

struct ActionListInfo;
struct ScriptRun;
struct ScriptValue;

// The action Throw. In a finally block it gives way to an exception that is on its way out; what a
// call lets out of that block replaces the exception.
void throw_value(ActionListInfo& list, ScriptValue value);

// Brings `list.thrown` to the block that takes it. False when no block does.
bool catch_thrown(ScriptRun& run, ActionListInfo& list);

// Sees which blocks the list has entered or left since its last action.
void advance_try_blocks(ActionListInfo& list);
