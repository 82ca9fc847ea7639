#include "display/render/update_walk.h"

#include "base/results.h"
#include "base/scoped_value.h"
#include "content/library/resource_cache.h"
#include "content/shapes/shape_object.h"
#include "content/tags/tag_parser.h"
#include "display/input/button_state.h"
#include "display/input/hit_tests.h"
#include "display/offscreen/cached_bitmap.h"
#include "display/offscreen/clip_rotation.h"
#include "display/render/actor_shapes.h"
#include "display/render/bounds_update.h"
#include "display/render/focus_rectangle.h"
#include "display/render/scene_clips.h"
#include "display/render/thin_lines.h"
#include "display/script_ops/drawing_layers.h"
#include "display/text_fields/text_update.h"
#include "display/tree/actor_pool.h"
#include "display/tree/actor_removal.h"
#include "display/tree/tree_walk.h"

namespace {

constexpr uint32_t kInheritedChanges = ActorFlag::matrix_changed | ActorFlag::colour_changed;
constexpr uint32_t kChangesOfLooks = kInheritedChanges | ActorFlag::ratio_changed;
constexpr uint32_t kAllChanges = kChangesOfLooks | ActorFlag::child_changed | ActorFlag::only_moved;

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
    if (!(actor.flags & kChangesOfLooks)) return;
    if (actor.drawing) {
        if (is_empty_bounds(actor.own_bounds)) return;
        q5_vgMakeDynamicShapeObject(actor);
    } else if (stays_off_screen(pool, actor)) {
        return;
    }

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

// Scripts see a field as it is on the screen, not as it is in a picture.
void update_text_field(ActorPool& pool, Actor& field)
{
    if (pool.is_moving) return show_text_field(pool, field);
    q5_actorPoolMakeEditTextObject(pool, field);
}

// ---- Buttons

// The characters of a button's hit area, placed beside the stage for as long as it takes to measure
// them.
class HitArea {
public:
    HitArea(ActorPool& pool, Actor& button)
        : pool_(pool),
          no_actions_(pool.parser->suppress, true),
          actor_(q5_actorPool_Util_CreateActor(pool, ActorTypeCode::sprite))
    {
        actor_.flags = ActorFlag::no_events;
        actor_.parent = &button;
        actor_.movie = button.movie;
        actor_.world_matrix = button.world_matrix;
    }
    ~HitArea()
    {
        q5_actorPoolRemoveMovieClipActor(pool_, actor_);
        free_actor(pool_, actor_);
    }
    HitArea(const HitArea&) = delete;
    HitArea& operator=(const HitArea&) = delete;

