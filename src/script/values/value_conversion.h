// What values become where another kind is asked for.
//
// Below SWF 7 undefined becomes "" as a text, and a text is true when it is a number other than 0.

#pragma once

#include <cstdint>
#include <span>

#include "base/numbers.h"
#include "base/rectangles.h"
#include "script/values/value.h"

struct ScriptEngine;

bool convert_other_to_boolean(const ScriptValue& value, uint8_t swf_version);
inline bool convert_variable_to_program_boolean(const ScriptValue& value, uint8_t swf_version)
{
    return value.is_true() || (!value.is_false() && convert_other_to_boolean(value, swf_version));
}

// A number, NaN or an infinity.
ScriptValue convert_variable_to_number(const ScriptValue& value);

// Numbers as a C++ double: what cannot be read is 0, a Date is its time.
double convert_other_to_double(const ScriptValue& value);
inline double convert_variable_to_double(const ScriptValue& value)
{
    return value.is_number() ? value.number() : convert_other_to_double(value);
}

// The value as a number without its fraction.
template <class Integer = int32_t>
Integer convert_variable_to_integer(const ScriptValue& value)
{
    return to_integer<Integer>(convert_variable_to_double(value));
}

ScriptString convert_variable_to_string(ScriptEngine& engine, const ScriptValue& value);

// The member that a value names between brackets.
ScriptName convert_variable_to_name(ScriptEngine& engine, const ScriptValue& value);

// The method toString, whose argument can be a radix; undefined for null and undefined.
ScriptValue q5_variabletoString(ScriptEngine& engine, const ScriptValue& value,
                                std::span<const ScriptValue> arguments);

// The method valueOf.
ScriptValue method_value_of(ScriptEngine& engine, const ScriptValue& value);

// ---- Rectangle objects; false for any other value

// Whole pixels, rounded toward zero. A negative size is 0.
struct PixelRectangle {
    int16_t x = 0, y = 0;
    uint16_t width = 0, height = 0;
};
bool q5_scriptRectangleGetRect(const ScriptValue& value, PixelRectangle& rectangle);

// 1/32 pixel. Scripts get the nearest twentieth of a pixel.
bool q5_scriptRectangleGetVsRect(const ScriptValue& value, vsrect2& rectangle);
bool q5_scriptRectangleSetVsRect(const ScriptValue& value, const vsrect2& rectangle);

// ---- The player calls none of this

// In whole pixels.
bool q5_scriptRectangleSetRect(const ScriptValue& value, const PixelRectangle& rectangle);
