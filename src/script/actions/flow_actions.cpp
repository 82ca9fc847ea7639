// Blocks with a meaning of their own, and registers. Jumps and all other moving of values are the
// business of the decoder.

#include "script/actions/action_table.h"
#include "script/code/decoder.h"
#include "script/run/call_frame.h"
#include "script/run/exceptions.h"
#include "script/run/script_run.h"

namespace {

void store_register(ScriptRun& run)
{
    const uint8_t number = vparser_get_byte(run.reader);
    if (run.values.available() > 0) q5_setRegistersValue(run, number, run.values.top());
}

void with(ScriptRun& run)
{
    constexpr size_t kMostBlocks = 8;
    ActionListInfo& list = *run.running;
    const uint32_t end = list.position + vparser_get_word(run.reader);
    ScriptValue object = run.values.pop();
    if (!object.is_object() || list.with_blocks.size() >= kMostBlocks) return;
    list.with_blocks.push_back({std::move(object), list.position, end});
    note_open_blocks(list);
}

void try_action(ScriptRun& run)
{
    constexpr uint8_t kHasCatchBlock = 0x01, kCatchInRegister = 0x04;
    ActionListInfo& list = *run.running;
    vparser& reader = run.reader;
    const uint8_t flags = vparser_get_byte(reader);

    TryBlock block;
    block.try_begin = list.position;
    block.catch_begin = block.try_begin + vparser_get_word(reader);
    block.finally_begin = block.catch_begin + vparser_get_word(reader);
    block.end = block.finally_begin + vparser_get_word(reader);
    block.has_catch_block = flags & kHasCatchBlock || block.finally_begin > block.catch_begin;
    if (flags & kCatchInRegister) {
        block.catch_register = vparser_get_byte(reader);
    } else {
        block.catch_name = read_text(*list.body->block, reader);
    }
    block.stack_height = run.values.height();
    list.try_blocks.push_back(std::move(block));
    note_open_blocks(list);
}

void throw_action(ScriptRun& run) { throw_value(*run.running, run.values.pop()); }

constexpr ActionRow kActions[] = {
    {Opcode::Throw, throw_action},
    {Opcode::StoreRegister, store_register},
    {Opcode::Try, try_action},
    {Opcode::With, with},
};

}  // namespace

std::span<const ActionRow> flow_actions() { return kActions; }
