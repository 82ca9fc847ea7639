// Which class the clips of an exported symbol belong to (Object.registerClass).
//
// Movies that know nothing of each other may use a name for different symbols. So each finds its
// own classes first, and then the one that was registered last.

#pragma once

#include <string_view>

#include "base/memory.h"
#include "display/tree/stage_movie.h"
#include "script/values/value.h"

struct RegisteredClass {
    Shared<StageMovie> movie;  // whose code has registered it
    ScriptValue function;      // null: its clips have no class
};

struct ClassRegistry {
    Map<String, Vector<RegisteredClass>> classes;  // by the name of the symbol; the newest last
};

// Replaces the movie's class of the name, and those of movies that are over.
void q5_vgRegisterClass(ClassRegistry& registry, std::string_view name, Shared<StageMovie> movie,
                        ScriptValue class_function);

// The class for a symbol of the movie, or null.
ScriptFunction* q5_actorPoolFindRegisterClass(const ClassRegistry& registry, std::string_view name,
                                              const StageMovie& movie);
