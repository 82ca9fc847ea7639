// Actions that change which action comes next, and blocks with a meaning of their own.

#include <algorithm>

#include "script/actions/action_table.h"
#include "script/run/interpreter.h"
#include "script/run/script_run.h"
#include "script/values/value_conversion.h"

namespace {

void end(ScriptRun& run) { run.running->position = run.running->code.end; }

void jump(ScriptRun& run) { jump_by(*run.running, int16_t(vparser_get_word(run.reader))); }

void jump_if(ScriptRun& run)
{
    if (convert_variable_to_program_boolean(run.values.pop(), run.running->swf_version)) jump(run);
}

// What lies on top of the value stack is the result.
void return_action(ScriptRun& run) { run.interrupted = run.returning = true; }

void with(ScriptRun& run)
{
    constexpr size_t kMostBlocks = 8;
    ActionListInfo& list = *run.running;
    const uint32_t end = list.position + vparser_get_word(run.reader);
    ScriptValue object = run.values.pop();
    if (!object.is_object() || list.with_blocks.size() >= kMostBlocks) return;
    list.with_blocks.push_back({std::move(object), list.position, end});
    list.free_until = 0;
}

void try_action(ScriptRun& run)
{
    constexpr uint8_t kCatchInRegister = 0x04;
    ActionListInfo& list = *run.running;
    vparser& reader = run.reader;
    const uint8_t flags = vparser_get_byte(reader);

    TryBlock block;
    block.try_begin = list.position;
    block.catch_begin = block.try_begin + vparser_get_word(reader);
    block.finally_begin = block.catch_begin + vparser_get_word(reader);
    block.end = block.finally_begin + vparser_get_word(reader);
    if (flags & kCatchInRegister) {
        block.catch_register = vparser_get_byte(reader);
    } else {
        block.catch_name = vparser_get_string_no_malloc(reader);
    }
    block.stack_height = run.values.height();
    list.try_blocks.push_back(std::move(block));
    list.free_until = 0;
}

void throw_action(ScriptRun& run)
{
    run.running->thrown = run.values.pop();
    run.interrupted = true;
}

constexpr ActionRow kActions[] = {
    {0x00, end},  {0x2A, throw_action}, {0x3E, return_action}, {0x8F, try_action},
    {0x94, with}, {0x99, jump},         {0x9D, jump_if},
};

}  // namespace

std::span<const ActionRow> flow_actions() { return kActions; }
