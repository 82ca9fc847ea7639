// Where the names in running code lead.
//
// A plain name is looked for in the locals of the call, in the scopes around the definition of its
// function, and in the current clip. A path such as "a.b", "../a:b" or "_global.b" is walked step
// by step from the current clip. Before a dot its first name can also be `this` or a variable of
// the call; before "/" and ":" it is that of a clip.

#pragma once

#include <optional>
#include <string_view>

#include "script/objects/property_table.h"
#include "script/values/value.h"

struct Actor;
struct ScriptEngine;
struct ScriptFunction;

// The object that a path leads to, and the name that is left.
struct PathTarget {
    ScriptValue object;
    ScriptName name;
};

// Nothing when a step leads nowhere. `start` is the object where the path begins.
std::optional<PathTarget> resolve_variable(ScriptEngine& engine, std::string_view path,
                                           ScriptValue start);

// The same for a path in the running code, which begins there or at the current clip.
std::optional<PathTarget> resolve_path(ScriptEngine& engine, std::string_view path);

// The whole search for the running code; null when the name leads nowhere. A removed clip in the
// variable has been replaced by its successor, as after all look-ups of this file.
ScriptVariable* find_variable(ScriptEngine& engine, const ScriptName& name);

// The same for a plain name, without what the clip inherits: these variables can be assigned to.
ScriptVariable* find_own_variable(ScriptEngine& engine, const ScriptName& name);

// A name or path as seen from a clip, or from the main movie for none. Locals do not count.
ScriptVariable* find_variable_in_sprite_restrict(ScriptEngine& engine, Actor* clip,
                                                 const ScriptName& name);

// A class by its packages, such as "com.shop.Cart"; null when there is none.
ScriptFunction* findUserDefinedClassByFullName(ScriptEngine& engine, std::string_view name);
