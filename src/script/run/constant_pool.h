// The texts of one constant-pool record, which push actions name by their number.

#pragma once

#include "base/memory.h"
#include "script/values/value.h"

struct ConstantPool {
    Vector<ScriptValue> strings;  // interned
};
