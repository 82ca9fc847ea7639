// The script engine of one player: its life, and what other subsystems ask of it.
//
// It starts with the player: the built-in classes, the objects under `_global`, the root and the
// main movie. It ends before the display list does.

#pragma once

#include <array>
#include <cstdint>

#include "base/memory.h"
#include "script/events/listeners.h"
#include "script/values/value.h"

struct Actor;
struct ExternalInterfaceCallbacks;
struct J3Context;
struct PlayerHandle;
struct RandomState;
struct ScriptEngine;
struct ScriptObject;
struct ScriptTimerList;
struct StageMovie;
struct VgI;

// ---- Life

// Puts a new engine into the player record and the tag parser, where all others find it from then
// on. Sets the variables that the host gave. False, with no engine left, when the 3D engine does
// not start.
bool q5_scriptEngineCreate(VgI& vgi);

// Runs the unload handlers, while everything that they use still exists.
void q5_scriptEnginePreDestroy(ScriptEngine& engine);

// Ends the engine of the player, if it has one.
void q5_scriptEngineDestroy(VgI& vgi);

// ---- The player around it

VgI& bridge_of(ScriptEngine& engine);
PlayerHandle& player_of(ScriptEngine& engine);
J3Context& j3_context_of(ScriptEngine& engine);

// ---- The running code

// Where names and paths begin; null when that clip is gone.
Actor* current_clip(ScriptEngine& engine);
// The clip that the code runs for, whatever target it has set since.
Actor* owner_clip(ScriptEngine& engine);
uint8_t running_swf_version(ScriptEngine& engine);
// The movie that the code works for: its own, and for the code of a class the one that uses it.
StageMovie& movie_at_work(ScriptEngine& engine);

// Whether the texts of that movie are UTF-8, not in the local code page.
bool is_utf8(ScriptEngine& engine);
// Bytes of others as a text of that movie, and a text of it as bytes for others (base/utf8.h).
String text_of_bytes(ScriptEngine& engine, std::string_view bytes);
String bytes_of_text(ScriptEngine& engine, std::string_view text);

// ---- Objects that always exist

ScriptObject& global_object(ScriptEngine& engine);
ScriptObject* root_object(ScriptEngine& engine);  // of the main movie; null while it is made

// ---- What the input, timers and built-in classes keep with the engine

struct EngineServices {
    std::array<ListenerList, 5> listeners;  // by ListenerKind
    Shared<ScriptTimerList> timers;
    Shared<ExternalInterfaceCallbacks> host_callbacks;

    std::array<uint8_t, 256> key_states = {};  // by key code
    uint32_t last_key = 0;                     // that went down or up, as in PlayerEvent
    double time_zone_offset = 0;               // milliseconds that turn local time into UTC
    uint32_t start_tick = 0;                   // of the monotonic clock, in milliseconds
    bool use_codepage = false;                 // System.useCodepage
    bool xml_ignore_white = false;             // of XML objects without their own
};

EngineServices& services_of(ScriptEngine& engine);
RandomState& random_state_of(ScriptEngine& engine);

inline ListenerList& listeners_of(ScriptEngine& engine, ListenerKind kind)
{
    return services_of(engine).listeners[size_t(kind)];
}
