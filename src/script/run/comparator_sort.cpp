#include "script/run/comparator_sort.h"

#include <utility>

#include "base/numbers.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/objects/variables.h"
#include "script/run/scheduler.h"
#include "script/values/value_conversion.h"

namespace {

uint32_t length_of(const ComparatorSort& sort)
{
    return to_integer<uint32_t>(sort.array.object()->number);
}

ScriptValue element(const ComparatorSort& sort, uint32_t index)
{
    return get_member(*sort.array.object(), ScriptName::of_index(index));
}

void swap_elements(const ComparatorSort& sort, uint32_t index1, uint32_t index2)
{
    ScriptObject& array = *sort.array.object();
    ScriptValue element1 = element(sort, index1);
    set_member(array, ScriptName::of_index(index1), element(sort, index2));
    set_member(array, ScriptName::of_index(index2), std::move(element1));
}

void compare_next(ScriptRun& run, const ComparatorSort& sort)
{
    const ScriptValue pair[] = {element(sort, sort.minimum), element(sort, sort.current)};
    q5_insertFuncByteCode(run.engine, RunWhen::as_call, ActionListKind::function,
                          sort.comparator.function(), {}, run.running->current_clip, pair);
}

}  // namespace

void start_comparator_sort(ScriptRun& run, ScriptObject& array, ScriptFunction& comparator)
{
    if (to_integer<uint32_t>(array.number) < 2) return;
    auto sort = make_owned<ComparatorSort>(ComparatorSort{&array, &comparator});
    compare_next(run, *sort);
    run.call_stack.levels[size_t(run.call_stack.current + 1)]->sort = std::move(sort);
}

bool continue_comparator_sort(ScriptRun& run, ComparatorSort& sort)
{
    if (convert_variable_to_double(run.values.pop()) > 0) sort.minimum = sort.current;
    ++sort.current;

    const uint32_t length = length_of(sort);
    if (sort.current >= length) {
        if (sort.minimum != sort.outer) swap_elements(sort, sort.minimum, sort.outer);
        sort.minimum = ++sort.outer;
        sort.current = sort.outer + 1;
        if (sort.current >= length) return false;
    }
    compare_next(run, sort);
    return true;
}
