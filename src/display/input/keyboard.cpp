#include "display/input/keyboard.h"

#include <algorithm>

#include "base/results.h"
#include "display/input/clip_events.h"
#include "display/input/event_queue.h"
#include "display/input/focus.h"
#include "display/tree/actor_pool.h"
#include "display/tree/tree_walk.h"
#include "display/upward_calls.h"

namespace {

// The actors that have clip actions for the event: parents first, lower ones before higher ones.
Vector<Actor*> q5_eventProcess_KeyBoardEvent_MakeEventList(VgI& vgi, ClipEventId event)
{
    Vector<Actor*> actors;
    const auto collect = [&](Actor& actor) {
        if (q5_eventProcess_Util_GetClipEvent(vgi, actor).has_any(clip_event_row(event).flag))
            actors.push_back(&actor);
        return true;
    };
    walk_tree(*vgi.actor_pool->level0, collect, [](Actor&) {});
    return actors;
}

void queue_key_event(VgI& vgi, ClipEventId event)
{
    ActorPool& pool = *vgi.actor_pool;
    if (Actor* const focused = focused_actor(pool)) {
        queue_event(pool, *focused, event, ListenerMode::handlers);
    }
    const Vector<Actor*> actors = q5_eventProcess_KeyBoardEvent_MakeEventList(vgi, event);
    for (auto actor = actors.rbegin(); actor != actors.rend(); ++actor) {
        queue_event(pool, **actor, event, ListenerMode::clip_actions);
    }
}

bool q5_eventProcess_Util_HasKeyPressListener(const VgI& vgi, const Actor& actor, uint8_t key)
{
    const ActorActions actions = q5_eventProcess_Util_GetClipEvent(vgi, actor);
    return actions.has_any(ClipEventFlags::key_press) &&
           std::ranges::any_of(actions.block->entries, [&](const ClipActionEntry& entry) {
               return entry.event_flags & ClipEventFlags::key_press && entry.key_code == key;
           });
}

// Of those that can be seen; null for none.
Actor* first_to_wait_for(VgI& vgi, uint8_t key)
{
    Actor* found = nullptr;
    const auto test = [&](Actor& actor) {
        if (found || actor.invisible) return false;
        if (q5_eventProcess_Util_HasKeyPressListener(vgi, actor, key)) found = &actor;
        return true;
    };
    walk_tree(*vgi.actor_pool->level0, test, [](Actor&) {});
    return found;
}

int32_t q5_eventProcess_KeyBoardEvent_KeyPress(VgI& vgi, const PlayerEvent& event)
{
    ActorPool& pool = *vgi.actor_pool;
    queue_key_event(vgi, ClipEventId::key_down);

    const auto key = uint8_t(event.value);
    Actor* const focused = focused_actor(pool);
    if (Actor* const waiting = first_to_wait_for(vgi, key)) {
        queue_event(pool, *waiting, ClipEventId::key_press, ListenerMode::clip_actions, key);
    } else if (focused &&
               q5_eventProcess_Util_GetClipEvent(vgi, *focused).has_any(ClipEventFlags::release)) {
        queue_event(pool, *focused, ClipEventId::release, ListenerMode::clip_actions);
        return q5_actorPoolSetFocusByMode(pool, FocusMove::next);
    }
    tell_listeners(pool, event);
    return kSuccess;
}

int32_t q5_eventProcess_KeyBoardEvent_KeyRelease(VgI& vgi, const PlayerEvent& event)
{
    queue_key_event(vgi, ClipEventId::key_up);
    tell_listeners(*vgi.actor_pool, event);
    return kSuccess;
}

}  // namespace

int32_t q5_eventProcess_KeyBoardEvent(VgI& vgi, const PlayerEvent& event)
{
    switch (event.type) {
        case PlayerEventType::key_down:
            return q5_eventProcess_KeyBoardEvent_KeyPress(vgi, event);
        case PlayerEventType::key_up:
            return q5_eventProcess_KeyBoardEvent_KeyRelease(vgi, event);
        case PlayerEventType::focus_previous:
            return q5_actorPoolSetFocusByMode(*vgi.actor_pool, FocusMove::previous);
        default:
            return q5_actorPoolSetFocusByMode(*vgi.actor_pool, FocusMove::next);
    }
}
