#include "script/run/interpreter.h"

#include <algorithm>
#include <array>

#include "display/tree/actor.h"
#include "script/actions/action_table.h"
#include "script/run/exceptions.h"
#include "script/run/script_run.h"

namespace {

// A script that takes longer is taken for one without end.
constexpr uint32_t kMostActions = 10'000'000;

constexpr uint8_t kHasData = 0x80;

using ActionHandlers = std::array<ActionHandler, 256>;

ActionHandlers collect_handlers()
{
    ActionHandlers handlers;
    handlers.fill([](ScriptRun&) {});
    for (const auto& table :
         {stack_actions(), arithmetic_actions(), comparison_actions(), string_actions(),
          variable_actions(), object_actions(), flow_actions(), call_actions(), clip_actions()}) {
        for (const ActionRow& row : table) handlers[row.opcode] = row.run;
    }
    return handlers;
}

// Lets the reader see the data of the action at the position, and moves the position behind it.
void read_data(ScriptRun& run, ActionListInfo& list)
{
    const uint8_t* const code = list.code.block->bytes.data();
    run.reader = {code + list.position, code + list.code.end};
    const uint16_t length = vparser_get_word(run.reader);
    run.reader.end = run.reader.position + std::min<size_t>(length, bytes_left(run.reader));
    list.position = uint32_t(run.reader.end - code);
}

void leave_blocks(ActionListInfo& list)
{
    const auto is_outside = [&](const WithBlock& block) {
        return list.position < block.begin || list.position >= block.end;
    };
    while (!list.with_blocks.empty() && is_outside(list.with_blocks.back())) {
        list.with_blocks.pop_back();
    }
    advance_try_blocks(list);
}

// Runs actions until one interrupts the list. False when the list is through.
bool run_straight_on(ScriptRun& run, ActionListInfo& list, const ActionHandlers& handlers)
{
    while (!run.interrupted) {
        if (!list.with_blocks.empty() || !list.try_blocks.empty()) {
            leave_blocks(list);
            if (list.thrown) return true;
        }
        if (list.position >= list.code.end || ++list.action_count > kMostActions) return false;
        const uint8_t opcode = list.code.block->bytes[list.position++];
        if (opcode == 0) return false;
        if (opcode & kHasData) read_data(run, list);
        handlers[opcode](run);
    }
    return true;
}

}  // namespace

ListState run_actions(ScriptRun& run, ActionListInfo& list)
{
    static const ActionHandlers handlers = collect_handlers();
    while (true) {
        if (list.thrown && !catch_thrown(run, list)) return ListState::finished;
        run.interrupted = false;
        if (!run_straight_on(run, list, handlers)) return ListState::finished;
        if (run.failure < 0) return ListState::failed;
        if (run.returning) return ListState::finished;
        if (run.call_queued) return ListState::waiting;
    }
}

void end_if_clip_is_gone(ActionListInfo& list)
{
    const Actor* const clip = list.current_clip.get();
    if (!clip || clip->removed || !clip->script_object) list.position = list.code.end;
}

void jump_by(ActionListInfo& list, int32_t offset)
{
    const int64_t target = int64_t(list.position) + offset;
    const bool is_inside = target >= list.code.begin && target <= list.code.end;
    list.position = is_inside ? uint32_t(target) : list.code.end;
}
