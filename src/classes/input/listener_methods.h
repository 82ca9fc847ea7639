// addListener and removeListener, for the classes whose listeners the engine keeps.

#pragma once

#include "classes/method_arguments.h"
#include "script/script_engine.h"

template <ListenerKind kind>
void add_listener(const MethodCall& call)
{
    if (ScriptObject* const listener = call.arguments[0].object()) {
        q5_eventListenerAdd(call.engine, *listener, kind);
    }
}

// Tells whether the argument was a listener.
template <ListenerKind kind>
bool remove_listener(const MethodCall& call)
{
    const ScriptObject* const listener = call.arguments[0].object();
    return listener && q5_eventListenerRemove(call.engine, *listener, kind);
}

template <ListenerKind kind>
void remove_listener_silently(const MethodCall& call)
{
    remove_listener<kind>(call);
}