    vsrect measure(const Actor& button)
    {
        vsrect bounds = kEmptyBounds;
        place_button_looks(pool_, button, actor_, ButtonState::hit_area);
        for (Actor* child = actor_.first_child; child; child = child->next) {
            q5_actorPoolBoundaryUpdate(pool_, *child);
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
    if (!(button.flags & ActorFlag::matrix_changed) || pool.is_moving) return;
    const vspoint place = {button.world_matrix.tx, button.world_matrix.ty};
    std::optional<vspoint>& earlier = own_extras(button).hit_box_origin;
    const bool only_moved = earlier && button.flags & ActorFlag::only_moved;
    if (!only_moved) {
        q5_actorPoolMakeButtonHitBounds(pool, button);
    } else if (!is_empty_bounds(button.hit_box)) {
        const int32_t dx = place.x - earlier->x;
        const int32_t dy = place.y - earlier->y;
        vsrect& box = button.hit_box;
        box = {box.x1 + dx, box.y1 + dy, box.x2 + dx, box.y2 + dy};
    }
    earlier = place;
}

// ---- Cached clips

// Marks lead upwards, so a clip with a change anywhere below it has a marked child. The clip's own
// matrix and colours are compared when its picture is drawn.
void request_rebuilds(const ActorPool& pool, const Actor& actor)
{
    if (pool.is_moving) return;
    if (actor.needs_update && actor.parent && actor.parent->cache_state) {
        actor.parent->cache_state->rebuild_requested = true;
    }
    if (!actor.cache_state) return;
    if (actor.flags & ActorFlag::child_changed) actor.cache_state->rebuild_requested = true;

    // These look different at each place.
    const PictureUse use = picture_use(actor);
    if (use == PictureUse::perspective || use == PictureUse::filtered) {
        q5_actorPoolCacheAsBitmapSetUpdateMovieClip(actor);
    }
}

// ---- Places on the screen

// The places of a clip or a button on the screen, from those of its children.
void q5_actorPoolUpdateSpriteBoundary(const ActorPool& pool, Actor& actor)
{
    vsrect bounds = kEmptyBounds, painted = kEmptyBounds, reach = own_pointer_reach(actor);
    for (const Actor* child = actor.first_child; child; child = child->next) {
        if (!child->scene) grow_bounds(bounds, child->screen_bounds);
        grow_bounds(painted, child->drawn_bounds);
        grow_bounds(reach, pointer_reach(*child));
    }
    if (!is_button(actor.type)) actor.hit_box = reach;
    if (actor.scene) {
        grow_bounds(painted, actor.screen_bounds);
    } else {
        actor.screen_bounds = bounds;
    }

    if (picture_use(actor) != PictureUse::none) {
        painted = measure_picture(pool, actor, painted);
    } else if (actor.scroll_rect) {
        painted = part_in_window(painted, *actor.scroll_rect);
    }
    if (actor.has_opaque_background) grow_bounds(painted, background_area(actor));
    actor.drawn_bounds = painted;
}

void measure_on_screen(ActorPool& pool, Actor& actor)
{
    const vsrect earlier_bounds = actor.screen_bounds, earlier_painted = actor.drawn_bounds;
    const bool has_smooth_edges = actor.render_object && surface_has_samples();
    const int32_t reach_of_lines = reach_of_thin_lines(pool.root->world_matrix, actor);
    const int32_t reach = std::max(kUnitsPerPixel, reach_of_lines);
    if (has_placement_link(actor.type)) {
        q5_actorPoolUpdateSpriteBoundary(pool, actor);
    } else if (actor.drawing) {
        const vsrect painted = mapped_bounds(actor.world_matrix, actor.drawing->painted);
        actor.drawn_bounds = inflated(painted, reach);
    } else if (actor.device_text || has_smooth_edges || reach_of_lines > 0) {
        // They may colour pixels that their bounds do not touch.
        actor.drawn_bounds = inflated(actor.screen_bounds, reach);
    } else {
        actor.drawn_bounds = actor.screen_bounds;
    }

    // Everything else is reported by the shapes and texts that it consists of.
    if (actor.has_opaque_background && earlier_bounds != actor.screen_bounds) {
        add_dirty_bounds(pool, earlier_bounds);
        add_dirty_bounds(pool, actor.screen_bounds);
    }
    if (actor.cache_state || actor.drawing || actor.text_field || has_smooth_edges ||
        reach_of_lines > 0 || (is_a_mask(actor) && earlier_painted != actor.drawn_bounds)) {
        add_dirty_bounds(pool, earlier_painted);
        add_dirty_bounds(pool, actor.drawn_bounds);
    }
}

// ---- The walk

bool q5_actorPoolMakeRenderingObject(ActorPool& pool, Actor& actor)
{
    const bool parent_changed = actor.parent && actor.parent->flags & kInheritedChanges;
    if (!actor.needs_update && !parent_changed) return false;

    request_rebuilds(pool, actor);
    q5_actorTransMatrixUpdate(pool, actor);
    if (actor.scene && actor.flags & ActorFlag::matrix_changed) follow_with_scene(pool, actor);
    if (is_shape(actor.type)) update_shape(pool, actor);
    if (is_static_text(actor.type)) q5_actorPoolMakeTextObject(pool, actor);
    if (actor.text_field) update_text_field(pool, actor);
    if (actor.type == ActorTypeCode::morph_shape) update_morph(pool, actor);
    if (is_button(actor.type)) update_hit_box(pool, actor);
    q5_actorPoolActListPush(pool, actor);
    return true;
}

void update_after_children(ActorPool& pool, Actor& actor)
{
    q5_actorPoolActListPop(pool, actor);
    actor.mask_slab = nullptr;
    measure_on_screen(pool, actor);
    actor.flags &= ~kAllChanges;
    actor.needs_update = false;
}

void update_tree(ActorPool& pool, Actor& start)
{
    if (!start.needs_update) return;
    const ActListScope list(pool, start);
    walk_tree(
        start, [&](Actor& actor) { return q5_actorPoolMakeRenderingObject(pool, actor); },
        [&](Actor& actor) { update_after_children(pool, actor); });
}

void inherit_from(const Actor& parent, Actor& actor)
{
    if ((actor.flags | parent.flags) & ActorFlag::matrix_changed) {
        if (parent.flags & ActorFlag::matrix_changed) {
            if (!(parent.flags & ActorFlag::only_moved)) {
                actor.flags &= ~ActorFlag::only_moved;
            } else if (!(actor.flags & ActorFlag::matrix_changed)) {
                actor.flags |= ActorFlag::only_moved;
            }
        }
        place_in(actor, parent);
        actor.flags |= ActorFlag::matrix_changed;
    }
    if ((actor.flags | parent.flags) & ActorFlag::colour_changed) {
        color_transform_multiply(actor.world_colour, actor.local_colour, parent.world_colour);
        actor.flags |= ActorFlag::colour_changed;
    }
    if (parent.flags & ActorFlag::is_mask) actor.flags |= ActorFlag::is_mask;
}

}  // namespace

int32_t q5_actorPoolMakeAllRenderingObject(ActorPool& pool, Actor& start)
{
    try {
        if (start.parent) {
            // The walk takes the marks away that would have told the clips above.
            if (start.needs_update) q5_actorPoolCacheAsBitmapSetUpdateMovieClip(start);
            update_tree(pool, start);
            return 0;
        }
        follow_the_eye(pool);
        update_tree(pool, start);
        move_scenes(pool);
        update_tree(pool, start);
        update_focus_rectangle(pool);
    } catch (const std::bad_alloc&) {
        return kOutOfMemory;
    }
    return 0;
}

int32_t q5_actorPoolSpriteMove(ActorPool& pool, Actor& actor, const vmatrix& matrix,
                               const vcolor_transform& colour, vspoint remainder)
{
    actor.flags |= ActorFlag::matrix_changed;
    if (differ_only_in_place(actor.world_matrix, matrix)) actor.flags |= ActorFlag::only_moved;
    if (actor.world_colour != colour) actor.flags |= ActorFlag::colour_changed;
    actor.world_matrix = matrix;
    actor.world_remainder = remainder;
    actor.world_colour = colour;
    actor.needs_update = true;
    try {
        const ScopedValue moving(pool.is_moving, true), locked(actor.matrix_locked, true);
        const ScopedValue nothing_reported(pool.dirty, {});
        update_tree(pool, actor);
    } catch (const std::bad_alloc&) {
        actor.flags &= ~ActorFlag::only_moved;
        actor.needs_update = false;
        mark_changed(actor, kInheritedChanges);
        pool.dirty.full_redraw = true;
        return kOutOfMemory;
    }
    return 0;
}

void q5_actorTransMatrixUpdate(ActorPool& pool, Actor& actor)
{
    // The root's matrix is that of the stage.
    if (actor.parent && !actor.matrix_locked) inherit_from(*actor.parent, actor);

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
