// Making objects by the name of their class.

#pragma once

#include "script/values/value.h"

struct ScriptEngine;
struct ScriptRun;

// The object on which the constructor of that name is then to run.
ScriptValue make_object_for(ScriptEngine& engine, ScriptFunction& constructor,
                            const ScriptName& name);

// Takes the name and the arguments from the stack and leaves the object there, at once or when its
// constructor is through.
void new_object(ScriptRun& run);
