// All actions: each file of this folder has a table with the opcodes that it serves.

#pragma once

#include <cstdint>
#include <span>

struct ScriptRun;

// Takes its operands from the value stack and its data from the reader of the run.
using ActionHandler = void (*)(ScriptRun& run);

struct ActionRow {
    uint8_t opcode;
    ActionHandler run;
};

std::span<const ActionRow> stack_actions();
std::span<const ActionRow> arithmetic_actions();
std::span<const ActionRow> comparison_actions();
std::span<const ActionRow> string_actions();
std::span<const ActionRow> variable_actions();
std::span<const ActionRow> object_actions();
std::span<const ActionRow> flow_actions();
std::span<const ActionRow> call_actions();
std::span<const ActionRow> clip_actions();
std::span<const ActionRow> url_actions();
