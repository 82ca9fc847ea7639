// The last that a movie does before something else takes its place.

#pragma once

struct Actor;
struct ScriptEngine;

// Runs the unload handlers of all that the clip shows, at once and while everything is still there.
// They may do anything, also remove the clip. Whoever calls this empties the clip next.
void run_unload_handlers(ScriptEngine& engine, Actor& clip);
