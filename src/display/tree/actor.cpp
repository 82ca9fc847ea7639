#include "display/tree/actor.h"

#include "display/tree/scale_rotation.h"

namespace {

// The last child that is lower than `depth`; null when there is none. Timelines place from low to
// high, so the search goes on where the last one ended.
Actor* last_below(Actor& parent, int32_t depth)
{
    if (!parent.first_child || parent.first_child->depth >= depth) return nullptr;

    Actor* child = parent.last_found ? parent.last_found : parent.last_child;
    while (child->depth >= depth) child = child->prev;
    while (child->next && child->next->depth < depth) child = child->next;
    return parent.last_found = child;
}

void link_sibling(Actor& actor)
{
    Actor& parent = *actor.parent;
    Actor* const below = last_below(parent, actor.depth);
    Actor*& from_below = below ? below->next : parent.first_child;
    actor.prev = below;
    actor.next = from_below;
    (actor.next ? actor.next->prev : parent.last_child) = &actor;
    from_below = &actor;
}

void unlink_sibling(Actor& actor)
{
    Actor& parent = *actor.parent;
    if (!actor.prev && parent.first_child != &actor) return;
    if (parent.last_found == &actor) parent.last_found = actor.prev;
    (actor.prev ? actor.prev->next : parent.first_child) = actor.next;
    (actor.next ? actor.next->prev : parent.last_child) = actor.prev;
    actor.prev = actor.next = nullptr;
}

}  // namespace

ActorRef::ActorRef(Actor* actor) : actor_(actor), serial_(actor ? actor->serial : 0) {}

Actor* ActorRef::get() const
{
    return actor_ && actor_->serial == serial_ && serial_ != 0 ? actor_ : nullptr;
}

Actor* find_child_at(Actor& parent, int32_t depth)
{
    const Actor* below = last_below(parent, depth);
    Actor* child = below ? below->next : parent.first_child;
    return child && child->depth == depth ? child : nullptr;
}

void link_actor(Actor& parent, Actor& actor)
{
    actor.parent = &parent;
    link_sibling(actor);
    if (!has_placement_link(actor.type)) return;
    actor.placement_next = parent.placement_head;
    if (parent.placement_head) parent.placement_head->placement_prev = &actor;
    parent.placement_head = &actor;
}

void unlink_actor(Actor& actor)
{
    if (!actor.parent) return;
    unlink_sibling(actor);
    Actor& parent = *actor.parent;
    if (!actor.placement_prev && parent.placement_head != &actor) return;
    (actor.placement_prev ? actor.placement_prev->placement_next : parent.placement_head) =
        actor.placement_next;
    if (actor.placement_next) actor.placement_next->placement_prev = actor.placement_prev;
    actor.placement_prev = actor.placement_next = nullptr;
}

void move_to_depth(Actor& actor, int32_t depth)
{
    unlink_sibling(actor);
    actor.depth = depth;
    link_sibling(actor);
}

void swap_depths(Actor& a, Actor& b)
{
    unlink_sibling(a);
    unlink_sibling(b);
    std::swap(a.depth, b.depth);
    link_sibling(a);
    link_sibling(b);
}

void change_local_matrix(Actor& actor, const vmatrix& matrix)
{
    const vmatrix& old = actor.local_matrix;
    if (old == matrix) return;
    const bool only_translation =
        old.a == matrix.a && old.b == matrix.b && old.c == matrix.c && old.d == matrix.d;
    const bool turned_before =
        actor.flags & ActorFlag::matrix_changed && !(actor.flags & ActorFlag::only_moved);
    if (only_translation && !turned_before) {
        actor.flags |= ActorFlag::only_moved;
    } else {
        actor.flags &= ~ActorFlag::only_moved;
    }
    actor.local_matrix = matrix;
    mark_changed(actor, ActorFlag::matrix_changed);
}

vmatrix current_world_matrix(const Actor& actor)
{
    if (!actor.parent) return actor.world_matrix;
    vmatrix matrix = actor.local_matrix;
    for (const Actor* above = actor.parent; above; above = above->parent) {
        vmatrix_multiply(matrix, matrix, above->parent ? above->local_matrix : above->world_matrix);
    }
    return matrix;
}

vmatrix q5_actorPoolGetAccumTransMatrix(const Actor& actor)
{
    vmatrix matrix;
    for (const Actor* above = &actor; above; above = above->parent) {
        vmatrix_multiply2(matrix, above->local_matrix);
    }
    return matrix;
}

void update_script_transform(Actor& actor)
{
    if (!std::exchange(actor.script_transform_stale, false)) return;
    const ScaleRotation transform = get_property_by_matrix(actor.local_matrix);
    actor.script_scale_x = transform.x_scale * 100;
    actor.script_scale_y = transform.y_scale * 100;
    actor.script_skew = transform.y_rotation;
    actor.script_rotation = transform.x_rotation;
}
