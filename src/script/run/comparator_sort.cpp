#include "script/run/comparator_sort.h"

#include <utility>

#include "script/objects/array_access.h"
#include "script/run/scheduler.h"
#include "script/run/script_run.h"
#include "script/values/value_conversion.h"

namespace {

void swap_elements(ScriptObject& array, uint32_t index1, uint32_t index2)
{
    ScriptValue element1 = get_element(array, index1);
    set_element(array, index1, get_element(array, index2));
    set_element(array, index2, std::move(element1));
}

void compare_next(ScriptRun& run, const ComparatorSort& sort)
{
    const ScriptObject& array = *sort.array.object();
    const ScriptValue pair[] = {get_element(array, sort.minimum), get_element(array, sort.current)};
    q5_insertFuncByteCode(run.engine, RunWhen::as_call, ActionListKind::function,
                          sort.comparator.function(), {}, run.running->current_clip, pair);
}

}  // namespace

void start_comparator_sort(ScriptEngine& engine, ScriptObject& array, ScriptFunction& comparator,
                           bool is_downward)
{
    if (array_length(array) < 2) return;
    ScriptRun& run = script_run(engine);
    auto sort = make_owned<ComparatorSort>(ComparatorSort{&array, &comparator, is_downward});
    compare_next(run, *sort);
    run.call_stack.levels[size_t(run.call_stack.current + 1)]->sort = std::move(sort);
}

bool continue_comparator_sort(ScriptRun& run, ComparatorSort& sort)
{
    const double order = convert_variable_to_double(run.values.pop());
    if (sort.is_downward ? order < 0 : order > 0) sort.minimum = sort.current;
    ++sort.current;

    ScriptObject& array = *sort.array.object();
    const uint32_t length = array_length(array);
    if (sort.current >= length) {
        if (sort.minimum != sort.outer) swap_elements(array, sort.minimum, sort.outer);
        sort.minimum = ++sort.outer;
        sort.current = sort.outer + 1;
        if (sort.current >= length) return false;
    }
    compare_next(run, sort);
    return true;
}
