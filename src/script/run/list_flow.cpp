#include "script/run/list_flow.h"

#include "script/actions/action_table.h"
#include "script/actions/object_actions.h"
#include "script/calls/method_dispatch.h"
#include "script/code/decoder.h"
#include "script/run/call_frame.h"
#include "script/run/exceptions.h"
#include "script/run/short_ways.h"

namespace {

// ---- By position

// A list that ends in the middle of a straight run.
Instruction* break_off(ActionListInfo& list)
{
    clear_temporaries(list);
    return nullptr;
}

void leave_blocks(ActionListInfo& list)
{
    const auto is_outside = [&](const WithBlock& block) {
        return list.position < block.begin || list.position >= block.end;
    };
    while (!list.with_blocks.empty() && is_outside(list.with_blocks.back())) {
        list.with_blocks.pop_back();
    }
    advance_try_blocks(list);
    note_open_blocks(list);
}

// Brings the list to the position at which it really goes on. False when it does not.
bool settle_position(ScriptRun& run, ActionListInfo& list)
{
    do {
        if (list.thrown && !catch_thrown(run, list)) return false;
        leave_blocks(list);
    } while (list.thrown);
    return list.position < list.body->end && list.action_count < kMostActions && may_go_on(run);
}

Instruction* go_on_at_position(ScriptRun& run, ActionListInfo& list)
{
    if (!settle_position(run, list)) return nullptr;
    return straight_run_at(*list.body, list.position, list.constant_pool);
}

Instruction* first_instruction(ActionListInfo& list)
{
    if (!list.body) return nullptr;
    ScriptFunction* const function = list.function.function();
    if (function && function->entry) return function->entry;
    Instruction* const first = straight_run_at(*list.body, list.body->begin, list.constant_pool);
    if (function) function->entry = first;
    return first;
}

// ---- After an action, whose value lies on the value stack

Instruction* go_on_after(ScriptRun& run, ActionListInfo& list, Instruction& done)
{
    if (list.is_cut_short) return break_off(list);
    if (list.thrown) {
        clear_temporaries(list);
        list.action_count += done.actions;
        run.time.is_look_due(done.actions);
        return go_on_at_position(run, list);
    }
    if (done.result != Operand::none) slot_at(list.slots.data(), done.result) = run.values.pop();
    return &done + 1;
}

// ---- Calls that go past the scheduler
//
// The call has its record on the next level, as if it had been queued there. So whenever it has to
// wait for something else, the scheduler finds all as it knows it.

CallLevel* level_above(ScriptRun& run, int32_t by = 1)
{
    const auto index = size_t(run.call_stack.current + by);
    return index < run.call_stack.levels.size() ? run.call_stack.levels[index].get() : nullptr;
}

bool may_go_up(ScriptRun& run)
{
    return run.call_stack.current < kHighestLevel && !run.time.is_look_due(1);
}

Instruction* enter(ScriptRun& run, ActionListInfo& callee, Instruction& call)
{
    callee.caller = std::exchange(run.running, &callee);
    callee.caller->waits_at = &call;
    ++run.call_stack.current;
    begin_running(run, callee);
    return first_instruction(callee);
}

// The call that an action has queued, if it is all that was queued, and an ordinary one of a script
// function.
ActionListInfo* only_queued_call(ScriptRun& run)
{
    const CallLevel* const next = level_above(run);
    const CallLevel* const first = level_above(run, 2);
    if (!next || next->count != 1 || next->sort || (first && first->count > 0)) return nullptr;
    ActionListInfo& call = *next->records[0];
    const bool is_ordinary =
        call.body && call.is_call && !call.calls_returned_function && call.clip.get();
    return is_ordinary ? &call : nullptr;
}

Instruction* after_action(ScriptRun& run, Instruction& done)
{
    ActionListInfo& list = *run.running;
    if (!run.interrupted) return go_on_after(run, list, done);
    if (run.failure < 0) return nullptr;

    list.waits_at = &done;
    ActionListInfo* const callee = only_queued_call(run);
    if (!callee || !may_go_up(run)) return nullptr;
    run.interrupted = run.call_queued = false;
    return enter(run, *callee, done);
}

// The operands begin with the last argument.
void pass_arguments(const Step& step, ActionListInfo& callee, size_t count)
{
    const CodeBody& body = *callee.body;
    if (!body.wants_only_registers) {
        for (size_t i = count; i-- > 0;) callee.arguments.push_back(step.take(i));
        return q5_insertFuncByteCodeInit_pqe(step.run, callee);
    }
    preload_fixed_names(step.run.engine, callee);
    for (const FunctionParameter& parameter : body.parameters) {
        ScriptValue& place = callee.slots[kTemporaries + parameter.register_number];
        place = count > 0 ? step.take(--count) : ScriptValue();
    }
    while (count > 0) step.release(--count);
}

// The first call on a level takes the long way, which makes the record.
bool may_enter(ScriptRun& run, const ScriptFunction* function)
{
    const CallLevel* const level = level_above(run);
    const bool has_record = level && level->count == 0 && !level->records.empty();
    return function && function->kind == FunctionKind::script && has_record && may_go_up(run);
}

// `callee_operands`: how many lie above the count of the arguments.
Instruction* call_script_function(const Step& step, const FunctionCall& call,
                                  size_t callee_operands)
{
    CallLevel& level = *level_above(step.run);
    ActionListInfo& callee = *level.records[0];
    level.count = 1;
    prepare_call(step.run, callee, call);
    callee.is_call = callee.owes_value = true;

    const size_t count = step.now.operand_count - callee_operands - 1;
    pass_arguments(step, callee, count);
    step.release(count + 1);
    return enter(step.run, callee, step.now);
}

Instruction* call_plainly(const Step& step, const ScriptValue& value, size_t callee_operands)
{
    if (!may_enter(step.run, value.function())) return take_long_way(step.run, step.now);
    const FunctionCall call{ActionListKind::function, *value.function(), undefined_value,
                            step.list.current_clip};
    return call_script_function(step, call, callee_operands);
}

// ---- Built-in methods

const ClassMethod* remembered_method(const Step& step, ObjectType type)
{
    Instruction& now = step.now;
    const NameRule rule = name_rule(step.list.swf_version);
    const uint32_t key = uint32_t(type) << 1 | uint32_t(rule);
    if (!now.method || now.method_key != key) {
        now.method = step.run.engine.classes.find_method(type, now.name, rule);
        now.method_key = key;
    }
    return now.method;
}

// Each place for an argument has to be made and ended, so short calls get few.
template <size_t places>
CallResult call_with_arguments(const Step& step, Method method, size_t count, ScriptValue& result)
{
    std::array<ScriptValue, places> arguments;
    for (size_t i = 0; i < count; ++i) arguments[i] = step.take(count - 1 - i);
    return method(step.run.engine, step.take(count + 1), {arguments.data(), count}, result);
}

Instruction* call_built_in(const Step& step, ObjectType type)
{
    ScriptRun& run = step.run;
    const ClassMethod* const method = remembered_method(step, type);
    if (!method || !method->call) return take_long_way(run, step.now);

    const size_t count = step.now.operand_count - 3u;
    ScriptValue result;
    const CallResult call =
        count <= 1 ? call_with_arguments<1>(step, method->call, count, result)
                   : call_with_arguments<kMostArguments>(step, method->call, count, result);

    if (call == CallResult::done && !run.interrupted && !step.list.is_cut_short) {
        step.result() = std::move(result);
        return &step.now + 1;
    }
    push_call_result(run, call, std::move(result));
    return after_action(run, step.now);
}

}  // namespace

