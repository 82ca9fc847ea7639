#include "display/render/clip_stack.h"

#include "display/render/bounds_update.h"
#include "display/tree/actor_pool.h"

namespace {

bool limits_its_children(const Actor& actor)
{
    return actor.first_child && (actor.scroll_rect || actor.cache_state);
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
    Vector<const Actor*> above;
    for (const Actor* actor = start.parent; actor; actor = actor->parent) above.push_back(actor);
    for (size_t i = above.size(); i-- > 0;) q5_actorPoolActListPush(pool, *above[i]);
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
