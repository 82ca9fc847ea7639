#include "display/input/mouse_events.h"

#include "display/input/button_state.h"
#include "display/input/clip_events.h"
#include "display/input/dragging.h"
#include "display/input/event_queue.h"
#include "display/input/focus.h"
#include "display/input/mouse_target.h"
#include "display/input/text_caret.h"
#include "display/render/update_walk.h"
#include "display/tree/actor_pool.h"
#include "display/upward_calls.h"
#include "kernel/services.h"

namespace {

using enum PlayerEventType;

// Children before their parents and newer clips before older ones, as timelines advance.
void q5_eventProcess_MouseEvent_AllSpriteActors(ActorPool& pool, ClipEventId event)
{
    Actor* actor = &q5_actorPoolGetLastSetActor(*pool.level0);
    for (; actor; actor = next_in_placement_order(*actor)) {
        if (actor->type == ActorTypeCode::sprite) queue_event(pool, *actor, event);
    }
}

// The actors that one event concerns; each may be null.
struct PointerStep {
    PlayerEventType type;
    Actor* target;   // under the pointer now
    Actor* over;     // under it at the event before
    Actor* pressed;  // before this event
};

struct ButtonEvent {
    Actor* actor;
    ClipEventId id;
};

Vector<ButtonEvent> q5_eventProcess_MouseEvent_MakeEvent(const PointerStep& step)
{
    const auto [type, target, over, pressed] = step;
    const bool is_on_pressed = target == pressed;
    Vector<ButtonEvent> events;
    const auto add = [&](Actor* actor, ClipEventId id) {
        if (actor) events.push_back({actor, id});
    };
    if (type == mouse_move) {
        if (over != target) {
            add(is_on_pressed ? target : over,
                is_on_pressed ? ClipEventId::drag_over : ClipEventId::drag_out);
        }
        return events;
    }
    if (over != target) add(over, ClipEventId::roll_out);
    if (type == mouse_up && !is_on_pressed) add(pressed, ClipEventId::release_outside);
    if (over != target) add(target, ClipEventId::roll_over);
    if (type == mouse_down) add(target, ClipEventId::press);
    if (type == mouse_up && is_on_pressed) add(target, ClipEventId::release);
    return events;
}

int32_t q5_eventProcess_MouseEvent_ChangeButtonState(ActorPool& pool, const PointerStep& step)
{
    const auto [type, target, over, pressed] = step;
    int32_t result = 1;
    const auto show = [&](Actor* actor, ButtonState state) {
        if (result != kSuccess || !actor || !is_button(actor->type)) return;
        result = q5_eventProcess_Util_ChangeButtonState(pool, *actor, state);
    };
    if (!pressed || !is_button(pressed->type)) {
        if (over != target) show(over, ButtonState::up);
        if (type == mouse_down) show(target, ButtonState::down);
        if (type == mouse_up || type == mouse_position) show(target, ButtonState::over);
    } else if (type == mouse_up) {
        show(target, ButtonState::over);
        if (target != pressed) show(pressed, ButtonState::up);
    } else if (type != mouse_position) {
        show(pressed, target == pressed ? ButtonState::down : ButtonState::over);
    }
    return result;
}

// A press puts the caret into a text field, and a move from there selects.
int32_t q5_eventProcess_MouseEvent_TextProcess(ActorPool& pool, const PointerStep& step)
{
    Actor* const field = pool.pressed_actor.get();
    if (!field || !field->text_field) return kSuccess;
    if (step.type == mouse_down && put_caret_at_pointer(pool, *field)) {
        return q5_actorPoolSetFocus(pool, field);
    }
    if (step.type == mouse_move && focused_actor(pool) == field) {
        extend_selection_to_pointer(pool, *field);
        if (step.over != field)
            q5_eventProcess_InternalEvent(*pool.vgi, *field, ActorEventId::scroller);
    }
    return kSuccess;
}

int32_t q5_eventProcess_MouseEvent_EventActors(ActorPool& pool, PlayerEventType type)
{
    const PointerStep step = {type, q5_eventProcess_MouseEvent_FindTargetActor(pool),
                              pool.over_actor.get(), pool.pressed_actor.get()};
    if (type == mouse_down && step.target) pool.pressed_actor = step.target;
    if (type == mouse_up) pool.pressed_actor = nullptr;

    const Vector<ButtonEvent> events = q5_eventProcess_MouseEvent_MakeEvent(step);
    for (const ButtonEvent& event : events) queue_event(pool, *event.actor, event.id);
    const bool is_on_text = step.target && step.target->type == ActorTypeCode::edit_text;
    pool.over_actor = step.target;
    if (events.empty() && !is_on_text) return kSuccess;
    const int32_t result = q5_eventProcess_MouseEvent_TextProcess(pool, step);
    return result == kSuccess ? q5_eventProcess_MouseEvent_ChangeButtonState(pool, step) : result;
}

}  // namespace

int32_t q5_eventProcess_MouseEvent(VgI& vgi, const PlayerEvent& event)
{
    ActorPool& pool = *vgi.actor_pool;
    const vpoint pointer = {int16_t(event.x), int16_t(event.y)};
    pool.mouse_position = pointer;
    pool.mouse_position_fine = {pointer.x * kUnitsPerPixel, pointer.y * kUnitsPerPixel};

    q5_eventProcess_MouseEvent_Dragging(vgi);
    const int32_t updated = q5_actorPoolMakeAllRenderingObject(pool, *pool.root);
    if (updated < 0) return updated;

    q5_eventProcess_MouseEvent_AllSpriteActors(pool, clip_event_of(event.type));
    tell_listeners(pool, event);
    q5a_knlMouseEventReturn(pool.kernel, int32_t(event.type), pointer.x, pointer.y);
    return q5_eventProcess_MouseEvent_EventActors(pool, event.type);
}
