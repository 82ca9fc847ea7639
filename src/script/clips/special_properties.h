// Properties of clips and text fields that need more than a conversion, and the way of all
// properties to and from the display list.

#pragma once

#include <optional>

#include "display/script_ops/clip_properties.h"
#include "script/values/value.h"

struct Actor;
struct ScriptEngine;

struct SpecialProperty {
    PropertyType id;
    ScriptValue (*get)(ScriptEngine& engine, Actor& actor);
    void (*set)(ScriptEngine& engine, Actor& actor, const ScriptValue& value);
};

// Only for the properties that have one.
const SpecialProperty& special_property(PropertyType id);

// ---- To and from the display list

double read_number(ScriptEngine& engine, Actor& actor, PropertyType id);
// Undefined where there is no text.
ScriptValue read_text(ScriptEngine& engine, Actor& actor, PropertyType id);

// Nothing changes nothing.
void write_number(ScriptEngine& engine, Actor& actor, PropertyType id,
                  std::optional<double> number);
void write_text(ScriptEngine& engine, Actor& actor, PropertyType id, const ScriptString& text);

// The number that a value stands for: itself, or what a text says.
std::optional<double> number_in(const ScriptValue& value);
