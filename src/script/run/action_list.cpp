#include "script/run/action_list.h"

#include <utility>

void q5_finalizeActionListInfo(ActionListInfo& list)
{
    vhash locals = std::move(list.locals);
    Vector<ScriptValue> registers = std::move(list.registers);
    vhash_delete_all(locals);
    registers.clear();
    list = ActionListInfo();
    list.locals = std::move(locals);
    list.registers = std::move(registers);
}
