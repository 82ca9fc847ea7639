// The methods by which clips load, unload and open addresses, and count their bytes.

#pragma once

#include <span>

#include "script/calls/method_handler.h"

struct Actor;

void open_url(ScriptEngine& engine, Actor& clip, std::span<const ScriptValue> arguments);
void load_movie(ScriptEngine& engine, Actor& clip, std::span<const ScriptValue> arguments);
void load_variables(ScriptEngine& engine, Actor& clip, std::span<const ScriptValue> arguments);
void unload_movie(ScriptEngine& engine, Actor& clip, std::span<const ScriptValue> arguments);

// 0 for a clip that is gone.
CallResult get_clip_bytes_loaded(ScriptEngine& engine, const ScriptValue& object,
                                 std::span<const ScriptValue> arguments, ScriptValue& result);
CallResult get_clip_bytes_total(ScriptEngine& engine, const ScriptValue& object,
                                std::span<const ScriptValue> arguments, ScriptValue& result);
