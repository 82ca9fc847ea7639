#include "display/render/bounds_update.h"

#include "display/text_fields/text_update.h"
#include "display/tree/tree_walk.h"

namespace {

// A list grows by one clip after the other, and its script asks for its size each time. So a parent
// keeps the bounds of all children that were measured before, but for the newest clip, which is
// likely to move yet. While none of these settled children changes, only the others are looked at:
// they are the head of the placement list.

Actor* unless_settled(Actor* child) { return child && !child->is_settled ? child : nullptr; }

Actor* first_to_measure(const Actor& parent)
{
    return parent.has_settled_bounds ? unless_settled(parent.placement_head) : parent.first_child;
}

Actor* next_to_measure(const Actor& child)
{
    return child.parent->has_settled_bounds ? unless_settled(child.placement_next) : child.next;
}

void measure_children(Actor& parent)
{
    if (!parent.has_settled_bounds) parent.settled_bounds = kEmptyBounds;
    parent.own_bounds = kEmptyBounds;
    for (Actor* child = first_to_measure(parent); child; child = next_to_measure(*child)) {
        child->is_settled = child != parent.placement_head;
        if (child->scene) continue;
        grow_bounds(child->is_settled ? parent.settled_bounds : parent.own_bounds,
                    child->bounds_in_parent);
    }
    grow_bounds(parent.own_bounds, parent.settled_bounds);
    parent.has_settled_bounds = true;
}

// Those of its children are up to date.
void measure_bounds(Actor& actor)
{
    // Clips and buttons are as large as their children. Everything else has its own size.
    if (has_placement_link(actor.type)) measure_children(actor);
    actor.bounds_in_parent = mapped_bounds(actor.local_matrix, actor.own_bounds);
    actor.bounds_stale = false;
}

}  // namespace

vsrect mapped_bounds(const vmatrix& matrix, const vsrect& bounds)
{
    if (is_empty_bounds(bounds)) return kEmptyBounds;
    vsrect mapped;
    vmatrix_get_vsrect_boundary(matrix, bounds, mapped);
    return mapped;
}

void q5_actorPoolBoundaryUpdate(ActorPool& pool, Actor& start)
{
    const auto is_due = [&](Actor& actor) {
        if (actor.bounds_stale && actor.text_field) lay_out_field(pool, actor);
        return actor.bounds_stale;
    };
    walk_actors(start, first_to_measure, next_to_measure, is_due, measure_bounds);
}
