// The record behind ScriptEngine. Only the files of script/ see it; all others use script_engine.h.

#pragma once

#include "base/memory.h"
#include "display/tree/actor_pool.h"
#include "j3/engine/context.h"
#include "script/class_table.h"
#include "script/objects/class_registry.h"
#include "script/objects/script_object.h"
#include "script/run/script_run.h"
#include "script/script_engine.h"
#include "script/values/random_numbers.h"

// Members end from the last to the first, and each holds values that need those before it.
struct ScriptEngine {
    explicit ScriptEngine(VgI& bridge);
    ~ScriptEngine();
    ScriptEngine(const ScriptEngine&) = delete;
    ScriptEngine& operator=(const ScriptEngine&) = delete;

    VgI& vgi;
    uint8_t movie_version;  // of the main movie
    Owned<J3Context> j3;

    ClassTable classes;
    Vector<ScriptName> event_names;
    Vector<ScriptName> property_names;
    ScriptHeap heap;
    ScriptValue global;
    ClassRegistry registered_classes;

    // Whether a getter or setter was made for an element of an Array. All others are told by the
    // meaning of their names.
    bool has_numbered_accessors = false;

    EngineServices services;
    RandomState random;
    ScriptRun run;
};
