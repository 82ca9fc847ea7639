// Once a tick: queued input goes to whoever handles its kind. No script runs before all of it is
// through, so handlers see pointer and keys as the last event has left them.

#include "base/results.h"
#include "display/input/clip_events.h"
#include "display/input/event_queue.h"
#include "display/input/keyboard.h"
#include "display/input/mouse_events.h"
#include "display/tree/actor_pool.h"
#include "display/upward_calls.h"

namespace {

int32_t q5_eventProcess_ExternalEvent_ClassifyEventType(VgI& vgi, const PlayerEvent& event)
{
    switch (event.type) {
        case PlayerEventType::mouse_down:
        case PlayerEventType::mouse_up:
        case PlayerEventType::mouse_move:
        case PlayerEventType::mouse_position:
            return q5_eventProcess_MouseEvent(vgi, event);
        case PlayerEventType::key_down:
        case PlayerEventType::key_up:
        case PlayerEventType::focus_previous:
        case PlayerEventType::focus_next:
            return q5_eventProcess_KeyBoardEvent(vgi, event);
        case PlayerEventType::ime:
            tell_listeners(*vgi.actor_pool, event);
            break;
        case PlayerEventType::timer:  // the timers have their turn in every tick
        case PlayerEventType::none:
            break;
    }
    return kSuccess;
}

}  // namespace

int32_t q5_eventProcess_ExternalEvent(VgI& vgi, EventQueue& queue)
{
    PlayerEvent event;
    while (q5_eventQueuePop(queue, event)) {
        const int32_t result = q5_eventProcess_ExternalEvent_ClassifyEventType(vgi, event);
        if (result != kSuccess) return result;
    }
    return kSuccess;
}
