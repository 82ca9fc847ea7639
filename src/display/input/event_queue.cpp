#include "display/input/event_queue.h"

namespace {

bool is_mouse(PlayerEventType type)
{
    return type >= PlayerEventType::mouse_down && type <= PlayerEventType::mouse_position;
}

// Where the pointer is now makes an earlier place worthless.
bool is_place(PlayerEventType type)
{
    return type == PlayerEventType::mouse_move || type == PlayerEventType::mouse_position;
}

bool is_accepted(PlayerEventType type)
{
    switch (type) {
        case PlayerEventType::key_down:
        case PlayerEventType::key_up:
        case PlayerEventType::timer:
        case PlayerEventType::ime:
        case PlayerEventType::focus_previous:
        case PlayerEventType::focus_next:
            return true;
        default:
            return is_mouse(type);
    }
}

uint16_t slot_after(uint16_t slot) { return uint16_t((slot + 1) % EventQueue::kSlots); }

}  // namespace

void q5_eventQueueInitialize(EventQueue& queue)
{
    queue.write_index = queue.read_index = 0;
    queue.queued_mouse_count = 0;
}

bool q5_eventQueuePush(EventQueue& queue, const PlayerEvent& event)
{
    if (slot_after(queue.write_index) == queue.read_index) return false;
    if (!is_accepted(event.type)) return true;

    if (is_mouse(event.type)) {
        PlayerEvent& last = queue.slots[queue.last_mouse_slot];
        if (queue.queued_mouse_count > 0 && is_place(event.type) && is_place(last.type)) {
            last.x = event.x;
            last.y = event.y;
            return true;
        }
        queue.last_mouse_slot = queue.write_index;
        ++queue.queued_mouse_count;
    }
    PlayerEvent& slot = queue.slots[queue.write_index];
    slot = event;
    slot.text[sizeof slot.text - 1] = 0;
    queue.write_index = slot_after(queue.write_index);
    return true;
}

bool q5_eventQueuePop(EventQueue& queue, PlayerEvent& event)
{
    if (queue.read_index == queue.write_index) return false;
    event = queue.slots[queue.read_index];
    if (is_mouse(event.type)) --queue.queued_mouse_count;
    queue.read_index = slot_after(queue.read_index);
    return true;
}
