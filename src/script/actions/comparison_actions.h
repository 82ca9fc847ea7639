// Whether two values are the same for scripts.

#pragma once

#include "script/values/value.h"

// The operator ==: a number equals its text, and numbers that lie close together are equal.
bool q5_isVariablesEqual(const ScriptValue& value1, const ScriptValue& value2);

// The operator ===: only values of the same kind can be equal.
bool is_strictly_equal(const ScriptValue& value1, const ScriptValue& value2);
