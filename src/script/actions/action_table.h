// All actions: each file of this folder has a table with the opcodes that it serves.

#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "script/code/opcodes.h"

class ScriptName;
struct ScriptRun;

// Takes its operands from the value stack and its data from the reader of the run.
using ActionHandler = void (*)(ScriptRun& run);

struct ActionRow {
    Opcode opcode;
    ActionHandler run;
};

std::span<const ActionRow> arithmetic_actions();
std::span<const ActionRow> comparison_actions();
std::span<const ActionRow> string_actions();
std::span<const ActionRow> variable_actions();
std::span<const ActionRow> object_actions();
std::span<const ActionRow> flow_actions();
std::span<const ActionRow> call_actions();
std::span<const ActionRow> clip_actions();
std::span<const ActionRow> url_actions();

// All of them, by opcode. One that no table has does nothing.
using ActionHandlers = std::array<ActionHandler, 256>;
extern const ActionHandlers kActionHandlers;

// Whether CallFunction knows the name by itself, whatever variables there are.
bool is_built_in_call(const ScriptName& name);
