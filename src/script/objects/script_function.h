// Functions of scripts, and the variables that they share with the call in which they were defined.

#pragma once

#include <cstdint>

#include "base/memory.h"
#include "display/tree/actor_ref.h"
#include "script/objects/script_object.h"
#include "script/run/code_block.h"

struct ConstantPool;

// The local variables of a call, kept by the functions that were defined during it.
struct ClosureScope {
    explicit ClosureScope(uint8_t swf_version) : variables(swf_version) {}
    ~ClosureScope();

    vhash variables;
    Shared<ClosureScope> enclosing;
};

enum class FunctionKind : uint8_t {
    script,
    method,  // a built-in method read as a value; "prototype" is the object it was read from
    global,  // a global function read as a value
};

struct FunctionParameter {
    ScriptName name;
    uint8_t register_number = 0;  // 0: a local variable
};

// What a function has ordered for the fixed names: to find one in a register, or not to find it.
// The numbers are those of the byte code.
struct FunctionFlag {
    enum : uint16_t {
        preload_this = 0x1,
        suppress_this = 0x2,
        preload_arguments = 0x4,
        suppress_arguments = 0x8,
        preload_super = 0x10,
        suppress_super = 0x20,
        preload_root = 0x40,
        preload_parent = 0x80,
        preload_global = 0x100,
    };
};

struct ScriptFunction : MemberOwner {
    ScriptFunction(ScriptHeap& owner, uint8_t swf_version);
    ~ScriptFunction();

    FunctionKind kind = FunctionKind::script;
    ScriptString name;  // empty for an anonymous one

    CodeSlice body;
    Shared<ConstantPool> constant_pool;
    Vector<FunctionParameter> parameters;
    uint8_t register_count = 4;
    uint16_t flags = 0;  // FunctionFlag

    ActorRef clip;           // where it was defined
    ScriptString clip_path;  // finds the clip again
    Shared<ClosureScope> scope;
    Vector<ScriptValue> with_objects;  // whose blocks were open, innermost last
    Vector<ScriptValue> interfaces;    // that the class implements
};

// A function without body and without "prototype".
ScriptValue make_new_script_function(ScriptEngine& engine);

// A built-in method or a global function as a value, bound to the object it was read from.
ScriptValue make_native_function(ScriptEngine& engine, FunctionKind kind, const ScriptName& name,
                                 ScriptValue bound_object);

// Gives a function its "prototype": a new object whose `__constructor__` is the function.
void make_prototype(ScriptEngine& engine, ScriptFunction& function);

// ---- Classes, which are functions

// The class that this one extends, or null.
ScriptFunction* q5_getParentClass(const ScriptFunction& function);

// Whether `target` is the function, a class above it, or an interface that it implements.
bool q5_isInstanceOf(const ScriptFunction& function, const ScriptFunction& target);
