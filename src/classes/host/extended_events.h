// Events of the host's own, such as touch gestures, for the scripts that listen to them.

#pragma once

#include <span>

#include "base/memory.h"

struct ScriptEngine;

// The first text names the event, the others are its arguments. True when a listener's handler was
// queued.
bool q5_scriptSendExtendedEvent(ScriptEngine& engine, std::span<const String> texts);
