// Events of the host's own, such as touch gestures, for the scripts that listen to them.
//
// Each name of an event has a channel with its listeners, which comes to be when a script first
// asks for it:
//
//     ExtendedEvents.TouchEvent.addListener({onEvent: function(gesture, direction) {...}});

#pragma once

#include <span>
#include <string_view>

#include "base/memory.h"
#include "script/class_table.h"

extern const ClassRow extended_events_row;
extern const ClassRow extended_event_channel_row;

// The first text names the event, the others are the arguments of `onEvent`. The name "UPDATE"
// means the last channel whose event found a listener with `onUpdate`, and that handler gets the
// others as one Array. True when a handler was queued.
//
// `target` is the path of an object that has "ExtendedEvents" in place of `_global`. An argument
// that holds the separator becomes an Array of its pieces.
bool q5_scriptSendExtendedEvent(ScriptEngine& engine, std::span<const String> texts,
                                std::string_view target = {}, char separator = 0);
