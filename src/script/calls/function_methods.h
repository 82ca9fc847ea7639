// Methods of functions: their own members, and `call` and `apply`. Functions of Math as values.
//
// All follow the convention of calls/method_handler.h.

#pragma once

#include <span>

#include "script/calls/method_handler.h"
#include "script/object_type.h"

// `target` is a function, or a built-in class object whose own class does not know the method.
CallResult q5_callFunctionMethod(ScriptEngine& engine, const ScriptValue& target,
                                 const ScriptName& name, std::span<const ScriptValue> arguments,
                                 ScriptValue& result);

// Calls a function object of Math, as when a variable holds Math.abs.
CallResult q5_callMathMethod(ScriptEngine& engine, ObjectType function,
                             std::span<const ScriptValue> arguments, ScriptValue& result);
