#include "display/render/bounds_update.h"

#include "display/tree/tree_walk.h"

vsrect mapped_bounds(const vmatrix& matrix, const vsrect& bounds)
{
    if (is_empty_bounds(bounds)) return kEmptyBounds;
    vsrect mapped;
    vmatrix_get_vsrect_boundary(matrix, bounds, mapped);
    return mapped;
}

void measure_bounds(Actor& actor)
{
    // Clips and buttons are as large as their children. Everything else has its own size.
    if (has_placement_link(actor.type)) {
        actor.own_bounds = kEmptyBounds;
        for (const Actor* child = actor.first_child; child; child = child->next) {
            if (!child->scene) grow_bounds(actor.own_bounds, child->bounds_in_parent);
        }
    }
    actor.bounds_in_parent = mapped_bounds(actor.local_matrix, actor.own_bounds);
    actor.bounds_stale = false;
}

void refresh_bounds(Actor& actor)
{
    walk_tree(
        actor, [](const Actor& each) { return each.bounds_stale; }, measure_bounds);
}

int32_t q5_actorPoolBoundaryUpdate(ActorPool&, Actor& start)
{
    refresh_bounds(start);
    return 0;
}
