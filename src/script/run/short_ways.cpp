#include "script/run/short_ways.h"

#include "script/lookup/variable_lookup.h"
#include "script/values/number_text.h"

namespace {

// The variable into which the next instruction will store the result of this one, by its short way.
ScriptVariable* variable_for_result(const Step& step)
{
    const Step next = step_of(step.run, (&step.now)[1]);
    const auto stores = [&](Op op, size_t operand) {
        return next.now.op == op && next.now.operands[operand] == step.now.result;
    };
    if (!is_temporary(step.now.result)) return nullptr;
    if (stores(Op::set_variable, 1)) return own_variable(next);
    if (stores(Op::set_member, 2)) return member_to_set(next, next.operand(0).object());
    if (stores(Op::set_element, 2)) return element_to_set(next, next.operand(0).object());
    return nullptr;
}

// A text with a single holder grows where it is. So in `s += t` the variable lets go of its text
// before the join, not after it.
ScriptString take_beginning(const Step& step)
{
    ScriptValue& left = step.operand(0);
    if (step.now.operands[0] == step.now.result && !is_temporary(step.now.result)) {
        return left.take_string();
    }
    if (!is_temporary(step.now.operands[0])) return left.string();

    ScriptVariable* const variable = variable_for_result(step);
    const bool holds_it = variable && !variable->text_fields && variable->value.is_string() &&
                          &variable->value.string().record() == &left.string().record();
    if (holds_it) variable->value = {};
    return left.take_string();
}

}  // namespace

bool join_texts(ScriptRun& run, Instruction& now)
{
    const Step step = step_of(run, now);
    const ScriptValue& right = step.operand(1);
    if (!step.operand(0).is_string() || (!right.is_string() && !right.is_number())) return false;

    const ScriptValue end = step.take(1);
    ScriptString text = take_beginning(step);
    if (end.is_string()) {
        text.append(end.string().view());
    } else {
        text.append(convert_double_to_string(end.number()));
    }
    step.result() = std::move(text);
    return true;
}

ScriptVariable* search_member(vhash& table, Instruction& now)
{
    ScriptVariable* const variable = vhash_get(table, now.name);
    if (variable) now.place = uint32_t(variable - table.variables.data());
    return variable;
}

ScriptVariable* search_own_variable(ScriptRun& run, Instruction& now)
{
    ScriptVariable* const variable = find_own_variable(run.engine, now.name);
    if (variable) now.place = uint32_t(now.name.likely_place());
    return variable;
}

const ScriptVariable* farther_variable(ScriptRun& run, const ScriptName& name)
{
    const ActionListInfo& list = *run.running;
    const Actor* const clip = list.current_clip.get();
    const bool is_computed = name.meaning().property != 0 || name == names::root ||
                             name == names::level0 || name == names::flash0;
    if (!clip || list.has_with_objects || name.meaning().is_accessor || is_computed ||
        name.has_path_characters()) {
        return nullptr;
    }
    for (ScriptObject& link : prototype_chain(clip->script_object)) {
        const NameRule rule = common_rule(link.members, list.swf_version);
        if (const ScriptVariable* const inherited = vhash_get(link.members, name, rule))
            return inherited;
    }
    const ScriptVariable* const global = vhash_get(run.engine.global.object()->members, name);
    return global && !global->value.is_undefined() ? global : nullptr;
}

bool add_member(ScriptRun& run, Instruction& now)
{
    const Step step = step_of(run, now);
    ScriptObject* const object = acting_object(step.operand(0)).object();
    if (!object || now.name.is_index() || now.name.meaning().is_accessor) return false;
    if (!surely_lacks(object->members, now.name)) return false;
    const bool is_plain =
        object->type == ObjectType::object || object->type == ObjectType::object_class;
    if (!is_plain || !has_plain_prototypes(*object)) return false;
    vhash_put_first(object->members, now.name, step.take(2));
    step.release(0);
    return true;
}
