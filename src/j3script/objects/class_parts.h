// What the rows of all 3D classes are made of.
//
// A method is a function of its engine object and its arguments. It gives the script's result, an
// engine object whose wrapper that is, or nothing. A constructor gives the new engine object.
//
//     void J3i_Light3D_SetIntensity(J3Light& light, CallArguments& arguments);
//
//     constexpr ClassMethod kMethods[] = {method_3d<J3i_Light3D_SetIntensity>("setIntensity")};
//     const ClassRow light_3d_row = row_3d<J3i_Light3D_Create>(ObjectType::light_3d, kMethods);

#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <type_traits>

#include "j3script/objects/call_arguments.h"
#include "j3script/objects/wrapper_lives.h"
#include "script/class_table.h"
#include "script/objects/array_access.h"

// ---- Methods

template <class Object, class Result>
CallResult call_3d_method(Result (*function)(Object&, CallArguments&), const ScriptValue& self,
                          CallArguments arguments, ScriptValue& result)
{
    Object* const object = engine_object_of<Object>(self);
    if (!object) return CallResult::done;
    if constexpr (std::is_void_v<Result>) {
        function(*object, arguments);
    } else if constexpr (std::is_pointer_v<Result>) {
        result = wrapper_of(arguments.engine, function(*object, arguments));
    } else {
        result = function(*object, arguments);
    }
    return CallResult::done;
}

// None of them can be read as a value.
template <auto function>
constexpr ClassMethod method_3d(const char* name)
{
    const Method call = [](ScriptEngine& engine, const ScriptValue& self,
                           std::span<const ScriptValue> arguments, ScriptValue& result) {
        return call_3d_method(function, self, {engine, arguments}, result);
    };
    return {name, call, kNotReadable};
}

// For classes whose methods stand in several tables. Those of other files must be constinit.
template <size_t... counts>
constexpr auto joined(const ClassMethod (&... tables)[counts])
{
    std::array<ClassMethod, (counts + ...)> all = {};
    auto end = all.begin();
    ((end = std::ranges::copy(tables, end).out), ...);
    return all;
}

// getName and toString.
template <class Object>
ScriptValue name_of(Object& object, CallArguments&)
{
    return object.name.view();
}

// The getter of a field that scripts take as it is.
template <class Object, auto field>
ScriptValue field_of(Object& object, CallArguments&)
{
    return object.*field;
}

// A value that is there already marks nothing, so that a still scene stays still.
template <class Object, class Field>
void change(Object& object, Field& field, const std::type_identity_t<Field>& value)
{
    if (field == value) return;
    field = value;
    mark_changed(object);
}

// ---- Rows

// A call of a name that the class does not know gives undefined, and that is all.
inline CallResult q5_j3debug_invalidfunc(ScriptEngine&, const ScriptValue&, const ScriptName&,
                                         std::span<const ScriptValue>, ScriptValue&)
{
    return CallResult::done;
}

template <auto create>
ConstructResult construct_3d(ScriptEngine& engine, ScriptObject& wrapper,
                             std::span<const ScriptValue> values)
{
    CallArguments arguments(engine, values);
    if constexpr (std::is_invocable_v<decltype(create), CallArguments&>) {
        pair_objects(wrapper, create(arguments).get());
    } else {
        create(wrapper, arguments);  // it does the pairing itself
    }
    return ConstructResult::done;
}

template <auto create>
constexpr ClassRow row_3d(ObjectType type, std::span<const ClassMethod> methods,
                          MethodHandler other_names = q5_j3debug_invalidfunc)
{
    return {.type = type,
            .construct = construct_3d<create>,
            .methods = methods,
            .methods_in_any_case = true,
            .call_method = other_names,
            .is_at_work = is_wrapper_at_work,
            .found_through = wrappers_found_through};
}

// ---- Results

// An Array with the name of each member.
template <class Members, class NameOf>
ScriptValue array_of_names(ScriptEngine& engine, const Members& members, NameOf name_of_member)
{
    ScriptValue array = make_array(engine);
    for (const auto& member : members) {
        append_element(*array.object(), std::invoke(name_of_member, member).view());
    }
    return array;
}
