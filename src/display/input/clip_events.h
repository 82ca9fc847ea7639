// What happens to an actor becomes work for the scripts here: first the clip actions that the movie
// gave the actor, then the handler function of its script object. Nothing runs before the script
// engine's next turn, and nothing happens to an actor that nobody listens to.

#pragma once

#include <cstdint>
#include <string_view>

#include "content/characters/clip_action_block.h"

struct Actor;
struct EventQueue;
struct PlayerEvent;
struct VgI;

enum class ClipEventId : uint32_t {
    none = 0,
    data = 1,
    load = 2,
    unload = 3,
    enter_frame = 4,
    drag_over = 5,
    drag_out = 6,
    press = 7,
    release = 8,
    release_outside = 9,
    roll_out = 10,
    roll_over = 11,
    mouse_down = 12,
    mouse_move = 13,
    mouse_up = 14,
    key_down = 15,
    key_up = 16,
    kill_focus = 17,
    set_focus = 18,
    changed = 19,
    scroller = 20,
    construct = 40,
    initialize = 41,
};

// What the display list and the loaders report.
enum class ActorEventId : uint32_t {
    load = 7,
    enter_frame = 8,
    unload = 9,
    initialize = 12,
    data = 13,
    construct = 15,
    changed = 48,
    scroller = 49,
};

// ---- Once a tick, before the timelines advance: routes all queued input and runs the scripts. 1,
// or the negative code of what ended the run.
int32_t q5_eventProcess_ExternalEvent(VgI& vgi, EventQueue& queue);

// ---- Raising events

void q5_eventProcess_InternalEvent(VgI& vgi, Actor& actor, ActorEventId event);

// The clip's load event is due when the scheduler gets to it, and no longer pending.
void q5_eventProcess_Util_PushLoadEvent(VgI& vgi, Actor& actor);

// Queues one event. `cause` is the input behind it, or null.
void q5_eventProcess_Util_PushEvent(VgI& vgi, Actor& actor, const PlayerEvent* cause,
                                    ClipEventId event);

// ---- Who listens

enum class ListenerMode : uint32_t { clip_actions = 1, handlers = 2, both = 3 };
bool q5_eventProcess_Util_HasListener(VgI& vgi, const Actor& actor, uint32_t event_flags,
                                      ListenerMode mode);

// The flag of an event, 0 for none.
uint32_t clip_event_flag(ClipEventId event);

// The name of its handler function, such as "onPress"; empty for events without one. They are the
// events 1 to kLastHandlerEvent.
std::string_view clip_event_handler(ClipEventId event);
inline constexpr uint32_t kLastHandlerEvent = uint32_t(ClipEventId::scroller);
