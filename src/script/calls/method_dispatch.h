// Finds what a method call means: a script function among the members of the object, or a method of
// its built-in class.
//
// All follow the convention of calls/method_handler.h.

#pragma once

#include <span>

#include "script/calls/method_handler.h"

struct ScriptFunction;

// The built-in method of the value's class.
CallResult q5_callTopClasStaticMethod(ScriptEngine& engine, const ScriptValue& object,
                                      const ScriptName& name,
                                      std::span<const ScriptValue> arguments, ScriptValue& result);

// A method of an object: one that scripts gave it, or else a built-in one.
CallResult q5_callObjectMethod(ScriptEngine& engine, const ScriptValue& object,
                               const ScriptName& name, std::span<const ScriptValue> arguments,
                               ScriptValue& result);

// The same without those that scripts gave it.
CallResult call_built_in_method(ScriptEngine& engine, const ScriptValue& object,
                                const ScriptName& name, std::span<const ScriptValue> arguments,
                                ScriptValue& result);

// Calls a function that is a built-in method or a global function read as a value.
CallResult call_native_function(ScriptEngine& engine, const ScriptFunction& function,
                                std::span<const ScriptValue> arguments, ScriptValue& result);
