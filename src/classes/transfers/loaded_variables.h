// The members of objects and clips as text that is sent, and loaded text as their members.

#pragma once

#include <optional>
#include <string_view>

#include "base/memory.h"
#include "classes/transfers/url_variables.h"
#include "script/upward_calls.h"

struct ScriptObject;

// The object's own members that are not undefined, in the bytes that others get, and the same as
// one text that is sent.
Vector<UrlVariable> variables_of(ScriptEngine& engine, const ScriptObject& object);
String vis_make_load_variables_send_data(ScriptEngine& engine, const ScriptObject& object);

// Those of the clip whose script runs; empty without a method.
String send_data_of_current_clip(ScriptEngine& engine, SendMethod method);

// Loaded bytes as the text that scripts get. None when they cannot be converted.
std::optional<String> text_of_loaded_bytes(ScriptEngine& engine, std::string_view bytes);

// Sets the variables of the bytes as own members. False when the bytes are no text.
bool q5_parseLoadedString(ScriptEngine& engine, ScriptObject& object, std::string_view bytes);
void q5_scriptLoadVariablesEnded(ScriptEngine& engine, Actor& clip, std::string_view bytes);
