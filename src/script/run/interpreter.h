// Runs the actions of one list, one after the other.
//
// An action is an opcode, and from 0x80 on also a length and as many bytes of data. Each opcode has
// a function, which takes its operands from the value stack. Opcodes without one are passed over.

#pragma once

#include <cstdint>

struct ActionListInfo;
struct ScriptRun;

enum class ListState {
    waiting,   // for calls that it made
    finished,  // also by Return, or by an exception, which is then in `thrown`
    failed,    // and with it the whole run
};

// Goes on with the list at its position, until it waits or ends.
ListState run_actions(ScriptRun& run, ActionListInfo& list);

// Call it after whatever may remove clips, such as a goto: actions of a clip that is gone end
// there.
void end_if_clip_is_gone(ActionListInfo& list);

// Moves the running list within its code; a jump out of it ends the list.
void jump_by(ActionListInfo& list, int32_t offset);
