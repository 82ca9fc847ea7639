#include "display/render/dirty_region.h"

#include "display/offscreen/cached_bitmap.h"
#include "display/render/bounds_update.h"
#include "display/tree/actor_pool.h"

void q5_actorPoolAddDirtyRect(ActorPool& pool, int32_t x1, int32_t y1, int32_t x2, int32_t y2)
{
    vsrect added = visible_part(pool, {x1, y1, x2, y2});
    if (is_empty_bounds(added)) return;

    DirtyRectList& dirty = pool.dirty;
    if (dirty.is_dirty) grow_bounds(added, dirty.area);
    dirty.area = added;
    dirty.is_dirty = true;
}

void add_dirty_bounds(ActorPool& pool, const vsrect& bounds)
{
    if (pool.dirty.full_redraw || is_empty_bounds(bounds)) return;
    q5_actorPoolAddDirtyRect(pool, bounds.x1, bounds.y1, bounds.x2, bounds.y2);
}

void add_dirty_place_of(ActorPool& pool, const Actor& actor)
{
    const bool hides_others = actor.clip_depth != 0 && actor.parent;
    vsrect place = hides_others ? actor.parent->drawn_bounds : actor.drawn_bounds;
    if (is_empty_bounds(place)) return;
    q5_actorPoolCacheAsBitmapSetUpdateMovieClip(actor);

    const Actor* above = actor.parent;
    while (above && !above->scroll_rect) above = above->parent;
    if (above) place = part_in_window(place, *above->scroll_rect);
    add_dirty_bounds(pool, place);
}

void q5_actorPoolClearDirtyRect(ActorPool& pool)
{
    const DirtyRectList& dirty = pool.dirty;
    if (!pool.root || !dirty.needs_draw()) return;
    const vsrect screen = {0, 0, pool.screen_rect->w, pool.screen_rect->h};
    q5_rendererClearRect(pool.renderer, dirty.full_redraw ? screen : dirty.area,
                         pool.root->background_colour, pool.root->background_alpha);
}

void q5_actorPoolAddDirtyRectWithMask(ActorPool& pool, const Actor& actor, int32_t x1, int32_t y1,
                                      int32_t x2, int32_t y2)
{
    vsrect added = {x1, y1, x2, y2};
    for (const Actor* above = &actor; above; above = above->parent) {
        const Actor* const mask = extras_of(*above).mask.get();
        if (!mask) continue;
        added = common_part(added, mask->screen_bounds);
        break;
    }
    add_dirty_bounds(pool, added);
}
