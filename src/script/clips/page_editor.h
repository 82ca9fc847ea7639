// For a host that edits a page of icons: a clip with one child for each name in an Array.
//
// An entry that is no text, or whose clip is missing, is passed over.
//
// The player calls none of this.

#pragma once

#include <cstdint>
#include <span>

#include "script/values/value.h"

struct ScriptEngine;

// Arguments: the names; an object with the `_x` of the four columns; the page; a number. Names
// below that number get the symbol "icon_" + name, all others an empty clip. The variable
// "mc_height" is told how high the page has become.
void q5_script2CMakePage(ScriptEngine& engine, std::span<const ScriptValue> arguments);

// Arguments: the names; the page. Removes the clips whose "checkFlag" is true, with their names.
void q5_script2COKBtnClick(ScriptEngine& engine, std::span<const ScriptValue> arguments);

// The same arguments. Removes all clips and leaves the names. Always 1.
int32_t q5_script2CClearPageInfoAdd(ScriptEngine& engine, std::span<const ScriptValue> arguments);
