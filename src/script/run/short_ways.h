// The short ways of the instructions that compute and that read or write a value by name.
//
// Each does exactly what the function of its action would do, or else nothing, and says which. An
// instruction remembers the place at which it last found its name and checks the name there, so
// nothing ever has to be forgotten.

#pragma once

#include <cstdint>
#include <utility>

#include "display/tree/actor.h"
#include "script/actions/number_rules.h"
#include "script/code/instruction.h"
#include "script/engine_record.h"
#include "script/objects/script_function.h"
#include "script/values/known_names.h"
#include "script/values/value_conversion.h"

// An instruction of the running list.
struct Step {
    ScriptRun& run;
    ActionListInfo& list;
    ScriptValue* slots;
    Instruction& now;

    ScriptValue& operand(size_t i) const
    {
        return is_slot(now.operands[i]) ? slot_at(slots, now.operands[i]) : now.constant;
    }

    // The operand has been read: either of these lets go of a temporary.
    void release(size_t i) const
    {
        if (is_temporary(now.operands[i])) slot_at(slots, now.operands[i]) = {};
    }
    ScriptValue take(size_t i) const
    {
        if (is_temporary(now.operands[i])) return std::move(slot_at(slots, now.operands[i]));
        return operand(i);
    }

    ScriptValue& result() const { return slot_at(slots, now.result); }
};

inline Step step_of(ScriptRun& run, Instruction& now)
{
    return {run, *run.running, run.running->slots.data(), now};
}

// ---- Numbers and texts

inline bool has_two_numbers(const Step& step)
{
    return step.operand(0).is_number() && step.operand(1).is_number();
}

// A result that is not finite has rules of its own.
inline bool give_number(const Step& step, double number)
{
    if (!std::isfinite(number)) return false;
    step.result().set_finite(number);
    return true;
}

template <class Compute>
bool compute(const Step& step, Compute of)
{
    return has_two_numbers(step) &&
           give_number(step, of(step.operand(0).number(), step.operand(1).number()));
}

template <class Combine>
bool combine_bits(const Step& step, Combine of)
{
    if (!has_two_numbers(step)) return false;
    step.result().set_finite(
        of(bits_of(step.operand(0).number()), bits_of(step.operand(1).number())));
    return true;
}

inline bool count_on(const Step& step, double by)
{
    if (!step.operand(0).is_number()) return false;
    step.result().set_finite(step.operand(0).number() + by);
    return true;
}

inline bool take_truth(const Step& step)
{
    const ScriptValue& value = step.operand(0);
    if (value.is_boolean()) return value.is_true();
    return convert_other_to_boolean(step.take(0), step.list.swf_version);
}

// A text, and a text or a number behind it.
bool join_texts(ScriptRun& run, Instruction& now);

// ---- Tables

inline ScriptVariable* at_last_place(vhash& table, const Instruction& now)
{
    const bool is_there =
        now.place < table.variables.size() && table.variables[now.place].name == now.name;
    return is_there ? &table.variables[now.place] : nullptr;
}

inline bool surely_lacks(const vhash& table, const ScriptName& name)
{
    return !(table.name_bits & filter_bit(name)) && !name.has_other_spellings();
}

// The searches behind a wrong guess, which make a better one.
ScriptVariable* search_member(vhash& table, Instruction& now);
ScriptVariable* search_own_variable(ScriptRun& run, Instruction& now);

// A removed clip may have a successor.
inline bool is_plainly_readable(const ScriptVariable* variable)
{
    if (!variable) return false;
    const ScriptObject* const object = variable->value.object();
    return !object || object->type != ObjectType::removed_clip;
}

inline bool store(const Step& step, ScriptVariable* variable, size_t operand)
{
    if (!variable || variable->text_fields) return false;
    if (const ScriptValue& value = step.operand(operand); value.is_number()) {
        variable->value.set_finite(value.number());
    } else {
        variable->value = step.take(operand);
    }
    return true;
}

// ---- Variables

// What find_own_variable finds, unless with-objects or a getter or setter may come before it.
inline ScriptVariable* own_variable(const Step& step)
{
    const ScriptName& name = step.now.name;
    if (step.list.has_with_objects || name.meaning().is_accessor) return nullptr;
    vhash& locals = local_variables(step.list);
    if (ScriptVariable* const local = at_last_place(locals, step.now)) return local;

    const bool is_of_clip =
        !step.list.has_outer_scopes && !name.meaning().is_fixed && surely_lacks(locals, name);
    const Actor* const clip = is_of_clip ? step.list.current_clip.get() : nullptr;
    ScriptVariable* const variable = clip && clip->script_object
                                         ? at_last_place(clip->script_object->members, step.now)
                                         : nullptr;
    return variable ? variable : search_own_variable(step.run, step.now);
}

