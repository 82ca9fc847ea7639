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
    for (const auto& table : {stack_actions(), arithmetic_actions(), comparison_actions(),
                              string_actions(), variable_actions(), object_actions(),
                              flow_actions(), call_actions(), clip_actions(), url_actions()}) {
        for (const ActionRow& row : table) handlers[row.opcode] = row.run;
    }
    return handlers;
}

// Lets the reader see the data behind the opcode at the position, and moves the position behind it.
void read_data(ScriptRun& run, ActionListInfo& list, const uint8_t* code)
{
    vparser reader = {code + list.position + 1, code + list.code.end};
    const uint16_t length = vparser_get_word(reader);
    reader.end = reader.position + std::min<size_t>(length, bytes_left(reader));
    list.position = uint32_t(reader.end - code);
    run.reader = reader;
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
    list.free_until = list.with_blocks.empty() && list.try_blocks.empty() ? list.code.end : 0;
}

// Asked now and then. False when the list, or the run as a whole, has taken too long.
bool may_go_on(ScriptRun& run, ActionListInfo& list)
{
    list.action_count += run.time.interval();
    if (run.time.is_up()) run.failure = kOutOfTime;
    return run.failure == 0 && list.action_count < kMostActions;
}

// Runs actions until one interrupts the list. False when the list is through.
bool run_straight_on(ScriptRun& run, ActionListInfo& list, const ActionHandlers& handlers)
{
    const uint8_t* const code = list.code.block->bytes.data();
    while (!run.interrupted) {
        if (list.position >= list.free_until) {
            leave_blocks(list);
            if (list.thrown) return true;
            if (list.position >= list.code.end) return false;
        }
        if (run.time.is_look_due() && !may_go_on(run, list)) return false;
        const uint8_t opcode = code[list.position];
        if (opcode & kHasData) {
            read_data(run, list, code);
        } else {
            ++list.position;
        }
        handlers[opcode](run);
    }
    return true;
}

}  // namespace

ListState run_actions(ScriptRun& run, ActionListInfo& list)
{
    static const ActionHandlers handlers = collect_handlers();
    if (!list.code.block) return ListState::finished;
    while (true) {
        if (list.thrown && !catch_thrown(run, list)) return ListState::finished;
        run.interrupted = false;
        const bool is_through = !run_straight_on(run, list, handlers);
        if (run.failure < 0) return ListState::failed;
        if (is_through || run.returning) return ListState::finished;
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
