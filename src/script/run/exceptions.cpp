#include "script/run/exceptions.h"

#include <utility>

#include "script/actions/comparison_actions.h"
#include "script/objects/variables.h"
#include "script/run/call_frame.h"
#include "script/run/script_run.h"

namespace {

bool has_catch_block(const TryBlock& block) { return block.finally_begin > block.catch_begin; }

void enter_catch(ScriptRun& run, ActionListInfo& list, TryBlock& block, ScriptValue value)
{
    block.state = TryBlock::State::in_catch;
    list.position = block.catch_begin;
    if (block.catch_register) {
        q5_setRegistersValue(run, *block.catch_register, value);
    } else {
        set_variable_in_vinfo(local_variables(list), block.catch_name, value);
    }
    block.caught = std::move(value);
}

void enter_finally(ActionListInfo& list, TryBlock& block, ScriptValue value)
{
    block.state = TryBlock::State::in_finally;
    list.position = block.finally_begin;
    block.pending = std::move(value);
}

}  // namespace

bool catch_thrown(ScriptRun& run, ActionListInfo& list)
{
    ScriptValue value = std::move(*list.thrown);
    list.thrown.reset();
    while (!list.try_blocks.empty()) {
        TryBlock& block = list.try_blocks.back();
        // The value stack is as it was when the statement began.
        switch (block.state) {
            case TryBlock::State::in_try:
                run.values.cut(block.stack_height);
                if (has_catch_block(block)) {
                    enter_catch(run, list, block, std::move(value));
                } else {
                    enter_finally(list, block, std::move(value));
                }
                return true;
            case TryBlock::State::in_catch:
                // Only what was caught can be thrown on. Anything else is ignored.
                if (q5_isVariablesEqual(value, *block.caught)) {
                    run.values.cut(block.stack_height);
                    enter_finally(list, block, std::move(value));
                }
                return true;
            case TryBlock::State::in_finally:
                if (block.pending) value = std::move(*block.pending);
                list.try_blocks.pop_back();
        }
    }
    list.thrown = std::move(value);
    return false;
}

void advance_try_blocks(ActionListInfo& list)
{
    while (!list.try_blocks.empty()) {
        TryBlock& block = list.try_blocks.back();
        const bool is_inside = list.position >= block.try_begin && list.position < block.end;
        if (is_inside) {
            if (list.position >= block.finally_begin) block.state = TryBlock::State::in_finally;
            return;
        }
        if (list.position == block.end) list.thrown = std::move(block.pending);
        list.try_blocks.pop_back();
        if (list.thrown) return;
    }
}
