// Objects that are a few numbers under fixed names, such as a Rectangle. The numbers are plain
// members of the object itself, and one that is missing reads as 0.

#pragma once

#include <array>
#include <span>

#include "script/class_table.h"
#include "script/objects/script_object.h"

double get_number(const ScriptObject& object, const ScriptName& name);

template <size_t count>
std::array<double, count> get_numbers(const ScriptObject& object,
                                      const std::array<ScriptName, count>& names)
{
    std::array<double, count> numbers;
    for (size_t i = 0; i < count; ++i) numbers[i] = get_number(object, names[i]);
    return numbers;
}

// Both store in the order of the names, as far as names and numbers go.
void set_numbers(ScriptObject& object, std::span<const ScriptName> names,
                 std::span<const double> numbers);
void set_converted_numbers(ScriptObject& object, std::span<const ScriptName> names,
                           std::span<const ScriptValue> values);

// What a script assigns to one of the names becomes a number. Other names are declined.
MemberStore set_if_number_member(ScriptObject& object, std::span<const ScriptName> names,
                                 const ScriptName& name, const ScriptValue& value);

// Such as "(x=1, y=2)", with a label for each name.
ScriptString text_of_members(ScriptEngine& engine, const ScriptObject& object,
                             std::span<const ScriptName> names, std::span<const ScriptName> labels);
