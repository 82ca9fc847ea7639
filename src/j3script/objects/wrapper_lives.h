// What the search for rings has to know of wrappers.

#pragma once

#include "script/objects/script_object.h"

// A scene is, while a clip on the stage shows it; a material, while it has a load to report.
bool is_wrapper_at_work(ScriptEngine& engine, const ScriptObject& wrapper);

// The wrappers of all that scripts get when they ask the engine object for its models, lights,
// materials and so on. Whoever has a scene finds them again, with the members that they were given.
Vector<ScriptObject*> wrappers_found_through(const ScriptObject& wrapper);
