#include "display/tree/actor_removal.h"

#include "display/tree/actor_life.h"
#include "display/tree/actor_pool.h"

namespace {

// The actor has no children any more.
void q5_actorPoolRemoveActor(ActorPool& pool, Actor& actor)
{
    q5_actorPoolFinalizeActor(pool, actor);
    unlink_actor(actor);
    if (actor.type != ActorTypeCode::sprite) {
        free_actor(pool, actor);
        return;
    }
    (pool.last_removed_clip ? pool.last_removed_clip->next_record : pool.removed_clips) = &actor;
    pool.last_removed_clip = &actor;
}

}  // namespace

void q5_actorPoolRemoveActorAndLink(ActorPool& pool, Actor& actor)
{
    Actor* const parent = actor.parent;
    q5_actorPoolRemoveMovieClipActor(pool, actor);
    q5_actorPoolRemoveActor(pool, actor);
    if (parent) mark_changed(*parent, ActorFlag::child_changed);
}

void q5_actorPoolRemoveMovieClipActor(ActorPool& pool, Actor& parent)
{
    Actor* actor = &parent;
    while (parent.first_child) {
        while (actor->first_child) actor = actor->first_child;
        Actor* const above = actor->parent;
        q5_actorPoolRemoveActor(pool, *actor);
        actor = above;
    }
}

void q5_actorPoolRemoveDepth(ActorPool& pool, int32_t depth)
{
    Actor* const parent = pool.current_parent.get();
    if (parent) q5_actorPoolRemoveActorCompareDepth(pool, find_child_at(*parent, depth), depth);
}

void q5_actorPoolRemoveActorCompareDepth(ActorPool& pool, Actor* actor, int32_t depth)
{
    if (!actor || actor->depth != depth || actor->flags & ActorFlag::keep_in_replay) return;
    q5_actorPoolRemoveActorAndLink(pool, *actor);
}

void q5_actorPoolMarkRemove(ActorPool& pool, Actor& clip, uint32_t frame_index)
{
    for (Actor *child = clip.first_child, *next; child; child = next) {
        next = child->next;
        const bool stays = child->script_made == ActorOrigin::timeline
                               ? child->placed_at <= frame_index
                               : child->depth >= kScriptDepth;
        if (stays) {
            child->flags |= ActorFlag::keep_in_replay;
        } else {
            q5_actorPoolRemoveActorAndLink(pool, *child);
        }
    }
}

void q5_actorPoolUnSetDoNotChangeFlag(ActorPool&, Actor& clip)
{
    for (Actor* child = clip.first_child; child; child = child->next) {
        child->flags &= ~ActorFlag::keep_in_replay;
    }
}
