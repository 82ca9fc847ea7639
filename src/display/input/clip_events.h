// The events of actors, and who listens to them. Raising one only queues work for the scripts, and
// nothing happens to an actor that nobody listens to.

#pragma once

#include <cstdint>
#include <string_view>

#include "content/characters/button_payload.h"

struct Actor;
struct EventQueue;
struct VgI;
enum class PlayerEventType : uint32_t;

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
    load_when_due = 42,  // who listens to the load event is looked up only when its turn has come
    load_init = 43,      // for the MovieClipLoader that has brought the clip's movie, if one has
    key_press = 44,      // for the actions that wait for one key
    build = 45,          // the constructor of the clip's class, if it has one by now
    classes_when_due = 46,  // comes as the next one, once the frame's init actions have run
    classes = 47,           // a frame of the clip's movie has brought classes
};

// The events from 1 to this one have a handler function, such as "onPress".
inline constexpr uint32_t kLastHandlerEvent = uint32_t(ClipEventId::scroller);

struct ClipEventRow {
    uint32_t flag;
    std::string_view handler;  // empty: the event has no handler function
    bool has_clip_actions;
};

const ClipEventRow& clip_event_row(ClipEventId event);

// The event that all clips and listeners get of the pointer or a key.
ClipEventId clip_event_of(PlayerEventType input);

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

// ---- Once a tick, before the timelines advance: routes all queued input. kSuccess, or an error.
int32_t q5_eventProcess_ExternalEvent(VgI& vgi, EventQueue& queue);

// ---- Raising events

void q5_eventProcess_InternalEvent(VgI& vgi, Actor& actor, ActorEventId event);

// The clip's load event is due when the scheduler gets to it, and no longer pending.
void q5_eventProcess_Util_PushLoadEvent(VgI& vgi, Actor& actor);

// ---- Who listens

// The actions of a clip come with its placement, those of a button with its definition, which is
// held meanwhile.
struct ActorActions {
    Shared<ButtonPayload> button;
    const ClipActionBlock* block = nullptr;

    bool has_any(uint32_t event_flags) const
    {
        return block && block->all_event_flags & event_flags;
    }
};

ActorActions q5_eventProcess_Util_GetClipEvent(const VgI& vgi, const Actor& actor);

enum class ListenerMode : uint32_t { clip_actions = 1, handlers = 2, both = 3 };
bool q5_eventProcess_Util_HasListener(VgI& vgi, const Actor& actor, uint32_t event_flags,
                                      ListenerMode mode);

// Whether it listens to any of the events of a button, from a press to a roll-out.
bool acts_as_button(VgI& vgi, const Actor& actor);

// ---- The player calls none of this

// Whether an entry waits for the events of a button or a key press, by the size of its flags alone.
bool q5_clipActionHasButtonActions(const ClipActionBlock* actions);
