#include "display/render/update_walk.h"

#include "base/results.h"
#include "base/scoped_value.h"
#include "content/library/resource_cache.h"
#include "content/shapes/shape_object.h"
#include "content/tags/tag_parser.h"
#include "display/input/button_state.h"
#include "display/input/hit_tests.h"
#include "display/render/actor_shapes.h"
#include "display/render/bounds_update.h"
#include "display/text_fields/text_update.h"
#include "display/tree/actor_pool.h"
#include "display/tree/actor_removal.h"
#include "display/tree/tree_walk.h"

namespace {

constexpr uint32_t kInheritedChanges = ActorFlag::matrix_changed | ActorFlag::colour_changed;
constexpr uint32_t kChangesOfLooks = kInheritedChanges | ActorFlag::ratio_changed;
constexpr uint32_t kChangesOfPlace =
    ActorFlag::matrix_changed | ActorFlag::ratio_changed | ActorFlag::child_changed;
constexpr uint32_t kAllChanges = kChangesOfLooks | kChangesOfPlace | ActorFlag::only_moved;

// ---- Shapes

bool is_on_screen(const ActorPool& pool, const vsrect& bounds)
{
    return !is_empty_bounds(bounds) && bounds.x1 <= pool.screen_rect->w && bounds.x2 >= 0 &&
           bounds.y1 <= pool.screen_rect->h && bounds.y2 >= 0;
}

// A shape off the screen is neither read nor made before it comes into sight.
bool stays_off_screen(const ActorPool& pool, Actor& actor)
{
    if (actor.flags & ActorFlag::is_mask || is_on_screen(pool, actor.screen_bounds)) return false;
    const vsrect bounds = mapped_bounds(actor.world_matrix, actor.own_bounds);
    if (is_empty_bounds(bounds) || is_on_screen(pool, bounds)) return false;
    actor.screen_bounds = bounds;
    actor.render_object = nullptr;
    return true;
}

void update_shape(ActorPool& pool, Actor& actor)
{
    if (!(actor.flags & kChangesOfLooks) && !actor.matrix_locked) return;
    if (stays_off_screen(pool, actor)) return;

    const auto shape = actor.drawn_shape ? actor.drawn_shape
                                         : q5_cacheGetResource<ShapeObject>(
                                               pool.cache, actor.character_id, actor.pool_index);
    if (!shape) return;
    q5_actorPoolMakeShapeObject(pool, actor, *shape);
}

void update_morph(ActorPool& pool, Actor& actor)
{
    if (!(actor.flags & kChangesOfLooks) || stays_off_screen(pool, actor)) return;
    q5_actorPoolMakeMorphObject(pool, actor);
}

// ---- Buttons

// The characters of a button's hit area, placed beside the stage for as long as it takes to measure
// them.
class HitArea {
public:
    HitArea(ActorPool& pool, Actor& button)
        : pool_(pool),
          no_actions_(pool.parser->suppress, true),
          actor_(make_actor(pool, ActorTypeCode::sprite))
    {
        actor_.flags = ActorFlag::no_events;
        actor_.parent = &button;
        actor_.world_matrix = button.world_matrix;
    }
    ~HitArea()
    {
        remove_children(pool_, actor_);
        free_actor(pool_, actor_);
    }
    HitArea(const HitArea&) = delete;
    HitArea& operator=(const HitArea&) = delete;

