#include "display/offscreen/cached_bitmap.h"

#include "base/scoped_value.h"
#include "content/library/resource_cache.h"
#include "display/offscreen/borrowed_stage.h"
#include "display/offscreen/clip_rotation.h"
#include "display/render/bounds_update.h"
#include "display/tree/actor_pool.h"

namespace {

constexpr int32_t kLongestSide = 4999;  // pixels

// Pictures are built inside one another by calls, and content decides how deep clips stand.
constexpr int32_t kDeepestNesting = 32;

constexpr int32_t kHalfPixel = kUnitsPerPixel / 2;

// The clip is drawn in another way, with the same content.
void show_otherwise(ActorPool& pool, Actor& actor)
{
    add_dirty_place_of(pool, actor);
    mark_changed(actor, 0);
}

// ---- Where a picture lies

int32_t nearest_pixel(int32_t place) { return (place + kHalfPixel) >> 5; }

// How far the picture lies from where the clip is.
vspoint shift_to_whole_pixels(const vmatrix& world)
{
    return {nearest_pixel(world.tx) * kUnitsPerPixel - world.tx,
            nearest_pixel(world.ty) * kUnitsPerPixel - world.ty};
}

// What scripts mean by the clip's edges and centre.
vsrect shown_bounds(const Actor& actor)
{
    if (!actor.scroll_rect) return actor.screen_bounds;
    vsrect window = actor.scroll_rect->screen;
    window.x2 += kUnitsPerPixel;  // from the beginning of the last pixel to its end
    window.y2 += kUnitsPerPixel;
    return common_part(actor.screen_bounds, window);
}

std::optional<PicturePlace> place_of_picture(const Actor& actor)
{
    const auto is_too_long = [](int32_t from, int32_t to) {
        return (int64_t{to} - from + kHalfPixel) >> 5 > kLongestSide;
    };
    const vsrect& content = actor.cache_state->content;
    if (is_empty_bounds(content) || is_too_long(content.x1, content.x2) ||
        is_too_long(content.y1, content.y2)) {
        return std::nullopt;
    }
    const vspoint shift = shift_to_whole_pixels(actor.world_matrix);
    const auto box_of = [&](const vsrect& r) {
        return PixelBox{(r.x1 + shift.x) >> 5, (r.y1 + shift.y) >> 5, nearest_pixel(r.x2 + shift.x),
                        nearest_pixel(r.y2 + shift.y)};
    };
    PicturePlace place = {.picture = box_of(content), .bounds = box_of(content)};
    if (const vsrect bounds = shown_bounds(actor); !is_empty_bounds(bounds)) {
        place.bounds = box_of(bounds);
    }

    // A direct draw may paint the pixel that begins on the far edge. A filter has no room for it.
    if (picture_use(actor) != PictureUse::filtered) {
        ++place.picture.right;
        ++place.picture.bottom;
    }
    const int32_t width = place.picture.width(), height = place.picture.height();
    if (width < 1 || height < 1 || std::max(width, height) > 2 * kLongestSide) return std::nullopt;
    return place;
}

vmatrix matrix_into(const PixelBox& picture, const vmatrix& world)
{
    vmatrix matrix = world;
    matrix.tx = (nearest_pixel(world.tx) - picture.left) * kUnitsPerPixel;
    matrix.ty = (nearest_pixel(world.ty) - picture.top) * kUnitsPerPixel;
    return matrix;
}

// ---- Building

void build_picture(ActorPool& pool, Actor& actor, const vmatrix& matrix)
{
    CacheAsBitmapState& state = *actor.cache_state;
    const OffscreenTarget& target = *state.target;
    const uint32_t refused = pool.cache.refused_targets;
    state.rebuild_requested = true;  // until it is whole
    {
        const ScopedValue building(state.is_being_built, true);
        const DrawingInto picture(target);
        BorrowedStage stage(pool, actor, {target.width, target.height, matrix, actor.world_colour});
        q5_rendererClearRect(pool.renderer, pool.stage_clip, 0, 0);
        stage.draw();
    }
    state.matrix = matrix;
    state.colour = actor.world_colour;
    // Without memory, the masked and turned clips in it look otherwise.
    state.rebuild_requested = pool.cache.refused_targets != refused;
}

// ---- Filters

PictureCorners filter_corners(const ActorPool& pool, const ScriptFilter& filter)
{
    const RealScreen screen = real_screen(pool);
    const auto on_target = [&](vspoint point) {
        vmatrix_map_vpoint_txnshift(screen.stage, point, point);
        vmatrix_map_vpoint_txnshift(screen.to_target, point, point);
        return vspoint{point.x >> 5, nearest_pixel(point.y)};
    };
    PictureCorners corners = {on_target(filter.top_left), on_target(filter.top_right),
                              on_target(filter.bottom_right), on_target(filter.bottom_left)};
    if (screen.is_upside_down()) {
        std::swap(corners.top_left, corners.bottom_left);
        std::swap(corners.top_right, corners.bottom_right);
    }
    return corners;
}

}  // namespace

void q5_actorPoolCacheAsBitmapSet(ActorPool& pool, Actor& actor)
{
    if (!actor.cache_state && !actor.removed) {
        actor.cache_state = make_shared_value<CacheAsBitmapState>();
        show_otherwise(pool, actor);
    }
    actor.cache_as_bitmap = true;
}

