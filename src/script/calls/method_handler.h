// The shape of all built-in methods.

#pragma once

#include <cstdint>
#include <span>

#include "script/values/value.h"

struct ScriptEngine;

enum class CallResult : int32_t {
    refused = 0,  // the script gets undefined and goes on
    done = 1,
    queued = 2,  // a script function was queued, and its value arrives later
    unknown_name = 3,
};

// `object` is what the method was called on: an object, or a string or number as it is. `result`
// starts as undefined. Lack of memory is thrown.
using MethodHandler = CallResult (*)(ScriptEngine& engine, const ScriptValue& object,
                                     const ScriptName& name, std::span<const ScriptValue> arguments,
                                     ScriptValue& result);

// One method by itself.
using Method = CallResult (*)(ScriptEngine& engine, const ScriptValue& object,
                              std::span<const ScriptValue> arguments, ScriptValue& result);
