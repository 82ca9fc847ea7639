// What happens to an actor becomes work for the scripts here: first the clip actions that the movie
// gave the actor, then the handler function of its script object. Nothing runs before the script
// engine's next turn, and nothing happens to an actor that nobody listens to.

#pragma once

#include <cstdint>
#include <string_view>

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

// The clip-event mask of SWF files, and above it the bits of the engine's own events.
struct ClipEventFlags {
    enum : uint32_t {
        load = 0x1,
        enter_frame = 0x2,
        unload = 0x4,
        mouse_move = 0x8,
        mouse_down = 0x10,
        mouse_up = 0x20,
        key_down = 0x40,
        key_up = 0x80,
        data = 0x100,
        initialize = 0x200,
        press = 0x400,
        release = 0x800,
        release_outside = 0x1000,
        roll_over = 0x2000,
        roll_out = 0x4000,
        drag_over = 0x8000,
        drag_out = 0x10000,
        key_press = 0x20000,
        construct = 0x40000,
        set_focus = 0x100000,
        kill_focus = 0x200000,
        changed = 0x400000,
        scroller = 0x800000,
    };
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

// The event flags of a button action, from its condition word (BUTTONCONDACTION). Bits 9 to 15 of
// the word are the key of a key press.
uint32_t q5_eventProcess_Util_ConvertEventFlag(uint16_t condition);
