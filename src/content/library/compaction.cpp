// Letting go of characters that nobody needs at the moment.

#include "content/library/resource_cache.h"
#include "content/tags/tag_parser.h"
#include "display/tree/actor_pool.h"

namespace {

// The next actor of a walk through the whole tree, parents before their children.
const Actor* next_in_tree(const Actor* actor)
{
    if (actor->first_child) return actor->first_child;
    while (actor && !actor->next) actor = actor->parent;
    return actor ? actor->next : nullptr;
}

void release_unused(Vector<ResourceIndex>& entries)
{
    for (ResourceIndex& entry : entries) {
        if (!entry.character || entry.in_use) continue;
        if (is_font(entry.type)) {
            entry.in_use = true;
        } else if (entry.character.owner_count() == 1) {
            entry.character = nullptr;
        }
    }
}

}  // namespace

void q5_cacheSetResourceMark(ResourceCache& cache, uint16_t id, uint8_t pool, bool in_use)
{
    if (id > kMainTimeline) return;
    if (ResourceIndex* const entry = q5_cacheGetResourceIndex(cache, id, pool)) {
        entry->in_use = in_use;
    }
}

void q5_cacheSetActorResourceMark(ResourceCache& cache, const Actor& actor, bool in_use)
{
    q5_cacheSetResourceMark(cache, actor.character_id, actor.pool_index, in_use);
}

void q5_cacheMarkResources(ResourceCache& cache)
{
    if (!cache.parser) return;
    const Actor* actor = cache.parser->actor_pool.root;
    for (; actor; actor = next_in_tree(actor)) q5_cacheSetActorResourceMark(cache, *actor, true);
}

void q5_cacheCompact(ResourceCache& cache)
{
    q5_cacheMarkResources(cache);
    for (const auto& pool : cache.pools) {
        release_unused(pool->entries);
        // Now the bitmaps that only shapes have held.
        release_unused(pool->entries);
    }
}
