#include "script/run/script_run.h"

#include "script/run/comparator_sort.h"

CallLevel::CallLevel() = default;
CallLevel::~CallLevel() = default;

ScriptRun::ScriptRun(ScriptEngine& owner) : engine(owner) {}
ScriptRun::~ScriptRun() = default;

ActionListInfo* list_below(ScriptRun& run, int32_t level, int32_t lowest)
{
    for (int32_t below = level - 1; below >= lowest; --below) {
        CallLevel& waiting = *run.call_stack.levels[size_t(below)];
        if (waiting.cursor < waiting.count && waiting.records[waiting.cursor]->has_started) {
            return waiting.records[waiting.cursor].get();
        }
    }
    return nullptr;
}

bool is_out_of_time(ScriptRun& run)
{
    if (run.time.is_look_due(1) && run.time.is_up()) run.failure = kOutOfTime;
    return run.failure < 0;
}
