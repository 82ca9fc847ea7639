#include "display/input/clip_events.h"

#include <iterator>

#include "content/characters/button_payload.h"
#include "content/library/resource_cache.h"
#include "display/input/event_queue.h"
#include "display/tree/actor_pool.h"
#include "script/lookup/member_access.h"
#include "script/objects/class_registry.h"
#include "script/objects/script_function.h"
#include "script/run/scheduler.h"

namespace {

struct EventRow {
    uint32_t flag;
    std::string_view handler;  // empty: the event has no handler function
    bool has_clip_actions;
};

// By ClipEventId.
constexpr EventRow kEvents[] = {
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

constexpr EventRow kConstruct = {ClipEventFlags::construct, {}, true};
constexpr EventRow kInitialize = {ClipEventFlags::initialize, {}, true};

const EventRow& row_of(ClipEventId event)
{
    if (event == ClipEventId::construct) return kConstruct;
    if (event == ClipEventId::initialize) return kInitialize;
    return kEvents[uint32_t(event) <= kLastHandlerEvent ? uint32_t(event) : 0];
}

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

ActorActions actions_of(const VgI& vgi, const Actor& actor)
{
    if (!is_button(actor.type)) return {nullptr, actor.clip_actions.get()};
    auto button =
        q5_cacheGetResource<ButtonPayload>(*vgi.cache, actor.character_id, actor.pool_index);
    const ClipActionBlock* const block = button ? &button->actions : nullptr;
    return {std::move(button), block};
}

// Starting a clip comes before whatever its frame does.
RunWhen turn_of(uint32_t event_flags)
{
    if (event_flags & ClipEventFlags::initialize) return RunWhen::first;
    if (event_flags & (ClipEventFlags::construct | ClipEventFlags::load)) return RunWhen::next;
    return RunWhen::in_turn;
}

const ScriptFunction* function_in(const vhash& members, const ScriptName& name)
{
    const ScriptVariable* const member = vhash_get(members, name);
    return member ? member->value.function() : nullptr;
}

// An onLoad that a script gives to a clip comes too late for it: only the main movie, clips with
// clip actions, and classes have one.
ScriptFunction* find_load_handler(const VgI& vgi, const Actor& actor, const ScriptName& name)
{
    const auto has_own = [](const ScriptObject& object) {
        return object.members.clip_events & ClipEventFlags::load;
    };
    ScriptObject& own = *actor.script_object;
    const ScriptObject* owner = nullptr;
    if (&actor == vgi.actor_pool->level0 || (actor.clip_actions && has_own(own))) {
        owner = &own;
    } else {
        for (const ScriptObject& link : prototype_chain(prototype_of(own))) {
            if (has_own(link)) {
                owner = &link;
                break;
            }
        }
    }
    return owner ? const_cast<ScriptFunction*>(function_in(owner->members, name)) : nullptr;
}

ScriptFunction* find_handler(const VgI& vgi, ScriptEngine& engine, Actor& actor, ClipEventId event)
{
    const ScriptName name = row_of(event).handler;
    if (event == ClipEventId::load) return find_load_handler(vgi, actor, name);
    const ScriptVariable* const variable =
        actor.type == ActorTypeCode::sprite
            ? find_variable_in_sprite(engine, &actor, name)
            : find_variable_in_object(engine, actor.script_object, name);
    return variable ? variable->value.function() : nullptr;
}

// A clip of a registered class is built by it, as soon as it stands on the stage.
void queue_class_constructor(const VgI& vgi, ScriptEngine& engine, Actor& clip)
{
    if (clip.export_name.empty()) return;
    ScriptFunction* const class_function =
        q5_actorPoolFindRegisterClass(*vgi.actor_pool, clip.export_name);
    if (!class_function) return;
    ActionListInfo& call = q5_insertFuncByteCode(engine, RunWhen::next, ActionListKind::accessor,
                                                 class_function, clip.script_object, &clip);
    call.depth_under_construction = clip.depth;
}

// A key press only counts for the actions that ask for that key.
bool is_meant(const ClipActionEntry& entry, uint32_t event_flags, const PlayerEvent* cause)
{
    const uint32_t common = entry.event_flags & event_flags;
    if (common != ClipEventFlags::key_press) return common != 0;
    return cause && cause->type == PlayerEventType::key_down &&
           entry.key_code == uint8_t(cause->value);
}

// Both return what they have queued last, or null.
ActionListInfo* queue_clip_actions(const VgI& vgi, ScriptEngine& engine, Actor& actor,
                                   const PlayerEvent* cause, uint32_t event_flags)
{
    const ActorActions actions = actions_of(vgi, actor);
    const bool is_of_button = is_button(actor.type);
    Actor* const runs_on = is_of_button ? actor.parent : &actor;
    if (!actions.has_any(event_flags) || !runs_on) return nullptr;

    // What a clip does at its end still runs when it is gone.
    const bool run_when_removed = event_flags & ClipEventFlags::unload;
    ActionListInfo* last = nullptr;
    for (const ClipActionEntry& entry : actions.block->entries) {
        if (!is_meant(entry, event_flags, cause)) continue;
        last = &q5_scriptInsertByteCode(engine, entry.code, *runs_on, turn_of(event_flags),
                                        !is_of_button, run_when_removed);
    }
    return last;
}

ActionListInfo* queue_handler(VgI& vgi, ScriptEngine& engine, Actor& actor, ClipEventId event)
{
    const uint32_t flag = clip_event_flag(event);
    if (!q5_eventProcess_Util_HasListener(vgi, actor, flag, ListenerMode::handlers)) {
        return nullptr;
    }
    ScriptFunction* const handler = find_handler(vgi, engine, actor, event);
    if (!handler) return nullptr;
    return &q5_insertFuncByteCode(engine, turn_of(flag), ActionListKind::function, handler, {},
                                  &actor);
}

}  // namespace

void q5_eventProcess_InternalEvent(VgI& vgi, Actor& actor, ActorEventId event)
{
    ScriptEngine* const engine = script_engine_of(*vgi.actor_pool);
    if (!engine || !actor.script_object) return;
    const auto push = [&](ClipEventId id) {
        q5_eventProcess_Util_PushEvent(vgi, actor, nullptr, id);
    };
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
            push(ClipEventId::construct);
            return queue_class_constructor(vgi, *engine, actor);
        case ActorEventId::changed:
            return push(ClipEventId::changed);
        case ActorEventId::scroller:
            return push(ClipEventId::scroller);
    }
}

