#include "display/input/clip_events.h"

#include <algorithm>
#include <iterator>

#include "content/library/resource_cache.h"
#include "display/input/event_queue.h"
#include "display/tree/actor_pool.h"
#include "display/upward_calls.h"

namespace {

// By ClipEventId.
constexpr ClipEventRow kEvents[] = {
    {0, {}, false},
    {ClipEventFlags::data, "onData", true},
    {ClipEventFlags::load, "onLoad", true},
    {ClipEventFlags::unload, "onUnload", true},
    {ClipEventFlags::enter_frame, "onEnterFrame", true},
    {ClipEventFlags::drag_over, "onDragOver", true},
    {ClipEventFlags::drag_out, "onDragOut", true},
    {ClipEventFlags::press, "onPress", true},
    {ClipEventFlags::release, "onRelease", true},
    {ClipEventFlags::release_outside, "onReleaseOutside", true},
    {ClipEventFlags::roll_out, "onRollOut", true},
    {ClipEventFlags::roll_over, "onRollOver", true},
    {ClipEventFlags::mouse_down, "onMouseDown", true},
    {ClipEventFlags::mouse_move, "onMouseMove", true},
    {ClipEventFlags::mouse_up, "onMouseUp", true},
    {ClipEventFlags::key_down, "onKeyDown", true},
    {ClipEventFlags::key_up, "onKeyUp", true},
    {ClipEventFlags::kill_focus, "onKillFocus", false},
    {ClipEventFlags::set_focus, "onSetFocus", false},
    {ClipEventFlags::changed, "onChanged", false},
    {ClipEventFlags::scroller, "onScroller", false},
};
static_assert(std::size(kEvents) == kLastHandlerEvent + 1);

constexpr ClipEventRow kConstruct = {ClipEventFlags::construct, {}, true};
constexpr ClipEventRow kInitialize = {ClipEventFlags::initialize, {}, true};
constexpr ClipEventRow kKeyPress = {ClipEventFlags::key_press, {}, true};

}  // namespace

const ClipEventRow& clip_event_row(ClipEventId event)
{
    if (event == ClipEventId::construct) return kConstruct;
    if (event == ClipEventId::initialize) return kInitialize;
    if (event == ClipEventId::key_press) return kKeyPress;
    return kEvents[uint32_t(event) <= kLastHandlerEvent ? uint32_t(event) : 0];
}

ClipEventId clip_event_of(PlayerEventType input)
{
    switch (input) {
        case PlayerEventType::mouse_down:
            return ClipEventId::mouse_down;
        case PlayerEventType::mouse_up:
            return ClipEventId::mouse_up;
        case PlayerEventType::mouse_move:
        case PlayerEventType::mouse_position:
            return ClipEventId::mouse_move;
        case PlayerEventType::key_down:
            return ClipEventId::key_down;
        case PlayerEventType::key_up:
            return ClipEventId::key_up;
        default:
            return ClipEventId::none;
    }
}

void q5_eventProcess_InternalEvent(VgI& vgi, Actor& actor, ActorEventId event)
{
    const auto push = [&](ClipEventId id) { queue_event(*vgi.actor_pool, actor, id); };
    switch (event) {
        case ActorEventId::load:
            push(ClipEventId::load);
            return push(ClipEventId::data);
        case ActorEventId::enter_frame:
            return push(ClipEventId::enter_frame);
        case ActorEventId::unload:
            return push(ClipEventId::unload);
        case ActorEventId::initialize:
            return push(ClipEventId::initialize);
        case ActorEventId::data:
            return push(ClipEventId::data);
        case ActorEventId::construct:
            return push(ClipEventId::construct);
        case ActorEventId::changed:
            return push(ClipEventId::changed);
        case ActorEventId::scroller:
            return push(ClipEventId::scroller);
    }
}

void q5_eventProcess_Util_PushLoadEvent(VgI& vgi, Actor& actor)
{
    actor.flags &= ~ActorFlag::first_frame_pending;
    if (actor.type == ActorTypeCode::sprite) {
        queue_event(*vgi.actor_pool, actor, ClipEventId::load_when_due);
    }
}

ActorActions q5_eventProcess_Util_GetClipEvent(const VgI& vgi, const Actor& actor)
{
    if (!is_button(actor.type)) return {nullptr, actor.clip_actions.get()};
    auto button =
        q5_cacheGetResource<ButtonPayload>(*vgi.cache, actor.character_id, actor.pool_index);
    const ClipActionBlock* const block = button ? &button->actions : nullptr;
    return {std::move(button), block};
}

bool q5_eventProcess_Util_HasListener(VgI& vgi, const Actor& actor, uint32_t event_flags,
                                      ListenerMode mode)
{
    if (mode != ListenerMode::handlers &&
        q5_eventProcess_Util_GetClipEvent(vgi, actor).has_any(event_flags))
        return true;
    return mode != ListenerMode::clip_actions && has_handler(actor, event_flags);
}

bool acts_as_button(VgI& vgi, const Actor& actor)
{
    using Flags = ClipEventFlags;
    constexpr uint32_t button_events = Flags::press | Flags::release | Flags::release_outside |
                                       Flags::roll_over | Flags::roll_out | Flags::drag_over |
                                       Flags::drag_out;
    return q5_eventProcess_Util_HasListener(vgi, actor, button_events, ListenerMode::both);
}

bool q5_clipActionHasButtonActions(const ClipActionBlock* actions)
{
    return actions && std::ranges::any_of(actions->entries, [](const ClipActionEntry& entry) {
               return entry.event_flags >= ClipEventFlags::press &&
                      entry.event_flags <= ClipEventFlags::key_press;
           });
}
