// Once a tick: queued input goes to whoever handles its kind.

#include "display/input/clip_events.h"
#include "display/input/event_queue.h"
#include "display/tree/actor_pool.h"

namespace {

int32_t handle_mouse(VgI& vgi, const PlayerEvent& event)
{
    ActorPool& pool = *vgi.actor_pool;
    pool.mouse_position = {int16_t(event.x), int16_t(event.y)};
    pool.mouse_position_fine = {event.x * kUnitsPerPixel, event.y * kUnitsPerPixel};
    return 1;
}

// Kinds without a handler are taken and have no effect.
int32_t handle_event(VgI& vgi, const PlayerEvent& event)
{
    switch (event.type) {
        case PlayerEventType::mouse_down:
        case PlayerEventType::mouse_up:
        case PlayerEventType::mouse_move:
        case PlayerEventType::mouse_position:
            return handle_mouse(vgi, event);
        default:
            return 1;
    }
}

}  // namespace

int32_t q5_eventProcess_ExternalEvent(VgI& vgi, EventQueue& queue)
{
    PlayerEvent event;
    while (q5_eventQueuePop(queue, event)) {
        const int32_t result = handle_event(vgi, event);
        if (result != 1) return result;
    }
    return 1;
}
