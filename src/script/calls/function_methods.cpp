#include "script/calls/function_methods.h"

#include <algorithm>

#include "script/calls/method_dispatch.h"
#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/objects/array_access.h"
#include "script/objects/script_function.h"
#include "script/run/scheduler.h"
#include "script/values/known_names.h"

namespace {

const ScriptName kCall = ScriptName::constant("call");
const ScriptName kApply = ScriptName::constant("apply");

CallResult queue_on(ScriptEngine& engine, ScriptFunction& function, const ScriptValue& acting,
                    std::span<const ScriptValue> arguments, ScriptValue& result)
{
    if (function.kind != FunctionKind::script) {
        return call_native_function(engine, function, arguments, result);
    }
    if (acting.is_undefined()) {
        q5_insertFuncByteCode(engine, RunWhen::as_call, ActionListKind::function, &function, {},
                              engine.run.running->current_clip, arguments);
    } else {
        const ActionListKind kind =
            acting.is_function() ? ActionListKind::on_function : ActionListKind::callback;
        q5_insertFuncByteCode(engine, RunWhen::as_call, kind, &function, acting, {}, arguments);
    }
    return CallResult::queued;
}

// Members that all functions inherit from Function.prototype.
ScriptFunction* shared_function(ScriptEngine& engine, const ScriptName& name)
{
    const ScriptValue class_object = get_member(global_object(engine), "Function");
    if (!class_object.is_object()) return nullptr;
    const ScriptValue prototype = get_member(*class_object.object(), names::prototype);
    return prototype.is_object() ? get_member(*prototype.object(), name).function() : nullptr;
}

// The `this` that `call` and `apply` give a function; undefined for none.
ScriptValue given_this(ScriptEngine& engine, std::span<const ScriptValue> arguments, bool is_apply)
{
    if (arguments.empty()) return {};
    const ScriptValue& value = arguments[0];
    if (value.is_object() || value.is_function()) return value;
    if (value.is_undefined() || value.is_null()) return is_apply ? ScriptValue() : engine.global;
    if (value.is_string()) return construct_object(engine, ObjectType::string, arguments.first(1));
    const ObjectType type = value.is_boolean() ? ObjectType::boolean : ObjectType::number;
    return construct_object(engine, type, arguments.first(1));
}

Vector<ScriptValue> given_arguments(std::span<const ScriptValue> arguments, bool is_apply)
{
    if (arguments.empty()) return {};
    if (!is_apply) return {arguments.begin() + 1, arguments.end()};
    const ScriptObject* const array = arguments.size() > 1 ? arguments[1].object() : nullptr;
    if (!array || array->type != ObjectType::array) return {};
    return get_elements(*array, 0, std::min<uint32_t>(array_length(*array), UINT16_MAX));
}

// Class objects, `_global` among them, and what stands for something else keep their class.
bool may_become(const ScriptObject& object, ObjectType type)
{
    if (object.type == type) return true;
    return object.type < ObjectType::array_class && object.type != ObjectType::removed_clip &&
           std::holds_alternative<std::monostate>(object.native);
}

// A class object makes the given object one of its own.
CallResult construct_on(ScriptEngine& engine, const ScriptObject& class_object,
                        const ScriptValue& acting, std::span<const ScriptValue> arguments)
{
    const ObjectType type = instance_class_of(class_object.type);
    if (!acting.is_object() || !may_become(*acting.object(), type)) return CallResult::done;
    acting.object()->type = type;
    const ConstructResult made = q5_initializeNewObject(engine, *acting.object(), arguments);
    return made == ConstructResult::refused ? CallResult::refused : CallResult::done;
}

}  // namespace

CallResult q5_callFunctionMethod(ScriptEngine& engine, const ScriptValue& target,
                                 const ScriptName& name, std::span<const ScriptValue> arguments,
                                 ScriptValue& result)
{
    ScriptFunction* const function = target.function();
    ScriptFunction* member = function ? get_member(*function, name).function() : nullptr;
    if (!member) member = shared_function(engine, name);
    if (member) return queue_on(engine, *member, target, arguments, result);

    const bool is_apply = name == kApply;
    if (!is_apply && name != kCall) {
        return call_function_of_getter(engine, target, name, arguments) ? CallResult::queued
                                                                        : CallResult::unknown_name;
    }
    const ScriptValue acting = given_this(engine, arguments, is_apply);
    const Vector<ScriptValue> passed_on = given_arguments(arguments, is_apply);
    if (!function && is_math_function(target.object()->type)) {
        return q5_callMathMethod(engine, target.object()->type, passed_on, result);
    }
    if (!function) return construct_on(engine, *target.object(), acting, passed_on);
    if (function->kind == FunctionKind::method && acting.is_object()) {
        return call_built_in_method(engine, acting, function->name, passed_on, result);
    }
    return queue_on(engine, *function, acting, passed_on, result);
}

CallResult q5_callMathMethod(ScriptEngine& engine, ObjectType function,
                             std::span<const ScriptValue> arguments, ScriptValue& result)
{
    if (!is_math_function(function)) return CallResult::done;
    const uint32_t place = uint32_t(function) - uint32_t(ObjectType::math_abs);
    const ClassRow& math = *engine.classes.find(ObjectType::math_class);
    return math.methods[place].call(engine, {}, arguments, result);
}
