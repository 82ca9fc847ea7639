#include "script/events/timers.h"

#include <algorithm>

#include "base/numbers.h"
#include "display/tree/actor_pool.h"
#include "script/lookup/member_access.h"
#include "script/lookup/method_values.h"
#include "script/objects/script_object.h"
#include "script/run/call_frame.h"
#include "script/run/scheduler.h"
#include "script/run/script_run.h"
#include "script/script_engine.h"
#include "script/values/value_conversion.h"

struct TimerCallback {
    ActorRef clip;  // for which it was made
    Shared<StageMovie> movie;
    ScriptValue target;  // a function, or an object with a method
    ScriptName method;
    Vector<ScriptValue> arguments;
};

struct ScriptTimer {
    uint32_t id = 0;
    uint32_t interval = 0;  // milliseconds
    uint32_t start = 0;     // movie time at which it was made or has last fired
    TimerKind kind = TimerKind::interval;
    bool is_over = false;
    TimerCallback callback;
};

struct ScriptTimerList {
    Vector<ScriptTimer> timers;  // ascending by id
    uint32_t next_id = 1;
};

namespace {

bool is_over(const TimerCallback& callback)
{
    const Actor* const clip = callback.clip.get();
    return !clip || clip->removed || callback.movie->is_over || is_removed_clip(callback.target);
}

ScriptValue method_of(ScriptEngine& engine, const TimerCallback& callback, const Actor& clip)
{
    ScriptValue method = get_member_inherit(engine, *callback.target.object(), callback.method);
    if (!method.is_function()) method = validate_member(engine, callback.target, callback.method);
    if (method.is_function() || !clip.script_object) return method;
    return get_member_inherit(engine, *clip.script_object, callback.method);
}

void q5_eventProcess_Util_CallTimerEvent(ScriptEngine& engine, const TimerCallback& callback,
                                         Actor& clip)
{
    if (ScriptFunction* const function = callback.target.function()) {
        q5_insertFuncByteCode(engine, RunWhen::in_turn, ActionListKind::function, function, {},
                              &clip, callback.arguments);
    } else if (const ScriptValue method = method_of(engine, callback, clip); method.is_function()) {
        q5_insertFuncByteCode(engine, RunWhen::in_turn, ActionListKind::callback, method.function(),
                              callback.target, &clip, callback.arguments);
    }
}

}  // namespace

std::optional<uint32_t> q5_eventProcess_Util_CreateTimer(ScriptEngine& engine,
                                                         std::span<const ScriptValue> arguments,
                                                         TimerKind kind)
{
    if (arguments.empty() || !arguments[0].member_owner()) return std::nullopt;
    const bool names_method = arguments[0].is_object();
    const size_t interval_place = names_method ? 2 : 1;
    if (arguments.size() <= interval_place) return std::nullopt;

    TimerCallback callback;
    Actor& clip = clip_of_new_work(engine, arguments[0]);
    // A clip may remove itself and then ask for what is to happen later.
    callback.clip = clip.removed ? clip.movie->root : &clip;
    callback.movie = clip.movie;
    callback.target = arguments[0];
    if (names_method) callback.method = convert_variable_to_string(engine, arguments[1]);
    const auto passed_on = arguments.subspan(interval_place + 1);
    callback.arguments.assign(passed_on.begin(), passed_on.end());

    Shared<ScriptTimerList>& list = services_of(engine).timers;
    if (!list) list = make_shared_value<ScriptTimerList>();
    list->timers.push_back({
        .id = list->next_id,
        .interval = convert_variable_to_integer<uint32_t>(arguments[interval_place]),
        .start = bridge_of(engine).actor_pool->clock.now(),
        .kind = kind,
        .callback = std::move(callback),
    });
    return list->next_id++;
}

void q5_eventProcess_Util_ClearTimer(ScriptEngine& engine, uint32_t id)
{
    ScriptTimerList* const list = services_of(engine).timers.get();
    if (!list) return;
    const auto timer = std::ranges::lower_bound(list->timers, id, {}, &ScriptTimer::id);
    if (timer != list->timers.end() && timer->id == id) list->timers.erase(timer);
}

void q5_eventProcess_TimerEvent(ScriptEngine& engine)
{
    ScriptTimerList* const list = services_of(engine).timers.get();
    if (!list || list->timers.empty()) return;
    const uint32_t now = bridge_of(engine).actor_pool->clock.now();
    for (ScriptTimer& timer : list->timers) {
        if (is_over(timer.callback)) timer.is_over = true;
        if (timer.is_over || now - timer.start <= timer.interval) continue;
        q5_eventProcess_Util_CallTimerEvent(engine, timer.callback, *timer.callback.clip.get());
        timer.start = now;
        timer.is_over = timer.kind == TimerKind::one_shot;
    }
    std::erase_if(list->timers, [](const ScriptTimer& timer) { return timer.is_over; });
}