Instruction* resume(ScriptRun& run)
{
    ActionListInfo& list = *run.running;
    run.interrupted = false;
    return list.waits_at ? go_on_after(run, list, *list.waits_at) : first_instruction(list);
}

Instruction* jump_with_care(ScriptRun& run, Instruction& jump)
{
    ActionListInfo& list = *run.running;
    if (jump.position == list.body->end) return finish(run);

    list.position = jump.position;
    if (!settle_position(run, list)) return nullptr;
    if (list.position == jump.position && jump.target) return jump.target;
    Instruction* const target = straight_run_at(*list.body, list.position, list.constant_pool);
    if (list.position == jump.position) jump.target = target;
    return target;
}

Instruction* take_long_way(ScriptRun& run, Instruction& now)
{
    const Step step = step_of(run, now);
    for (size_t i = 0; i < now.operand_count; ++i) {
        switch (now.operands[i]) {
            case Operand::name:
                run.values.push(now.name.string());
                break;
            case Operand::argument_count:
                run.values.push(i);
                break;
            case Operand::undefined:
                run.values.push({});
                break;
            default:
                run.values.push(step.take(i));
        }
    }
    if (now.operand_count == 0) {
        const uint8_t* const record_end = step.list.body->block->bytes.data() + now.position;
        run.reader = {record_end - now.data_size, record_end};
        step.list.position = now.position;
    }
    kActionHandlers[now.opcode](run);
    return after_action(run, now);
}

