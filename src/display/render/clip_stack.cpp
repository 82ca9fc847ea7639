#include "display/render/clip_stack.h"

#include "display/offscreen/borrowed_stage.h"
#include "display/offscreen/cached_bitmap.h"
#include "display/render/bounds_update.h"
#include "display/tree/actor_pool.h"

namespace {

// A flat picture holds all of its clip, so that it can scroll behind the window.
bool limits_its_children(const Actor& actor)
{
    return actor.scroll_rect && !(is_being_built(actor) && picture_use(actor) == PictureUse::flat);
}

const vsrect& visible_area(const ActorPool& pool)
{
    const Vector<ActList>& lists = pool.clip_stack.lists;
    return lists.empty() || lists.back().empty() ? pool.stage_clip : lists.back().back().clip;
}

}  // namespace

ActListScope::ActListScope(ActorPool& pool) : pool_(pool) { pool.clip_stack.lists.emplace_back(); }

ActListScope::ActListScope(ActorPool& pool, const Actor& start) : ActListScope(pool)
{
    const Actor* const top = pool.borrowed_stage ? &pool.borrowed_stage->source() : nullptr;
    for (const Actor* actor = &start; actor != top && actor->parent; actor = actor->parent) {
        q5_actorPoolActListPush(pool, *actor->parent);
    }
}

ActListScope::~ActListScope() { pool_.clip_stack.lists.pop_back(); }

void q5_actorPoolActListPush(ActorPool& pool, const Actor& actor)
{
    if (!limits_its_children(actor)) return;
    vsrect clip = visible_area(pool);
    if (actor.scroll_rect) clip = common_part(clip, actor.scroll_rect->screen);
    pool.clip_stack.lists.back().push_back({&actor, clip});
}

void q5_actorPoolActListPop(ActorPool& pool, const Actor& actor)
{
    ActList& list = pool.clip_stack.lists.back();
    if (!list.empty() && list.back().actor == &actor) list.pop_back();
}

vsrect visible_part(const ActorPool& pool, const vsrect& bounds)
{
    return common_part(touched_pixels(bounds), touched_pixels(visible_area(pool)));
}

vsrect visible_inside(const ActorPool& pool, const vsrect& bounds)
{
    const vsrect inside = inflated(bounds, -kUnitsPerPixel);
    return visible_part(pool, is_empty_bounds(inside) ? bounds : inside);
}
