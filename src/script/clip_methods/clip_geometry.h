// The MovieClip methods that measure clips and carry points between their coordinates.

#pragma once

#include "script/calls/method_handler.h"

// getBounds and getRect: {xMin, xMax, yMin, yMax} in the coordinates of another clip, or of its
// own.
CallResult get_bounds(ScriptEngine& engine, const ScriptValue& object,
                      std::span<const ScriptValue> arguments, ScriptValue& result);

// Rewrite the x and y of a point. They round differently, so they are no exact inverses.
CallResult local_to_global(ScriptEngine& engine, const ScriptValue& object,
                           std::span<const ScriptValue> arguments, ScriptValue& result);
CallResult global_to_local(ScriptEngine& engine, const ScriptValue& object,
                           std::span<const ScriptValue> arguments, ScriptValue& result);
