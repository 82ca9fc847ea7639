#include "script/script_engine.h"

#include "base/utf8.h"
#include "content/library/resource_cache.h"
#include "content/tags/tag_parser.h"
#include "display/input/clip_events.h"
#include "display/timeline/timeline_tags.h"
#include "display/tree/stage.h"
#include "kernel/log.h"
#include "kernel/player_handle.h"
#include "kernel/porting_layer.h"
#include "script/clip_methods/movie_clip_methods.h"
#include "script/clips/clip_objects.h"
#include "script/clips/clip_properties.h"
#include "script/engine_record.h"
#include "script/lookup/host_variables.h"
#include "script/objects/global_objects.h"
#include "script/run/call_frame.h"
#include "script/run/scheduler.h"
#include "script/upward_calls.h"
#include "vg/vector_graphics.h"

ScriptEngine::ScriptEngine(VgI& bridge)
    : vgi(bridge),
      movie_version(q5_cacheGetSWFVersion(*bridge.cache, 0)),
      event_names(q5_initEventListenerTable()),
      property_names(make_property_names()),
      heap(this),
      run(*this)
{
    for (const ClassRow* const row :
         {&object_row, &global_row, &movie_clip_row, &button_row, &removed_clip_row}) {
        classes.add(*row);
    }
    add_built_in_classes(classes);
    add_3d_classes(classes);

    run.idle.swf_version = movie_version;
    services.start_tick = q5wa_knlGetTick();
    seed_rand_kiss(random, services.start_tick);
}

// What loaders and actors hold goes first. The members follow from the last to the first: queued
// work and lists, then all that lives, and the 3D engine at the end.
ScriptEngine::~ScriptEngine()
{
    end_loaders(*this);
    release_clip_objects(*vgi.actor_pool);
}

bool q5_scriptEngineCreate(VgI& vgi)
{
    Shared<ScriptEngine>& place = vgi.kernel->player->script_engine;
    place = make_shared_value<ScriptEngine>(vgi);
    ScriptEngine& engine = *place;
    q5_parserSetScriptEngine(*vgi.parser, &engine);

    make_global_objects(engine);
    engine.j3 = q5_j3Initialize(vgi);
    const bool is_complete = engine.j3 && q5_actorPoolComposeHierarchy(*vgi.actor_pool) == kSuccess;
    if (!is_complete) {
        q5_scriptEngineDestroy(vgi);
        return false;
    }
    q5_scriptEngine_Util_CreateScriptObject(engine, *vgi.actor_pool->root, false);
    q5_scriptEngine_Util_CreateScriptObject(engine, *vgi.actor_pool->level0, true);
    vgUseLastProgramZKI();  // the 3D engine has used its own

    engine.run.idle.current_clip = engine.run.idle.works_for = vgi.actor_pool->level0;
    add_main_movie(engine);
    q5_scriptEngine_Util_setFlashVar(engine);
    return true;
}

namespace {

// Listeners end with this, and leave the heap: so the loaders are collected first.
void q5_scriptMovieClipLoaderRemoveListeners(ScriptHeap& heap)
{
    Vector<Shared<ListenerList>> lists;
    for (MemberOwner* owner = heap.first; owner; owner = owner->next) {
        if (owner->tag != ScriptValueTag::object) continue;
        auto& object = static_cast<ScriptObject&>(*owner);
        const auto* const list = native_data<Shared<ListenerList>>(object);
        if (list && object.type == ObjectType::movie_clip_loader) lists.push_back(*list);
    }
    for (const Shared<ListenerList>& list : lists) list->clear();
}

}  // namespace

void q5_scriptEnginePreDestroy(ScriptEngine& engine)
{
    try {
        q5_scriptMovieClipLoaderRemoveListeners(engine.heap);
        for (Actor& actor : engine.vgi.actor_pool->records) {
            const bool is_clip = actor.serial != 0 && actor.type == ActorTypeCode::sprite;
            if (!is_clip) continue;
            actor.flags |= ActorFlag::unload_told;  // a handler may remove clips or replace them
            q5_eventProcess_InternalEvent(engine.vgi, actor, ActorEventId::unload);
        }
        q5_scriptProcess(engine);
    } catch (const std::bad_alloc&) {
        log_line(LogLevel::warning, kLogTag, "no memory for the last scripts of the movie");
    }
}

void q5_scriptEngineDestroy(VgI& vgi)
{
    if (vgi.parser) q5_parserSetScriptEngine(*vgi.parser, nullptr);
    vgi.kernel->player->script_engine = nullptr;
}

VgI& bridge_of(ScriptEngine& engine) { return engine.vgi; }
PlayerHandle& player_of(ScriptEngine& engine) { return *engine.vgi.kernel; }
J3Context& j3_context_of(ScriptEngine& engine) { return *engine.j3; }

Actor* current_clip(ScriptEngine& engine) { return engine.run.running->current_clip.get(); }
Actor* owner_clip(ScriptEngine& engine) { return engine.run.running->clip.get(); }
uint8_t running_swf_version(ScriptEngine& engine) { return engine.run.running->swf_version; }

StageMovie& movie_at_work(ScriptEngine& engine)
{
    const Actor* const clip = engine.run.running->works_for.get();
    return clip ? *clip->movie : *engine.vgi.actor_pool->level0->movie;
}

bool is_utf8(ScriptEngine& engine) { return movie_at_work(engine).swf_version > 5; }

String text_of_bytes(ScriptEngine& engine, std::string_view bytes)
{
    return is_utf8(engine) ? text_of_utf8(bytes) : String(bytes);
}

String bytes_of_text(ScriptEngine& engine, std::string_view text)
{
    return is_utf8(engine) ? utf8_of_text(text) : String(text);
}

ScriptObject& global_object(ScriptEngine& engine) { return *engine.global.object(); }
ScriptObject* root_object(ScriptEngine& engine)
{
    const Actor* const movie = engine.vgi.actor_pool->level0;
    return movie ? movie->script_object : nullptr;
}

EngineServices& services_of(ScriptEngine& engine) { return engine.services; }
RandomState& random_state_of(ScriptEngine& engine) { return engine.random; }

ScriptRun& script_run(ScriptEngine& engine) { return engine.run; }
