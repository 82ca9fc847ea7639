// Objects that listen: to Key, Mouse, Stage, Selection and the IME, or to a text field. A list
// holds each of them once, in the order in which they came.

#pragma once

#include <span>

#include "script/script_engine.h"

void q5_eventListenerAdd(ScriptEngine& engine, ScriptObject& object, ListenerKind kind);

// False when the object was not listening.
bool q5_eventListenerRemove(ScriptEngine& engine, const ScriptObject& object, ListenerKind kind);

// Queues a call of the method on each listener that has or inherits one.
void q5_eventProcess_Util_CallMethod(ScriptEngine& engine, std::span<const ScriptValue> listeners,
                                     const ScriptName& method,
                                     std::span<const ScriptValue> arguments = {});
