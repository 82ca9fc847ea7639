// Finds what a method call means: a script function among the members of the object, or a method of
// its built-in class.
//
// All follow the convention of calls/method_handler.h.

#pragma once

#include <span>

#include "script/calls/method_handler.h"
#include "script/objects/script_object.h"

struct FunctionCall;
struct ScriptFunction;
struct ScriptRun;

// A function among the members of an object or of its prototypes.
struct StoredMethod {
    ScriptFunction* function = nullptr;
    ScriptObject* home = nullptr;  // the prototype that has it; null for the object itself
};

inline StoredMethod find_stored_method(ScriptObject& object, const ScriptName& name)
{
    for (ScriptObject& link : prototype_chain(&object)) {
        const ScriptVariable* const member = vhash_get(link.members, name);
        if (member) return {member->value.function(), &link == &object ? nullptr : &link};
    }
    return {};
}

// How the running list calls it on the object.
FunctionCall call_of_method(const ScriptRun& run, const ScriptValue& object,
                            const StoredMethod& method);

// Leaves what the script gets on the value stack, unless that comes later. A call that is refused,
// or of something that does not exist, gives undefined.
void push_call_result(ScriptRun& run, CallResult call, ScriptValue result);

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
