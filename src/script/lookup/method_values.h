// Built-in methods and global functions that are read as values, such as `clip.gotoAndStop`.

#pragma once

#include "script/values/value.h"

struct ScriptEngine;

// A function that calls the method on the object; undefined when the object's class has no such
// method for the movie's SWF version, and no global function has the name either.
ScriptValue validate_member(ScriptEngine& engine, const ScriptValue& object,
                            const ScriptName& name);

// A global function as a value; undefined for any other name.
ScriptValue make_global_function_value(ScriptEngine& engine, const ScriptName& name);
