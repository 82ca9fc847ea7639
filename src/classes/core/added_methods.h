// Methods that scripts add to the classes String and Number, called on a plain string or number.

#pragma once

#include <span>

#include "script/calls/method_handler.h"

// Queues the function that the class object has under the name. Its `this` is the value itself, so
// that it can compute and compare with it.
CallResult call_added_method(ScriptEngine& engine, const ScriptValue& value, const ScriptName& name,
                             std::span<const ScriptValue> arguments, ScriptValue& result);
