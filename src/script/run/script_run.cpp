#include "script/run/script_run.h"

#include "display/tree/actor.h"
#include "script/objects/ring_search.h"
#include "script/run/comparator_sort.h"
#include "script/run/work.h"

CallLevel::CallLevel() = default;
CallLevel::~CallLevel() = default;

ScriptRun::ScriptRun(ScriptEngine& owner) : engine(owner) {}
ScriptRun::~ScriptRun() = default;

WorkForMovie::WorkForMovie(ScriptRun& run, Work& work)
    : WorkForMovie(run, *clip_at_work(run, work).movie, *work.asker, &work)
{
}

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

bool may_go_on(ScriptRun& run)
{
    if (run.time.is_look_due(1)) {
        if (run.time.is_up()) {
            run.failure = kOutOfTime;
        } else if (!run.is_nested) {
            free_rings_if_due(run.engine);
        }
    }
    return run.failure >= 0;
}
