#include "script/run/action_list.h"

#include <algorithm>
#include <new>
#include <utility>

#include "script/lookup/member_access.h"
#include "script/values/known_names.h"

namespace {

// Copying it takes half the time of the string instruction with which compilers clear a record.
// They would see through a constant.
ActionListState blank_state;

bool is_held_by_its_prototype(const ScriptFunction& function)
{
    const ScriptValue prototype = get_member(function, names::prototype);
    return prototype.is_object() &&
           get_member(*prototype.object(), names::constructor).function() == &function;
}

// The functions in a scope hold it, and it holds them. When nobody else holds either, none of them
// can run again, and the ring is broken here.
void let_go_of_scope(Shared<ClosureScope> scope)
{
    uint32_t own_functions = 0;
    for (const ScriptVariable& variable : scope->variables.variables) {
        const ScriptFunction* const function = variable.value.function();
        if (!function || function->scope != scope) continue;
        const uint32_t references = function->references;
        if (references == (is_held_by_its_prototype(*function) ? 2 : 1)) ++own_functions;
    }
    if (scope.owner_count() == own_functions + 1) vhash_delete_all(scope->variables);
}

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
    list.function = {};
    list.this_value = {};
    list.super_home = {};
    if (list.locals.name_bits) vhash_delete_all(list.locals);
    list.arguments.clear();
    list.saved_arguments.clear();
    list.shown_caller.reset();
    list.with_blocks.clear();
    list.try_blocks.clear();
    list.thrown.reset();
    if (list.closure_scope) let_go_of_scope(std::exchange(list.closure_scope, nullptr));
}
