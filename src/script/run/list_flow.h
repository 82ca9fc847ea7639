// Where the interpreter goes on when that is not simply the next instruction: after a jump, the
// long way, a call or the end of a list.
//
// All give the instruction to go on with, which belongs to the list that is running then. Null
// hands over to the scheduler: that list has ended, or it waits, or the run has failed.

#pragma once

#include "script/code/instruction.h"
#include "script/run/script_run.h"

// A list that has not begun, or whose calls are through.
Instruction* resume(ScriptRun& run);

// Counts the actions of the straight run that ends here. False when a closer look is due: at the
// limits of scripts, or at open blocks.
inline bool may_simply_jump(ScriptRun& run, ActionListInfo& list, const Instruction& jump)
{
    list.action_count += jump.actions;
    return !run.time.is_look_due(jump.actions) && list.action_count < list.look_at;
}

// A jump whose actions are counted, with that closer look.
Instruction* jump_with_care(ScriptRun& run, Instruction& jump);

Instruction* take_long_way(ScriptRun& run, Instruction& now);

// The short ways of calls, which end in the long one where they do not apply.
Instruction* call_function(ScriptRun& run, Instruction& now);
Instruction* call_value(ScriptRun& run, Instruction& now);
Instruction* call_method(ScriptRun& run, Instruction& now);
Instruction* call_constructor(ScriptRun& run, Instruction& now);

// The running list has come to a Return, or to the end of its code.
Instruction* return_from(ScriptRun& run, ScriptValue result);
Instruction* finish(ScriptRun& run);
