#include "script/calls/method_dispatch.h"

#include "script/calls/common_methods.h"
#include "script/calls/global_functions.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/objects/script_function.h"
#include "script/run/scheduler.h"
#include "script/values/known_names.h"

namespace {

// What a method acts on: `super` stands for another object.
ScriptValue acting_object(const ScriptValue& object)
{
    const ScriptObject* const record = object.object();
    return record && record->real_this.is_object() ? record->real_this : object;
}

// Strings and numbers have the methods of their classes. Other values that are no objects have
// none.
ObjectType class_of(const ScriptValue& value)
{
    if (value.is_object()) return value.object()->type;
    if (value.is_string()) return ObjectType::string;
    return value.is_any_number() ? ObjectType::number : ObjectType::plain;
}

// A function among the members of an object or of its prototypes.
struct StoredMethod {
    ScriptValue function;
    ScriptObject* home = nullptr;  // the prototype that has it; null for the object itself
};

StoredMethod find_stored_method(ScriptObject& object, const ScriptName& name)
{
    for (ScriptObject& link : prototype_chain(&object)) {
        const ScriptVariable* const member = vhash_get(link.members, name);
        if (member) return {member->value, &link == &object ? nullptr : &link};
    }
    return {};
}

void queue_method(ScriptEngine& engine, const ScriptValue& object, const StoredMethod& method,
                  std::span<const ScriptValue> arguments)
{
    const ScriptValue acting = acting_object(object);
    const bool on_clip = is_clip(acting);
    const bool is_old = running_swf_version(engine) < 6;
    ActorRef clip;
    if (on_clip) {
        clip = actor_of(acting);
    } else if (is_old) {
        clip = engine.run.running->current_clip;
    }
    q5_insertFuncByteCode(engine, RunWhen::as_call,
                          on_clip && is_old ? ActionListKind::accessor : ActionListKind::callback,
                          method.function.function(), acting, clip, arguments, false, method.home);
}

}  // namespace

CallResult q5_callTopClasStaticMethod(ScriptEngine& engine, const ScriptValue& object,
                                      const ScriptName& name,
                                      std::span<const ScriptValue> arguments, ScriptValue& result)
{
    const ScriptValue acting = acting_object(object);
    const ObjectType type = class_of(acting);
    const ClassTable& classes = class_table_of(engine);
    const ClassMethod* const method =
        classes.find_method(type, name, name_rule(running_swf_version(engine)));
    if (method && method->call) return method->call(engine, acting, arguments, result);

    const ClassRow* const row = classes.find(type);
    if (!row || !row->call_method) return CallResult::unknown_name;
    return row->call_method(engine, acting, name, arguments, result);
}

CallResult q5_callObjectMethod(ScriptEngine& engine, const ScriptValue& object,
                               const ScriptName& name, std::span<const ScriptValue> arguments,
                               ScriptValue& result)
{
    if (!object.is_object()) {
        return q5_callTopClasStaticMethod(engine, object, name, arguments, result);
    }
    if (object.object() == engine.global.object()) {
        if (const Method global = gf_get_global_function(name)) {
            return global(engine, object, arguments, result);
        }
    }
    const StoredMethod method = find_stored_method(*object.object(), name);
    const ScriptFunction* const function = method.function.function();
    if (!function) return q5_callTopClasStaticMethod(engine, object, name, arguments, result);
    if (function->kind != FunctionKind::script) {
        return call_native_function(engine, *function, arguments, result);
    }
    queue_method(engine, object, method, arguments);
    return CallResult::queued;
}

CallResult call_built_in_method(ScriptEngine& engine, const ScriptValue& object,
                                const ScriptName& name, std::span<const ScriptValue> arguments,
                                ScriptValue& result)
{
    const CallResult call = q5_callTopClasStaticMethod(engine, object, name, arguments, result);
    if (call != CallResult::unknown_name) return call;
    return call_common_method(engine, object, name, arguments, result);
}

CallResult call_native_function(ScriptEngine& engine, const ScriptFunction& function,
                                std::span<const ScriptValue> arguments, ScriptValue& result)
{
    if (function.kind == FunctionKind::global) {
        const Method global = gf_get_global_function(function.name);
        return global ? global(engine, {}, arguments, result) : CallResult::unknown_name;
    }
    return call_built_in_method(engine, get_member(function, names::prototype), function.name,
                                arguments, result);
}
