// Variables of clips for the host and for text fields.
//
// They can be named by a path, as in scripts. It begins at the given actor, or at the nearest clip
// above it.

#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "script/values/value.h"

struct Actor;
struct ScriptEngine;
struct ScriptObject;
struct ScriptVariable;

// ---- Reading

// The stored variable, own or inherited; null for none.
struct FoundVariable {
    ScriptVariable* variable = nullptr;
    bool is_of_clip = false;  // no path and no prototype has led to it
};
FoundVariable find_stored_variable(ScriptEngine& engine, Actor& actor, std::string_view path);

// ---- Writing; a path that leads nowhere stores nothing

void q5_setVariableValue(ScriptEngine& engine, ScriptObject& object, std::string_view path,
                         const ScriptValue& value);
void q5_scriptSetSpriteVariableValue(ScriptEngine& engine, Actor& actor, std::string_view path,
                                     const ScriptValue& value);

// ---- Texts of the host, which are in UTF-8

// As scripts have them: below SWF 6 in the local code page.
String text_from_host(ScriptEngine& engine, std::string_view text);

// These two set a variable. An empty target is the current clip. kSuccess, or 2 when the setter of
// a member that was there has taken it; kNoTarget when there is no such target.

int32_t q5_scriptSetSpriteVariableValue2(ScriptEngine& engine, std::string_view target,
                                         std::string_view path, std::string_view value);

// Splits the value at the separator into a new Array; stores the text as it is when the separator
// is 0.
int32_t q5_scriptSetSpriteVariableValue2Ex(ScriptEngine& engine, std::string_view path,
                                           std::string_view value, std::string_view target,
                                           char separator);

// Sets the variables that the host gave before there were scripts, newest first. One whose target
// does not exist is logged and left out.
int32_t q5_scriptEngine_Util_setFlashVar(ScriptEngine& engine);

// ---- The player calls none of this

std::optional<ScriptValue> q5_findVariableValue(ScriptEngine& engine, ScriptObject& object,
                                                std::string_view path);

// The text of a variable; nothing for undefined and functions, and
// - for NaN here,
std::optional<ScriptString> q5_scriptGetSpriteVariableValue(ScriptEngine& engine, Actor& actor,
                                                            std::string_view path);
// - for nothing else here,
std::optional<ScriptString> q5_scriptGetSpriteVariableValueWithNan(ScriptEngine& engine,
                                                                   Actor& actor,
                                                                   std::string_view path);
// - for objects here.
std::optional<ScriptString> q5_scriptGetSpriteVariableValue2(ScriptEngine& engine, Actor& actor,
                                                             std::string_view path);
