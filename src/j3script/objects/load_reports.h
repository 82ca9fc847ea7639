// Tells scripts that a scene or the picture of a material has loaded. The handler is a member of
// the wrapper. It runs in its turn, on the main movie, with the wrapper as its argument.

#pragma once

#include <cstdint>
#include <span>

#include "script/values/value.h"

struct J3Material;
struct J3Scene;
struct ScriptEngine;

// All are true when there was a script function to queue.
bool J3s_insertFunc(ScriptEngine& engine, const ScriptValue& object, const ScriptName& name,
                    std::span<const ScriptValue> arguments);

bool J3a_Scene3D_OnLoadInit(ScriptEngine& engine, J3Scene& scene);

// ---- The player calls none of this

bool J3a_Material3D_OnLoadInit(ScriptEngine& engine, J3Material& material);
bool J3a_Material3D_OnLoadError(ScriptEngine& engine, J3Material& material);

// Loads some of the pictures that wait, unless the frame has taken too many milliseconds, and
// reports to the materials that are registered for them.
void q5_j3CountFrame(ScriptEngine& engine, int32_t elapsed);
