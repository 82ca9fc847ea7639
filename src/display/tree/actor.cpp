#include "display/tree/actor.h"

#include "base/numbers.h"
#include "display/tree/scale_rotation.h"

namespace {

// ---- The index of depths only saves time. Where memory ends it is given up, so that changing
// the tree never fails halfway.

using DepthIndex = Map<int32_t, Actor*>;

DepthIndex* index_of(Actor& parent)
{
    return parent.extras && parent.extras->depth_index ? &*parent.extras->depth_index : nullptr;
}

bool ensure_index(Actor& parent)
{
    if (index_of(parent)) return true;
    try {
        DepthIndex index;
        for (Actor* child = parent.first_child; child; child = child->next) {
            index.emplace_hint(index.end(), child->depth, child);
        }
        own_extras(parent).depth_index = std::move(index);
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

void add_to_index(Actor& actor)
{
    try {
        if (DepthIndex* const index = index_of(*actor.parent)) (*index)[actor.depth] = &actor;
    } catch (const std::bad_alloc&) {
        actor.parent->extras->depth_index.reset();
    }
}

void take_from_index(const Actor& actor)
{
    DepthIndex* const index = index_of(*actor.parent);
    if (!index || (actor.prev && actor.prev->depth == actor.depth)) return;
    if (actor.next && actor.next->depth == actor.depth) {
        index->at(actor.depth) = actor.next;
    } else {
        index->erase(actor.depth);
    }
}

// ---- The list of siblings

// The last child that is lower than `depth`; null when there is none. Timelines place from low to
// high, so the search goes on where the last one ended. What lies far from there is looked up.
Actor* last_below(Actor& parent, int32_t depth)
{
    constexpr int32_t near = 12;  // steps
    if (!parent.first_child || parent.first_child->depth >= depth) return nullptr;
    if (parent.last_child->depth < depth) return parent.last_child;

    Actor* child = parent.last_found ? parent.last_found : parent.first_child;
    for (int32_t steps = 0; child->depth >= depth || child->next->depth < depth; ++steps) {
        if (steps == near && ensure_index(parent)) {
            return parent.last_found = index_of(parent)->lower_bound(depth)->second->prev;
        }
        child = child->depth >= depth ? child->prev : child->next;
    }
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
    add_to_index(actor);
}

void unlink_sibling(Actor& actor)
{
    Actor& parent = *actor.parent;
    if (!actor.prev && parent.first_child != &actor) return;
    take_from_index(actor);
    if (parent.last_found == &actor) parent.last_found = actor.prev;
    (actor.prev ? actor.prev->next : parent.first_child) = actor.next;
    (actor.next ? actor.next->prev : parent.last_child) = actor.prev;
    actor.prev = actor.next = nullptr;
}

// Rounds only once, so that a stage that lies between pixels does not shift a point by a whole one.
vpoint nearest_pixel(const vmatrix& matrix, vpoint point)
{
    int32_t x = point.x * kUnitsPerPixel, y = point.y * kUnitsPerPixel;
    vmatrix_map_vpoint3(matrix, x, y);
    const auto pixel = [](int64_t units) {
        return saturate<int16_t>((units + kUnitsPerPixel / 2) >> 5);
    };
    return {pixel(x), pixel(y)};
}

}  // namespace

ActorRef::ActorRef(Actor* actor) : actor_(actor), serial_(actor ? actor->serial : 0) {}

const ActorExtras no_extras;

ActorExtras& own_extras(Actor& actor)
{
    if (!actor.extras) actor.extras = make_owned<ActorExtras>();
    return *actor.extras;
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
    if (!has_placement_link(actor.type)) {
        parent.has_settled_bounds = false;
        return;
    }
    actor.placement_next = parent.placement_head;
    if (parent.placement_head) parent.placement_head->placement_prev = &actor;
    parent.placement_head = &actor;
}

void unlink_actor(Actor& actor)
{
    if (!actor.parent) return;
    unlink_sibling(actor);
    Actor& parent = *actor.parent;
    if (std::exchange(actor.is_settled, false)) parent.has_settled_bounds = false;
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
    const bool only_translation = differ_only_in_place(old, matrix);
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

void place_in(Actor& actor, const Actor& parent)
{
    const vspoint lost = lost_by_rounding(actor.local_matrix, parent.world_matrix);
    actor.world_remainder = {parent.world_remainder.x + lost.x, parent.world_remainder.y + lost.y};
    vmatrix_multiply(actor.world_matrix, actor.local_matrix, parent.world_matrix);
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

vpoint point_in(const Actor& actor, vpoint on_screen)
{
    vmatrix inverse;
    vmatrix_inverse2(inverse, current_world_matrix(actor));
    return nearest_pixel(inverse, on_screen);
}

vpoint point_on_screen(const Actor& actor, vpoint own)
{
    return nearest_pixel(current_world_matrix(actor), own);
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

// ---- The player calls none of this

void q5_actorPoolSetActorLastAdded(Actor& actor)
{
    if (!actor.parent || actor.removed) return;
    const int32_t depth = actor.next ? actor.parent->last_child->depth + 1 : actor.depth;
    unlink_actor(actor);
    actor.depth = depth;
    link_actor(*actor.parent, actor);
    mark_changed(actor, ActorFlag::matrix_changed);
}

bool q5_eventProcess_Util_CheckRelation(const Actor* a, const Actor* b, const Actor*& common)
{
    for (common = a; common; common = common->parent) {
        for (const Actor* above = b; above; above = above->parent) {
            if (above == common) return common == a;
        }
    }
    return a == b;
}