// For a name that is no own variable: one that the clip inherits, or one of `_global` that nothing
// hides, such as `Math`.
const ScriptVariable* farther_variable(ScriptRun& run, const ScriptName& name);

inline bool get_variable(const Step& step)
{
    const ScriptVariable* variable = own_variable(step);
    if (!variable) variable = farther_variable(step.run, step.now.name);
    if (!is_plainly_readable(variable)) return false;
    step.result() = variable->value;
    return true;
}

inline bool set_variable(const Step& step) { return store(step, own_variable(step), 1); }

inline bool define_local(const Step& step)
{
    if (step.list.kind == ActionListKind::frame || step.list.has_with_objects) return false;
    vhash& locals = local_variables(step.list);
    if (ScriptVariable* const local = at_last_place(locals, step.now)) return store(step, local, 1);
    if (!surely_lacks(locals, step.now.name))
        return store(step, search_member(locals, step.now), 1);
    vhash_put_first(locals, step.now.name, step.take(1));
    return true;
}

// ---- Members and elements that the object itself has stored

inline ScriptVariable* own_member(const Step& step, ScriptObject& object)
{
    const ScriptName& name = step.now.name;
    if (name.is_index() || name.meaning().is_accessor) return nullptr;
    ScriptVariable* const member = at_last_place(object.members, step.now);
    return member ? member : search_member(object.members, step.now);
}

inline ScriptVariable* own_element(const Step& step, ScriptObject& object)
{
    const ScriptValue& key = step.operand(1);
    if (!key.is_number() || step.run.engine.has_numbered_accessors) return nullptr;
    if (!(key.number() >= 0 && key.number() < ScriptName::kIndexEnd)) return nullptr;
    const auto index = uint32_t(key.number());
    if (index != key.number()) return nullptr;

    // Elements of Arrays stand behind `__proto__`.
    Vector<ScriptVariable>& members = object.members.variables;
    ScriptVariable* const likely = index + 1 < members.size() ? &members[index + 1] : nullptr;
    if (likely && likely->name.is_index() && likely->name.index() == index) return likely;
    return search_table(object.members, ScriptName::of_index(index), NameRule::exact);
}

// A member that holds undefined may still be the name of a built-in method.
inline bool give_member(const Step& step, const ScriptVariable* member)
{
    if (member && member->value.is_number()) {
        const double number = member->value.number();
        step.release(0);
        step.result().set_finite(number);
        return true;
    }
    if (!is_plainly_readable(member) || member->value.is_undefined()) return false;
    ScriptValue value = member->value;
    step.release(0);
    step.result() = std::move(value);
    return true;
}

inline bool get_member(const Step& step)
{
    ScriptObject* const object = step.operand(0).object();
    return object && give_member(step, own_member(step, *object));
}

inline bool get_element(const Step& step)
{
    ScriptObject* const object = step.operand(0).object();
    return object && give_member(step, own_element(step, *object));
}

// The classes of prototypes have a say in stores, too. Those of plain objects never use it, and
// those of Arrays not for elements.
inline bool has_plain_prototypes(const ScriptObject& object, bool for_element = false)
{
    for (const ScriptObject& link : prototype_chain(prototype_of(object))) {
        if (link.type == ObjectType::object_class || link.type == ObjectType::object) continue;
        const bool is_array =
            link.type == ObjectType::array_class || link.type == ObjectType::array;
        if (!for_element || !is_array) return false;
    }
    return true;
}

// These are null where a class may have a say.
inline ScriptVariable* member_to_set(const Step& step, ScriptObject* object)
{
    if (!object) return nullptr;
    const bool is_plain =
        (object->type == ObjectType::object && has_plain_prototypes(*object)) ||
        (object->type == ObjectType::movie_clip && step.now.name.meaning().property == 0);
    return is_plain ? own_member(step, *object) : nullptr;
}

inline ScriptVariable* element_to_set(const Step& step, ScriptObject* object)
{
    if (!object || object->type != ObjectType::array) return nullptr;
    if (!has_plain_prototypes(*object, true)) return nullptr;
    ScriptVariable* const element = own_element(step, *object);
    return element && step.operand(1).number() < object->number ? element : nullptr;
}

// A member that a plain object does not have yet, as constructors set them.
bool add_member(ScriptRun& run, Instruction& now);

inline bool set_member(const Step& step)
{
    if (!store(step, member_to_set(step, step.operand(0).object()), 2)) {
        return add_member(step.run, step.now);
    }
    step.release(0);
    return true;
}

inline bool set_element(const Step& step)
{
    if (!store(step, element_to_set(step, step.operand(0).object()), 2)) return false;
    step.release(0);
    return true;
}
