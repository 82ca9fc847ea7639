#include "script/run/interpreter.h"

#include <functional>

#include "script/actions/function_definition.h"
#include "script/run/call_frame.h"
#include "script/run/list_flow.h"
#include "script/run/short_ways.h"

namespace {

enum class Outcome { done, long_way, jump };

Outcome done_if(bool has_taken_short_way)
{
    return has_taken_short_way ? Outcome::done : Outcome::long_way;
}

Outcome jump_if(bool is_taken) { return is_taken ? Outcome::jump : Outcome::done; }

// One that decides the jump behind it moves `next` past that jump.
template <class Compare>
Outcome compare(const Step& step, Instruction*& next, Compare holds)
{
    if (!has_two_numbers(step)) return Outcome::long_way;
    const bool truth = holds(step.operand(0).number(), step.operand(1).number());
    if (step.now.decides_a_jump) return jump_if(truth == (next++->op == Op::jump_if));
    step.result() = truth;
    return Outcome::done;
}

void define_function(ScriptRun& run, Instruction& now)
{
    ScriptValue function = define_function(run, *now.body);
    if (now.result != Operand::none) step_of(run, now).result() = std::move(function);
}

// Runs the instructions of the running list for as long as none needs list_flow.h.
Instruction* run_on(ScriptRun& run, Instruction* next)
{
    ActionListInfo& list = *run.running;
    ScriptValue* const slots = list.slots.data();
    while (true) {
        Instruction& now = *next++;
        const Step step{run, list, slots, now};
        Outcome outcome = Outcome::done;
        // clang-format off
        switch (now.op) {
            case Op::long_way:        outcome = Outcome::long_way; break;

            case Op::push:            run.values.push(step.take(0)); break;
            case Op::pop:             step.result() = run.values.pop(); break;
            case Op::copy:            step.result() = step.operand(0); break;
            case Op::release:         step.release(0); break;
            case Op::load_shared:     step.result() = q5_getRegistersValue(run, now.number); break;
            case Op::use_pool:        list.constant_pool = now.pool; break;
            case Op::define_function: define_function(run, now); break;

            case Op::jump:            outcome = Outcome::jump; break;
            case Op::jump_if:         outcome = jump_if(take_truth(step)); break;
            case Op::jump_unless:     outcome = jump_if(!take_truth(step)); break;
            case Op::return_value:    return return_from(run, step.take(0));
            case Op::finish:          return finish(run);

            case Op::add:             outcome = done_if(compute(step, std::plus())); break;
            case Op::add_or_join:     outcome = done_if(compute(step, std::plus()) ||
                                                        join_texts(run, now)); break;
            case Op::join:            outcome = done_if(join_texts(run, now)); break;
            case Op::subtract:        outcome = done_if(compute(step, std::minus())); break;
            case Op::multiply:        outcome = done_if(compute(step, product)); break;
            case Op::divide:          outcome = done_if(compute(step, quotient)); break;
            case Op::modulo:          outcome = done_if(compute(step, rest_of_division)); break;
            case Op::increment:       outcome = done_if(count_on(step, 1)); break;
            case Op::decrement:       outcome = done_if(count_on(step, -1)); break;
            case Op::bit_and:         outcome = done_if(combine_bits(step, std::bit_and())); break;
            case Op::bit_or:          outcome = done_if(combine_bits(step, std::bit_or())); break;
            case Op::bit_xor:         outcome = done_if(combine_bits(step, std::bit_xor())); break;
            case Op::shift_left:      outcome = done_if(combine_bits(step, shifted_left)); break;
            case Op::shift_right:     outcome = done_if(combine_bits(step, shifted_right)); break;
            case Op::logical_not:     step.result() = !take_truth(step); break;

            case Op::less:            outcome = compare(step, next, std::less()); break;
            case Op::greater:         outcome = compare(step, next, std::greater()); break;
            case Op::equal:           outcome = compare(step, next, is_close); break;
            case Op::strictly_equal:  outcome = compare(step, next, std::equal_to()); break;

            case Op::get_variable:    outcome = done_if(get_variable(step)); break;
            case Op::set_variable:    outcome = done_if(set_variable(step)); break;
            case Op::define_local:    outcome = done_if(define_local(step)); break;
            case Op::get_member:      outcome = done_if(get_member(step)); break;
            case Op::set_member:      outcome = done_if(set_member(step)); break;
            case Op::get_element:     outcome = done_if(get_element(step)); break;
            case Op::set_element:     outcome = done_if(set_element(step)); break;

            case Op::call_function:   return call_function(run, now);
            case Op::call_value:      return call_value(run, now);
            case Op::call_method:     return call_method(run, now);
            case Op::new_object:      return call_constructor(run, now);
            default:                  __builtin_unreachable();
        }
        // clang-format on
        if (outcome == Outcome::long_way) return take_long_way(run, now);
        if (outcome == Outcome::jump) {
            Instruction& jump = next[-1];
            if (!may_simply_jump(run, list, jump) || !jump.target) return jump_with_care(run, jump);
            next = jump.target;
        }
    }
}

}  // namespace

[[gnu::flatten]] ListState run_actions(ScriptRun& run)
{
    for (Instruction* next = resume(run); next;) next = run_on(run, next);
    if (run.failure < 0) return ListState::failed;
    return run.call_queued ? ListState::waiting : ListState::finished;
}

void end_if_clip_is_gone(ActionListInfo& list)
{
    const Actor* const clip = list.current_clip.get();
    const bool is_gone = !clip || clip->removed || !clip->script_object;
    if (list.current_clip.is_set() && is_gone) list.is_cut_short = true;
}
