#include "script/calls/method_dispatch.h"

#include "script/calls/common_methods.h"
#include "script/calls/global_functions.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/objects/script_function.h"
#include "script/run/call_frame.h"
#include "script/run/scheduler.h"
#include "script/values/known_names.h"

namespace {

// Strings and numbers have the methods of their classes. Other values that are no objects have
// none.
ObjectType class_of(const ScriptValue& value)
{
    if (value.is_object()) return value.object()->type;
    if (value.is_string()) return ObjectType::string;
    return value.is_any_number() ? ObjectType::number : ObjectType::plain;
}

}  // namespace

FunctionCall call_of_method(const ScriptRun& run, const ScriptValue& object,
                            const StoredMethod& method)
{
    const ScriptValue& acting = acting_object(object);
    FunctionCall call{ActionListKind::callback, *method.function, acting, {}, method.home};
    const bool is_old = run.running->swf_version < 6;
    if (is_clip(acting)) {
        call.clip = actor_of(acting);
        if (is_old) call.kind = ActionListKind::accessor;
    } else if (is_old) {
        call.clip = run.running->current_clip;
    }
    return call;
}

void push_call_result(ScriptRun& run, CallResult call, ScriptValue result)
{
    if (call == CallResult::queued) return;
    run.values.push(call == CallResult::done ? std::move(result) : ScriptValue());
}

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
    if (!method.function) {
        const CallResult call = q5_callTopClasStaticMethod(engine, object, name, arguments, result);
        const bool is_queued = call == CallResult::unknown_name &&
                               call_function_of_getter(engine, object, name, arguments);
        return is_queued ? CallResult::queued : call;
    }
    if (method.function->kind != FunctionKind::script) {
        const ScriptValue held = method.function;
        if (method.home) {
            // It is for all, as in MovieClip.prototype.oldStop = MovieClip.prototype.stop.
            const ScriptValue& acting = acting_object(object);
            const ClassMethod* const own = class_table_of(engine).find_method(
                class_of(acting), method.function->name, NameRule::exact);
            if (own && own->call) return own->call(engine, acting, arguments, result);
        }
        return call_native_function(engine, *method.function, arguments, result);
    }
    const FunctionCall call = call_of_method(engine.run, object, method);
    q5_insertFuncByteCode(engine, RunWhen::as_call, call.kind, method.function, call.this_value,
                          call.clip, arguments, false, call.home);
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
