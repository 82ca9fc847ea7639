// A function comes into being when the running list meets its definition.

#pragma once

#include "script/values/value.h"

struct CodeBody;
struct ScriptRun;

// One that has a name also becomes a variable of that name.
ScriptValue define_function(ScriptRun& run, CodeBody& body);
