// A clip that a load is meant for. When the clip has gone by the time the load goes on, it is meant
// for the one that has since been placed under the same path.

#pragma once

#include "display/tree/actor_ref.h"
#include "script/values/script_string.h"

struct ScriptEngine;

struct ClipAddress {
    ActorRef actor;
    ScriptString path;
};

ClipAddress address_of(ScriptEngine& engine, Actor& clip);

// Null when there is none on the stage.
Actor* find_clip(ScriptEngine& engine, const ClipAddress& address);
