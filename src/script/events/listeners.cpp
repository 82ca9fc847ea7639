#include "script/events/listeners.h"

#include <algorithm>

#include "display/input/event_queue.h"
#include "display/tree/actor_pool.h"
#include "display/upward_calls.h"
#include "script/lookup/member_access.h"
#include "script/run/scheduler.h"
#include "text/code_page.h"

namespace {

void q5_eventProcess_KeyBoardEvent_ProcessKey(ScriptEngine& engine, const PlayerEvent& event)
{
    EngineServices& services = services_of(engine);
    services.last_key = event.value;
    services.key_states[q5_getKeyCodeValue(event.value)] = event.type == PlayerEventType::key_down;

    const ScriptValue text = event.text;
    q5_eventProcess_Util_CallMethod(engine, listeners_of(engine, ListenerKind::key),
                                    clip_event_row(clip_event_of(event.type)).handler,
                                    std::span(&text, text.string().empty() ? 0 : 1));
}

void q5_eventProcess_MouseEvent_ProcessMouse(ScriptEngine& engine, const PlayerEvent& event)
{
    q5_eventProcess_Util_CallMethod(engine, listeners_of(engine, ListenerKind::mouse),
                                    clip_event_row(clip_event_of(event.type)).handler);
}

void q5_eventProcess_IMEComposition(ScriptEngine& engine, const PlayerEvent& event)
{
    const char bytes[] = {char(event.value >> 8), char(event.value)};
    const ScriptValue text = std::string_view(q5_ksc2utf8({bytes, std::size(bytes)}));
    q5_eventProcess_Util_CallMethod(engine, listeners_of(engine, ListenerKind::ime),
                                    "onIMEComposition", std::span(&text, 1));
}

ScriptValue object_or_null(const Actor* actor)
{
    return actor && actor->script_object ? ScriptValue(actor->script_object) : ScriptValue(nullptr);
}

}  // namespace

void q5_eventListenerAdd(ScriptEngine& engine, ScriptObject& object, ListenerKind kind)
{
    Vector<ScriptValue>& listeners = listeners_of(engine, kind);
    if (std::ranges::find(listeners, &object, &ScriptValue::object) == listeners.end()) {
        listeners.push_back(&object);
    }
}

bool q5_eventListenerRemove(ScriptEngine& engine, const ScriptObject& object, ListenerKind kind)
{
    const auto is_it = [&](const ScriptValue& listener) { return listener.object() == &object; };
    return std::erase_if(listeners_of(engine, kind), is_it) > 0;
}

void q5_eventProcess_Util_CallMethod(ScriptEngine& engine, std::span<const ScriptValue> listeners,
                                     const ScriptName& method,
                                     std::span<const ScriptValue> arguments)
{
    for (const ScriptValue& listener : listeners) {
        if (!listener.is_object()) continue;
        const ScriptValue function = get_member_inherit(engine, *listener.object(), method);
        if (!function.is_function()) continue;
        q5_insertFuncByteCode(engine, RunWhen::in_turn, ActionListKind::callback,
                              function.function(), listener, {}, arguments);
    }
}

void tell_listeners(ActorPool& pool, const PlayerEvent& event)
{
    ScriptEngine* const engine = script_engine_of(pool);
    if (!engine) return;
    switch (event.type) {
        case PlayerEventType::key_down:
        case PlayerEventType::key_up:
            return q5_eventProcess_KeyBoardEvent_ProcessKey(*engine, event);
        case PlayerEventType::ime:
            return q5_eventProcess_IMEComposition(*engine, event);
        default:
            return q5_eventProcess_MouseEvent_ProcessMouse(*engine, event);
    }
}

// Unlike all other listeners these need a function of their own, and it runs on the current clip.
void tell_focus_listeners(ActorPool& pool, const Actor* earlier, const Actor* now)
{
    ScriptEngine* const engine = script_engine_of(pool);
    if (!engine) return;
    const ScriptValue arguments[] = {object_or_null(earlier), object_or_null(now)};
    for (const ScriptValue& listener : listeners_of(*engine, ListenerKind::selection)) {
        const ScriptValue function =
            get_member(*listener.object(), clip_event_row(ClipEventId::set_focus).handler);
        if (!function.is_function()) continue;
        q5_insertFuncByteCode(*engine, RunWhen::in_turn, ActionListKind::function,
                              function.function(), {}, current_clip(*engine), arguments);
    }
}
