// What a for..in loop goes through.

#pragma once

#include "base/memory.h"
#include "script/values/value.h"

struct MemberOwner;
struct ScriptEngine;

// The names of an object or function, as texts and each once: its own, oldest first, then those
// along `__proto__`. Buttons, text fields and text formats have fixed lists, and a built-in class
// can have its own way.
Vector<ScriptValue> q5_scriptEnumerate(ScriptEngine& engine, MemberOwner& owner);