[[gnu::flatten]] Instruction* call_function(ScriptRun& run, Instruction& now)
{
    const Step step = step_of(run, now);
    const ScriptVariable* const variable = own_variable(step);
    return variable ? call_plainly(step, variable->value, 1) : take_long_way(run, now);
}

[[gnu::flatten]] Instruction* call_value(ScriptRun& run, Instruction& now)
{
    const Step step = step_of(run, now);
    return call_plainly(step, step.operand(now.operand_count - 2u), 2);
}

[[gnu::flatten]] Instruction* call_method(ScriptRun& run, Instruction& now)
{
    const Step step = step_of(run, now);
    const ScriptValue& receiver = step.operand(now.operand_count - 2u);
    if (receiver.is_string()) return call_built_in(step, ObjectType::string);
    ScriptObject* const object = receiver.object();
    if (!object || object == run.engine.global.object() || object->real_this.is_object()) {
        return take_long_way(run, now);
    }
    const StoredMethod method = find_stored_method(*object, now.name);
    if (!method.function) return call_built_in(step, object->type);
    if (!may_enter(run, method.function)) return take_long_way(run, now);
    return call_script_function(step, call_of_method(run, receiver, method), 2);
}

[[gnu::flatten]] Instruction* call_constructor(ScriptRun& run, Instruction& now)
{
    const Step step = step_of(run, now);
    const ScriptVariable* const variable = own_variable(step);
    ScriptFunction* const constructor = variable ? variable->value.function() : nullptr;
    if (!may_enter(run, constructor)) return take_long_way(run, now);
    const ScriptValue object = make_object_for(run.engine, *constructor, now.name);
    return call_script_function(step, {ActionListKind::constructor, *constructor, object, {}}, 1);
}

[[gnu::flatten]] Instruction* return_from(ScriptRun& run, ScriptValue result)
{
    ActionListInfo& list = *run.running;
    if (!list.caller) {
        run.returned = std::move(result);
        return nullptr;
    }
    ActionListInfo& caller = *list.caller;
    const bool owes_value = list.owes_value;
    if (list.kind == ActionListKind::constructor) result = std::move(list.this_value);
    run.values.cut(list.stack_height);
    q5_finalizeActionListInfo(list);
    run.call_stack.levels[size_t(run.call_stack.current--)]->count = 0;
    run.running = &caller;
    run.values.set_floor(stack_floor_of(caller));

    Instruction& call = *caller.waits_at;
    if (owes_value && call.result != Operand::none && !caller.is_cut_short) {
        slot_at(caller.slots.data(), call.result) = std::move(result);
        return &call + 1;
    }
    if (owes_value) run.values.push(std::move(result));
    return go_on_after(run, caller, call);
}

// A finally block at the very end may still have something to throw on.
Instruction* finish(ScriptRun& run)
{
    ActionListInfo& list = *run.running;
    if (list.try_blocks.empty()) return return_from(run, {});
    list.position = list.body->end;
    return go_on_at_position(run, list);
}
