#include "display/render/focus_rectangle.h"

#include "display/render/bounds_update.h"
#include "display/tree/actor_pool.h"

namespace {

// A clip hides it for all that stands inside it, by `_visible` or by a `_focusrect` that nothing
// nearer to the actor overrides.
bool shows_focus(const Actor& actor)
{
    uint8_t choice = kUnsetByte;
    for (const Actor* above = &actor; above; above = above->parent) {
        if (above->invisible) return false;
        if (choice == kUnsetByte) choice = above->focus_rect;
    }
    return choice != 0;
}

vsrect bounds_of_focus(const ActorPool& pool)
{
    const Actor* const actor = pool.focused_actor.get();
    const bool is_shown =
        pool.show_focus_rect && actor && has_placement_link(actor->type) && shows_focus(*actor);
    return is_shown ? actor->screen_bounds : kEmptyBounds;
}

}  // namespace

void update_focus_rectangle(ActorPool& pool)
{
    const vsrect bounds = bounds_of_focus(pool);
    if (bounds == pool.focus_rectangle) return;
    add_dirty_bounds(pool, std::exchange(pool.focus_rectangle, bounds));
    add_dirty_bounds(pool, bounds);
}

void draw_focus_rectangle(ActorPool& pool)
{
    constexpr uint32_t yellow = 0xFFFF00;
    constexpr float line_width = 5;  // of which the inner half is seen

    const vsrect area = visible_part(pool, pool.focus_rectangle);
    if (is_empty_bounds(area)) return;
    q5_rendererDrawRectangle(pool.renderer, pool.focus_rectangle, yellow, line_width, 255, area);
}
