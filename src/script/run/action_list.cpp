#include "script/run/action_list.h"

#include <algorithm>
#include <new>

namespace {

// Copying it takes half the time of the string instruction with which compilers clear a record.
// They would see through a constant.
ActionListState blank_state;

}  // namespace

void clear_temporaries(ActionListInfo& list)
{
    if (!list.slots.empty()) std::fill_n(list.slots.begin(), kTemporaries, undefined_value);
}

void note_open_blocks(ActionListInfo& list)
{
    const ScriptFunction* const function = list.function.function();
    list.has_with_objects =
        !list.with_blocks.empty() || (function && !function->with_objects.empty());
    list.look_at = list.with_blocks.empty() && list.try_blocks.empty() ? kMostActions : 0;
}

void q5_finalizeActionListInfo(ActionListInfo& list)
{
    for (ScriptValue& value : own_registers(list)) value = {};
    static_cast<ActionListState&>(list) = *std::launder(&blank_state);
    list.code = nullptr;
    list.movie = nullptr;
    list.work = nullptr;
    list.function = {};
    list.this_value = {};
    list.super_home = {};
    if (list.locals.name_bits) vhash_delete_all(list.locals);
    list.arguments.clear();
    list.saved_arguments.clear();
    list.with_blocks.clear();
    list.try_blocks.clear();
    list.thrown.reset();
    list.closure_scope = nullptr;
}
