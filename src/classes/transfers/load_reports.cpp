#include "classes/transfers/load_reports.h"

#include "script/run/scheduler.h"

void queue_report(ScriptEngine& engine, ScriptObject& object, const ScriptValue& handler,
                  std::span<const ScriptValue> arguments)
{
    if (!handler.is_function()) return;
    q5_insertFuncByteCode(engine, RunWhen::in_turn, ActionListKind::callback, handler.function(),
                          &object, nullptr, arguments);
}
