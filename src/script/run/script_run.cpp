#include "script/run/script_run.h"

#include "script/run/comparator_sort.h"

CallLevel::CallLevel() = default;
CallLevel::~CallLevel() = default;

ScriptRun::ScriptRun(ScriptEngine& owner) : engine(owner) {}
ScriptRun::~ScriptRun() = default;

bool is_out_of_time(ScriptRun& run)
{
    if (run.time.is_look_due(1) && run.time.is_up()) run.failure = kOutOfTime;
    return run.failure < 0;
}
