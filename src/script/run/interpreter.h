// Runs the instructions of action lists.
//
// Byte code is decoded when it first runs (code/decoder.h), into instructions that name their
// operands (code/instruction.h). For the usual operands an instruction has a short way
// (short_ways.h). For all others it takes the long one, to the function of its action in actions/,
// where each rule of the language stands once.
//
// A call fills the record of the next level and goes on there, and its return comes back the same
// way, without recursion and without the scheduler (list_flow.h). That takes over when an action
// has queued anything else, since all state is in the records.

#pragma once

#include <cstdint>

struct ActionListInfo;
struct ScriptRun;

enum class ListState {
    waiting,   // for calls that it made
    finished,  // with `ScriptRun::returned`, or by an exception, which is then in `thrown`
    failed,    // and with it the whole run
};

// Goes on with the running list. The state is that of the list that is running afterwards, which
// may be one that it has called, or its caller.
ListState run_actions(ScriptRun& run);

// Call it after whatever may remove clips, such as a goto: actions of a clip that is gone end
// there.
void end_if_clip_is_gone(ActionListInfo& list);
