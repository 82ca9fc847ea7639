// What the code of an action list finds when it runs: its registers, its parameters, and the fixed
// names such as `this` and `_root`.
//
// A function gets those fixed names in registers that it has ordered so. All others become
// variables when they are first asked for, because few calls ask.
//
// `super` is an object of its own. Its prototype is the one above the running method, and its
// `real_this` the object that the method runs on.

#pragma once

#include <span>

#include "script/run/script_run.h"
#include "script/values/value.h"

struct Actor;

// The object of the movie that the clip belongs to; undefined without one.
ScriptValue q5_getScriptRootObject(const Actor* clip);

// The object of the clip's parent. The unnamed root counts as none.
ScriptValue parent_object_of(const Actor* clip);

// The registers and parameters of a call.
void q5_insertFuncByteCodeInit_pqe(ScriptRun& run, ActionListInfo& list,
                                   std::span<const ScriptValue> arguments);

// The variable of a fixed name that the list does not have yet; null when it gets none.
ScriptVariable* define_fixed_name(ScriptEngine& engine, ActionListInfo& list,
                                  const ScriptName& name);

// The prototype in which the running method was found: `super` begins above it. Null for plain
// functions.
ScriptObject* super_home_of(const ActionListInfo& list);

// ---- Registers of the running list

// Those that the list works with: its own, but frame actions share four of the engine.
std::span<ScriptValue> registers_of(ScriptRun& run, ActionListInfo& list);

// Undefined for a number that the list does not have.
inline const ScriptValue& q5_getRegistersValue(const ScriptRun& run, uint8_t number)
{
    return number < run.registers.size() ? run.registers[number] : undefined_value;
}

// False, and nothing stored, for a number that the list does not have.
inline bool q5_setRegistersValue(ScriptRun& run, uint8_t number, ScriptValue value)
{
    if (number >= run.registers.size()) return false;
    run.registers[number] = std::move(value);
    return true;
}
