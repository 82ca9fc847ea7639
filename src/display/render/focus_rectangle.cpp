#include "display/render/focus_rectangle.h"

#include "display/render/bounds_update.h"
#include "display/tree/actor_pool.h"

namespace {

vsrect bounds_of_focus(const ActorPool& pool)
{
    const Actor* const actor = pool.focused_actor.get();
    const bool is_shown = pool.show_focus_rect && actor && !actor->invisible &&
                          actor->focus_rect != 0 && has_placement_link(actor->type);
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
