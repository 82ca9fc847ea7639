#include "script/run/script_run.h"

#include "script/run/comparator_sort.h"

CallLevel::CallLevel() = default;
CallLevel::~CallLevel() = default;

ScriptRun::ScriptRun(ScriptEngine& owner) : engine(owner) {}
ScriptRun::~ScriptRun() = default;
