// Which class the clips of an exported symbol belong to (Object.registerClass).

#pragma once

#include <string_view>

#include "base/memory.h"
#include "script/values/value.h"

struct ClassRegistry {
    Map<String, ScriptValue> classes;  // functions, by the name of the symbol
};

// Replaces the class of the name; null takes it away.
void q5_vgRegisterClass(ClassRegistry& registry, std::string_view name,
                        ScriptFunction* class_function);

// The class, or null.
ScriptFunction* q5_actorPoolFindRegisterClass(const ClassRegistry& registry, std::string_view name);
