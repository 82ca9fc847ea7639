#include "display/render/clip_stack.h"

#include "display/tree/actor_pool.h"

namespace {

bool limits_its_children(const Actor& actor)
{
    return actor.first_child && (actor.scroll_rect || actor.cache_state);
}

void add_to_list(ActList& list, const Actor& actor)
{
    if (actor.cache_state) list.has_cached_bitmap = true;
    if (!actor.scroll_rect) return;
    list.has_scroll_rect = true;
    vsrect_intersect(list.clip, list.clip, actor.scroll_rect->screen);
}

}  // namespace

ActListScope::ActListScope(ActorPool& pool, const Actor& start) : pool_(pool)
{
    ActList list;
    list.clip = pool.stage_clip;
    for (Actor* above = start.parent; above; above = above->parent) {
        if (limits_its_children(*above)) list.actors.insert(list.actors.begin(), above);
    }
    for (const Actor* above : list.actors) add_to_list(list, *above);
    pool.clip_stack.lists.push_back(std::move(list));
}

ActListScope::~ActListScope() { pool_.clip_stack.lists.pop_back(); }

void q5_actorPoolActListPush(ActorPool& pool, Actor& actor)
{
    if (!limits_its_children(actor)) return;
    ActList& list = *pool.clip_stack.top();
    list.actors.push_back(&actor);
    add_to_list(list, actor);
}

void q5_actorPoolActListPop(ActorPool& pool, const Actor& actor)
{
    ActList& list = *pool.clip_stack.top();
    if (list.actors.empty() || list.actors.back() != &actor) return;
    list.actors.pop_back();
    list.has_cached_bitmap = list.has_scroll_rect = false;
    list.clip = pool.stage_clip;
    for (const Actor* above : list.actors) add_to_list(list, *above);
}
