#include "display/tree/actor_pool.h"

#include "content/library/resource_cache.h"
#include "content/tags/tag_parser.h"
#include "content/upward_calls.h"
#include "display/tree/tree_walk.h"
#include "display/upward_calls.h"
#include "kernel/player_handle.h"

ActorPool::ActorPool(PlayerHandle& handle, ResourceCache& characters)
    : kernel(handle), cache(characters), screen_rect(&handle.display.stage)
{
}

// What the library and the actors have made for drawing goes before the renderer ends.
ActorPool::~ActorPool() { q5_cacheDestroyVGResObject(cache); }

Owned<ActorPool> q5_actorPoolCreate(PlayerHandle& handle, ResourceCache& cache)
{
    return make_owned<ActorPool>(handle, cache);
}

void q5_vgInitialize(PlayerHandle& handle, VgI& vgi, ResourceCache& cache, ActorPool& pool,
                     TagParser& parser)
{
    vgi = {&handle, &cache, &pool, &parser};
    pool.vgi = &vgi;
}

ScriptEngine* script_engine_of(const ActorPool& pool)
{
    return pool.parser ? pool.parser->script_engine : nullptr;
}

Actor& q5_actorPool_Util_CreateActor(ActorPool& pool, ActorTypeCode type)
{
    if (!pool.free_records) pool.free_records = &pool.records.emplace_back();
    Actor& actor = *pool.free_records;
    pool.free_records = std::exchange(actor.next_record, nullptr);

    actor.type = type;
    actor.serial = ++pool.serial_counter;
    if (actor.serial == 0) actor.serial = ++pool.serial_counter;
    return actor;
}

void free_actor(ActorPool& pool, Actor& actor)
{
    actor.serial = 0;  // already while it ends
    actor.~Actor();
    new (&actor) Actor();
    actor.next_record = std::exchange(pool.dead_records, &actor);
}

void q5_actorPoolRemoveTempActor(ActorPool& pool)
{
    while (Actor* const clip = pool.removed_clips) {
        pool.removed_clips = clip->next_record;
        tell_scripts_of_actor(pool, *clip, ExistenceChange::removed);
        free_actor(pool, *clip);
    }
    pool.last_removed_clip = nullptr;

    // Nobody looks at them any more: what holds an actor beyond the tick asks for its serial.
    while (Actor* const dead = pool.dead_records) {
        pool.dead_records = dead->next_record;
        // A removed clip has gone on marking its parent, which may have been a button.
        dead->needs_update = dead->bounds_stale = false;
        dead->next_record = std::exchange(pool.free_records, dead);
    }
}

void q5_actorPoolSetTransMatrix(ActorPool&, Actor* actor)
{
    if (actor) mark_changed(*actor, ActorFlag::matrix_changed);
}

Actor& q5_actorPoolGetLastSetActor(Actor& actor)
{
    Actor* last = &actor;
    while (last->placement_head) last = last->placement_head;
    return *last;
}

Actor* next_in_placement_order(const Actor& actor)
{
    return actor.placement_next ? &q5_actorPoolGetLastSetActor(*actor.placement_next)
                                : actor.parent;
}

void q5_cacheSetActorResourceMark(ResourceCache& cache, const Actor& actor, bool in_use)
{
    q5_cacheSetResourceMark(cache, actor.character_id, actor.pool_index, in_use);
}

void mark_shown_characters(ActorPool& pool)
{
    const auto mark = [&](Actor& actor) {
        q5_cacheSetActorResourceMark(pool.cache, actor, true);
        return true;
    };
    if (pool.root) walk_tree(*pool.root, mark, [](Actor&) {});
}