void q5_actorPoolCacheAsBitmapUnset(ActorPool& pool, Actor& actor)
{
    actor.cache_as_bitmap = false;
    if (actor.filters || !actor.cache_state) return;
    actor.cache_state = nullptr;
    show_otherwise(pool, actor);
}

void q5_scriptRemoveFilters(ActorPool& pool, Actor& actor)
{
    actor.filters = nullptr;
    show_otherwise(pool, actor);
}

void set_filters(Actor& actor, Vector<ScriptFilter> filters)
{
    if (actor.cache_state) actor.cache_state->bypass = false;
    if (filters.empty() || actor.removed) return;
    auto kept = make_shared_value<Vector<ScriptFilter>>(std::move(filters));
    if (!actor.cache_state) actor.cache_state = make_shared_value<CacheAsBitmapState>();
    actor.filters = std::move(kept);
}

void bypass_cache(Actor& actor)
{
    if (!actor.cache_state) return;
    actor.cache_state->bypass = true;
    actor.cache_state->target = nullptr;
}

void q5_actorPoolCacheAsBitmapSetUpdateMovieClip(const Actor& actor)
{
    for (Actor* above = actor.parent; above; above = above->parent) {
        if (!above->cache_state) continue;
        above->cache_state->rebuild_requested = true;
        mark_changed(*above, 0);
    }
}

PictureUse picture_use(const Actor& actor)
{
    if (!actor.cache_state || !has_placement_link(actor.type)) return PictureUse::none;
    if (const ClipRotation* const rotation = actor.rotation.get()) {
        if (rotation->xz != 0) return PictureUse::turned_about_y;
        if (rotation->yz != 0) return PictureUse::turned_about_x;
        if (has_perspective(*rotation)) return PictureUse::perspective;
    }
    if (actor.cache_state->bypass) return PictureUse::none;
    return actor.filters ? PictureUse::filtered : PictureUse::flat;
}

vsrect measure_picture(const ActorPool& pool, Actor& actor, const vsrect& content)
{
    const PictureUse use = picture_use(actor);
    vsrect& held = actor.cache_state->content = content;
    if (use == PictureUse::filtered) held = shown_bounds(actor);
    if (is_turned(use) && actor.scroll_rect) held = common_part(held, actor.scroll_rect->screen);

    vsrect painted = inflated(content, kHalfPixel);
    if (use == PictureUse::filtered) grow_bounds(painted, inflated(held, kHalfPixel));
    if (actor.scroll_rect) painted = part_in_window(painted, *actor.scroll_rect);
    const auto place = is_turned(use) ? place_of_picture(actor) : std::nullopt;
    if (!place) return painted;

    // Without the shift, so that the result moves with the clip, by fractions of a pixel too.
    const vspoint shift = shift_to_whole_pixels(actor.world_matrix);
    const vsrect turned = area_of_turn(pool, actor, *place);
    if (is_empty_bounds(turned)) return painted;
    const vsrect unshifted = {turned.x1 - shift.x, turned.y1 - shift.y, turned.x2 - shift.x,
                              turned.y2 - shift.y};
    grow_bounds(painted, inflated(unshifted, kUnitsPerPixel));
    return painted;
}

bool is_being_built(const Actor& actor)
{
    return actor.cache_state && actor.cache_state->is_being_built;
}

std::optional<PicturePlace> q5_actorPoolCacheAsBitmapMake(ActorPool& pool, Actor& actor)
{
    if (pool.borrowed_stage && pool.borrowed_stage->nesting() >= kDeepestNesting) return {};
    CacheAsBitmapState& state = *actor.cache_state;
    if (state.is_being_built) return {};  // it is the mask of a clip inside itself
    state.was_drawn = true;
    const std::optional<PicturePlace> place = place_of_picture(actor);
    const PixelBox picture = place ? place->picture : PixelBox{};

    const OffscreenTarget* const old = state.target.get();
    if (!old || old->width != picture.width() || old->height != picture.height()) {
        state.target = nullptr;  // first, to make room
        state.target = make_offscreen_target(pool.cache, picture.width(), picture.height());
        state.rebuild_requested = true;
    }
    if (!state.target) return {};

    const vmatrix matrix = matrix_into(picture, actor.world_matrix);
    if (state.rebuild_requested || state.matrix != matrix || state.colour != actor.world_colour) {
        build_picture(pool, actor, matrix);
    }
    return place;
}

void q5_actorPoolCacheAsBitmapDraw(const ActorPool& pool, const Actor& actor,
                                   const PicturePlace& place)
{
    const PictureUse use = picture_use(actor);
    if (is_turned(use)) return draw_turned_picture(pool, actor, place);
    if (use == PictureUse::flat) return draw_picture_flat(pool, actor, place.picture);
    draw_on_corners(pool.renderer, *actor.cache_state->target,
                    filter_corners(pool, actor.filters->front()));
}

void draw_picture_flat(const ActorPool& pool, const Actor& actor, const PixelBox& picture)
{
    ovgFbo2SurfaceZKI(actor.cache_state->target->id, picture.left,
                      pool.renderer.height - picture.bottom);
}
