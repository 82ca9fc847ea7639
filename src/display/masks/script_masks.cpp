/*
 * Joins a clip and its mask for scripts, and parts them again. The link is kept in the extras of
 * both actors, and a new pair first ends those that either was in. Each change marks the places on
 * the screen that have to be drawn again.
 */
#include "display/masks/script_masks.h"

#include "display/tree/actor_pool.h"
#include "display/tree/tree_walk.h"

namespace {

// After the actor has become a mask, or has stopped being one.
void q5_vgChangeMaskInfo(ActorPool& pool, Actor& mask)
{
    const auto set_flag = [](Actor& actor) {
        const bool is_inside_mask = actor.parent && actor.parent->flags & ActorFlag::is_mask;
        actor.flags &= ~ActorFlag::is_mask;
        // A child takes the flag from its parent, so the walk must reach parents first.
        if (is_inside_mask || is_a_mask(actor)) actor.flags |= ActorFlag::is_mask;
        return true;
    };
    walk_tree(mask, set_flag, [](Actor&) {});
    add_dirty_place_of(pool, mask);
    mark_changed(mask, ActorFlag::matrix_changed);
}

void set_mask_of(ActorPool& pool, Actor& maskee, Actor* mask)
{
    // The extras must exist already; q5_vgSetMask sees to that with own_extras.
    maskee.extras->mask = mask;
    add_dirty_place_of(pool, maskee);
    mark_changed(maskee, 0);
}

void end_pair(ActorPool& pool, Actor& actor)
{
    // The actor may be either half of the pair.
    Actor* const mask = extras_of(actor).maskee.is_set() ? &actor : extras_of(actor).mask.get();
    if (!mask) return;
    Actor* const maskee = std::exchange(mask->extras->maskee, nullptr).get();
    if (maskee && !maskee->removed) set_mask_of(pool, *maskee, nullptr);
    q5_vgChangeMaskInfo(pool, *mask);
}

}  // namespace

void q5_vgSetMask(VgI& vgi, Actor& maskee, Actor& mask)
{
    ActorPool& pool = *vgi.actor_pool;
    if (maskee.removed || mask.removed || &maskee == &mask) return;
    // Setting the same mask again must not end the pair and redraw both.
    if (own_extras(maskee).mask.get() == &mask) return;
    end_pair(pool, maskee);
    end_pair(pool, mask);
    own_extras(mask).maskee = &maskee;
    set_mask_of(pool, maskee, &mask);
    // Comes last, because is_a_mask has to find the new link.
    q5_vgChangeMaskInfo(pool, mask);
}

void q5_vgUnsetMask(VgI& vgi, Actor& actor) { end_pair(*vgi.actor_pool, actor); }

void leave_mask_pair(ActorPool& pool, Actor& actor)
{
    if (!actor.extras) return;
    if (actor.extras->maskee.is_set()) end_pair(pool, actor);
    actor.extras->mask = nullptr;
}