void q5_eventProcess_Util_PushLoadEvent(VgI& vgi, Actor& actor)
{
    actor.flags &= ~ActorFlag::first_frame_pending;
    ScriptEngine* const engine = script_engine_of(*vgi.actor_pool);
    if (engine && actor.type == ActorTypeCode::sprite) q5_scriptNotifyActorEvent(*engine, actor);
}

void q5_eventProcess_Util_PushEvent(VgI& vgi, Actor& actor, const PlayerEvent* cause,
                                    ClipEventId event)
{
    ScriptEngine* const engine = script_engine_of(*vgi.actor_pool);
    if (!engine || !actor.script_object) return;
    const EventRow& row = row_of(event);
    ActionListInfo* last = nullptr;
    if (row.has_clip_actions) last = queue_clip_actions(vgi, *engine, actor, cause, row.flag);
    if (!row.handler.empty()) {
        if (ActionListInfo* const call = queue_handler(vgi, *engine, actor, event)) last = call;
    }
    // Its end clears the clip's variables.
    if (last && event == ClipEventId::unload) last->event_id = event;
}

bool q5_eventProcess_Util_HasListener(VgI& vgi, const Actor& actor, uint32_t event_flags,
                                      ListenerMode mode)
{
    if (mode != ListenerMode::handlers && actions_of(vgi, actor).has_any(event_flags)) return true;
    if (mode != ListenerMode::clip_actions) {
        for (const ScriptObject& link : prototype_chain(actor.script_object)) {
            if (link.members.clip_events & event_flags) return true;
        }
    }
    return false;
}

uint32_t clip_event_flag(ClipEventId event) { return row_of(event).flag; }

std::string_view clip_event_handler(ClipEventId event) { return row_of(event).handler; }
