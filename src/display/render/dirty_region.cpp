#include "display/render/dirty_region.h"

#include "display/render/bounds_update.h"
#include "display/tree/actor_pool.h"

namespace {

// The common part; false when there is none.
bool narrow(vsrect& rect, const vsrect& limit)
{
    vsrect_intersect(rect, rect, limit);
    return !vsrect_is_null(rect);
}

}  // namespace

void q5_actorPoolAddDirtyRect(ActorPool& pool, int32_t x1, int32_t y1, int32_t x2, int32_t y2)
{
    vsrect added = {x1, y1, x2, y2};
    if (!narrow(added, pool.stage_clip)) return;

    const ActList* const above = pool.clip_stack.top();
    if (above && above->has_scroll_rect) {
        vsrect_intersect(added, added, above->clip);
        if (added.x1 >= added.x2 || added.y1 >= added.y2) return;
    }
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

void q5_actorPoolAddDirtyRectWithMask(ActorPool& pool, const Actor& actor, int32_t x1, int32_t y1,
                                      int32_t x2, int32_t y2)
{
    vsrect added = {x1, y1, x2, y2};
    for (const Actor* above = &actor; above; above = above->parent) {
        const Actor* const mask = above->mask.get();
        if (!mask) continue;
        if (!narrow(added, mask->screen_bounds)) return;
        break;
    }
    q5_actorPoolAddDirtyRect(pool, added.x1, added.y1, added.x2, added.y2);
}

void add_dirty_place_of(ActorPool& pool, const Actor& actor)
{
    vsrect place = actor.screen_bounds;
    if (pool.dirty.full_redraw || is_empty_bounds(place)) return;
    for (const Actor* above = &actor; above; above = above->parent) {
        if (!above->scroll_rect) continue;
        if (!narrow(place, above->scroll_rect->screen)) return;
        break;
    }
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
