// The property `filters`: an Array of PerspectiveFilter objects. The clip keeps only their corners,
// so each reading gives new objects.

#pragma once

#include <array>

#include "script/values/value.h"

struct Actor;
struct ScriptEngine;

// The members of a PerspectiveFilter that hold its Points, in the order of its constructor.
inline constexpr std::array kFilterCorners = {"topLeft", "bottomLeft", "topRight", "bottomRight"};

// A Point as filters have them: x and y are whole pixels, as texts.
ScriptValue make_filter_corner(ScriptEngine& engine, int32_t x, int32_t y);

ScriptValue q5_scriptGetFilters(ScriptEngine& engine, Actor& actor);

// Whatever the value is, the earlier filters go. Null also ends the caching of the clip.
void q5_scriptSetFilters(ScriptEngine& engine, Actor& actor, const ScriptValue& value);
