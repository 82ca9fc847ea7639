#include "script/actions/action_table.h"

const ActionHandlers kActionHandlers = [] {
    ActionHandlers handlers;
    handlers.fill([](ScriptRun&) {});
    for (const auto& table :
         {arithmetic_actions(), comparison_actions(), string_actions(), variable_actions(),
          object_actions(), flow_actions(), call_actions(), clip_actions(), url_actions()}) {
        for (const ActionRow& row : table) handlers[uint8_t(row.opcode)] = row.run;
    }
    return handlers;
}();