    vsrect measure(const Actor& button)
    {
        vsrect bounds = kEmptyBounds;
        place_button_looks(pool_, button, actor_, ButtonState::hit_area);
        for (Actor* child = actor_.first_child; child; child = child->next) {
            refresh_bounds(*child);
            grow_bounds(bounds, mapped_bounds(child->world_matrix, child->own_bounds));
        }
        return bounds;
    }

private:
    ActorPool& pool_;
    ScopedValue<bool> no_actions_;
    Actor& actor_;
};

void update_hit_box(ActorPool& pool, Actor& button)
{
    if (!(button.flags & ActorFlag::matrix_changed)) return;
    const vspoint place = {button.world_matrix.tx, button.world_matrix.ty};
    const bool only_moved = button.hit_box_measured && button.flags & ActorFlag::only_moved;
    if (!only_moved) {
        q5_actorPoolMakeButtonHitBounds(pool, button);
    } else if (!is_empty_bounds(button.hit_box)) {
        const int32_t dx = place.x - button.last_translation.x;
        const int32_t dy = place.y - button.last_translation.y;
        vsrect& box = button.hit_box;
        box = {box.x1 + dx, box.y1 + dy, box.x2 + dx, box.y2 + dy};
    }
    button.last_translation = place;
    button.hit_box_measured = true;
}

// ---- The walk

void measure_on_screen(ActorPool& pool, Actor& actor)
{
    vsrect bounds = kEmptyBounds;
    for (const Actor* child = actor.first_child; child; child = child->next) {
        if (!child->scene) grow_bounds(bounds, child->screen_bounds);
    }
    const vsrect earlier = std::exchange(actor.screen_bounds, bounds);
    if (!actor.has_opaque_background || earlier == bounds) return;
    add_dirty_bounds(pool, earlier);
    add_dirty_bounds(pool, bounds);
}

bool update_before_children(ActorPool& pool, Actor& actor)
{
    const bool parent_changed = actor.parent && actor.parent->flags & kInheritedChanges;
    if (!actor.needs_update && !parent_changed) return false;

    q5_actorTransMatrixUpdate(pool, actor);
    if (is_shape(actor.type)) update_shape(pool, actor);
    if (is_static_text(actor.type)) q5_actorPoolMakeTextObject(pool, actor);
    if (actor.text_field) q5_actorPoolMakeEditTextObject(pool, actor);
    if (actor.type == ActorTypeCode::morph_shape) update_morph(pool, actor);
    if (is_button(actor.type)) update_hit_box(pool, actor);
    q5_actorPoolActListPush(pool, actor);
    return true;
}

void update_after_children(ActorPool& pool, Actor& actor)
{
    q5_actorPoolActListPop(pool, actor);
    if (actor.flags & kChangesOfPlace) {
        actor.mask_slab = nullptr;
        if (has_placement_link(actor.type)) measure_on_screen(pool, actor);
        if (actor.type == ActorTypeCode::sprite) measure_pointer_reach(actor);
        if (actor.parent) actor.parent->flags |= ActorFlag::child_changed;
    }
    if (actor.bounds_stale) measure_bounds(actor);
    actor.flags &= ~kAllChanges;
    actor.needs_update = false;
}

}  // namespace

int32_t q5_actorPoolMakeAllRenderingObject(ActorPool& pool, Actor& start)
{
    if (!start.needs_update) return 0;
    try {
        const ActListScope list(pool, start);
        walk_tree(
            start, [&](Actor& actor) { return update_before_children(pool, actor); },
            [&](Actor& actor) { update_after_children(pool, actor); });
    } catch (const std::bad_alloc&) {
        return kOutOfMemory;
    }
    return 0;
}

void q5_actorTransMatrixUpdate(ActorPool& pool, Actor& actor)
{
    const Actor* const parent = actor.parent;
    if (!parent || actor.matrix_locked) return;  // the root's matrix is that of the stage

    if ((actor.flags | parent->flags) & ActorFlag::matrix_changed) {
        if (parent->flags & ActorFlag::matrix_changed) {
            if (!(parent->flags & ActorFlag::only_moved)) {
                actor.flags &= ~ActorFlag::only_moved;
            } else if (!(actor.flags & ActorFlag::matrix_changed)) {
                actor.flags |= ActorFlag::only_moved;
            }
        }
        vmatrix_multiply(actor.world_matrix, actor.local_matrix, parent->world_matrix);
        actor.flags |= ActorFlag::matrix_changed;
    }
    if ((actor.flags | parent->flags) & ActorFlag::colour_changed) {
        color_transform_multiply(actor.world_colour, actor.local_colour, parent->world_colour);
        actor.flags |= ActorFlag::colour_changed;
    }
    if (parent->flags & ActorFlag::is_mask) actor.flags |= ActorFlag::is_mask;

    if (!actor.scroll_rect) return;
    const vsrect window = mapped_bounds(actor.world_matrix, actor.scroll_rect->local);
    if (window == actor.scroll_rect->screen) return;
    add_dirty_bounds(pool, actor.scroll_rect->screen);
    add_dirty_bounds(pool, window);
    actor.scroll_rect->screen = window;
}

void q5_actorPoolMakeButtonHitBounds(ActorPool& pool, Actor& button)
{
    button.hit_box = HitArea(pool, button).measure(button);
}
