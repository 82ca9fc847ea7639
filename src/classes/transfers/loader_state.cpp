#include "classes/transfers/loader_state.h"

#include <algorithm>

#include "display/tree/actor_pool.h"
#include "script/objects/script_object.h"
#include "script/script_engine.h"
#include "script/upward_calls.h"

ActorPool& pool_of(ScriptEngine& engine) { return *bridge_of(engine).actor_pool; }

LoaderState& loaders_of(ScriptEngine& engine)
{
    Shared<LoaderState>& loaders = pool_of(engine).loaders;
    if (!loaders) loaders = make_shared_value<LoaderState>();
    return *loaders;
}

Requester& requester_of(ScriptEngine& engine, ScriptObject& object)
{
    object.is_named_by_loaders = true;
    return loaders_of(engine).requesters[&object];
}

const Requester* find_requester(ScriptEngine& engine, const ScriptObject& object)
{
    const LoaderState* const loaders = pool_of(engine).loaders.get();
    if (!loaders) return nullptr;
    const auto found = loaders->requesters.find(&object);
    return found == loaders->requesters.end() ? nullptr : &found->second;
}

uint16_t next_free_id(LoaderState& loaders)
{
    for (uint32_t tries = 0; tries <= UINT16_MAX; ++tries) {
        const uint16_t id = ++loaders.last_id;
        const auto has_it = [=](const auto& entry) { return entry->lookup_id == id; };
        const bool is_taken =
            loaders.downloading.contains(id) || std::ranges::any_of(loaders.sockets, has_it);
        if (id != 0 && !is_taken) return id;
    }
    return 0;
}

void forget_script_object(ScriptEngine& engine, const ScriptObject& object) noexcept
{
    ActorPool& pool = pool_of(engine);
    forget_sound_object(pool, object);
    if (!pool.loaders) return;
    const auto requester = pool.loaders->requesters.extract(&object);
    if (!requester) return;
    for (HttpRequestRecord* const request : requester.mapped().requests) {
        q5_actorPoolDeleteHTTPList(engine, *request);
    }
}

// The objects that end with the state find the pool without one.
void end_loaders(ScriptEngine& engine) { pool_of(engine).loaders = nullptr; }
