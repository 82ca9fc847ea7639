// Texts in the fonts of the host and cached clips have pictures of their own. Those that nobody
// sees can go: the next draw that needs one makes it again.

#include <utility>

#include "content/upward_calls.h"
#include "display/offscreen/cached_bitmap.h"
#include "display/render/bounds_update.h"
#include "display/render/clip_stack.h"
#include "display/render/draw_walk.h"
#include "display/tree/actor_pool.h"
#include "display/tree/tree_walk.h"
#include "text/device/field_layout.h"

namespace {

// Hidden, transparent, off the screen, or cut away by what stands above it.
bool is_unseen(ActorPool& pool, const Actor& actor)
{
    if (is_transparent(actor.world_colour)) return true;
    const ActListScope list(pool, actor);
    vsrect seen = visible_inside(pool, actor.screen_bounds);
    for (const Actor* above = &actor; above; above = above->parent) {
        if (above->invisible) return true;
        const Actor* const mask = extras_of(*above).mask.get();
        if (mask) seen = common_part(seen, mask->drawn_bounds);
    }
    return is_empty_bounds(seen);
}

void drop_pictures(DeviceTextObject& text)
{
    text.tiles.clear();
    text.drawn_runs.clear();
}

}  // namespace

void release_unseen_pictures(ActorPool& pool)
{
    const auto look_at = [&](Actor& actor) {
        DeviceTextField* const text = actor.device_text.get();
        CacheAsBitmapState* const cache = actor.cache_state.get();
        // A hidden clip may be drawn into a bitmap again and again.
        const bool is_in_use = (text && std::exchange(text->was_drawn, false)) ||
                               (cache && std::exchange(cache->was_drawn, false));
        if ((!text && !cache) || is_in_use || !is_unseen(pool, actor)) return true;
        if (text) drop_pictures(text->on_screen);
        if (text && text->in_picture) drop_pictures(*text->in_picture);
        if (cache) cache->target = nullptr;
        return true;
    };
    if (pool.root) walk_tree(*pool.root, look_at, [](Actor&) {});
}
