// Methods that every value has when its class says nothing else.

#pragma once

#include "script/calls/method_handler.h"

// Follows the convention of calls/method_handler.h.
CallResult call_common_method(ScriptEngine& engine, const ScriptValue& object,
                              const ScriptName& name, std::span<const ScriptValue> arguments,
                              ScriptValue& result);
