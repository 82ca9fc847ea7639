// The texts of one constant-pool record, which push actions name by their number.

#pragma once

#include "base/memory.h"
#include "script/values/script_string.h"

struct ConstantPool {
    Vector<ScriptString> strings;  // each the text of a name
};
