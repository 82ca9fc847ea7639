#include "display/input/hit_tests.h"

#include <algorithm>

#include "base/curve_solver.h"
#include "base/numbers.h"
#include "display/masks/mask_targets.h"
#include "display/render/bounds_update.h"
#include "display/tree/actor_pool.h"

namespace {

// Where an edge meets a level line.
struct Crossing {
    int32_t x;
    bool filled_left, filled_right;
};

int32_t x_at(const CurveRecord& edge, int32_t y)
{
    int32_t x = edge.start.x;
    if (edge.is_straight) {
        const double share = (double(y) - edge.start.y) / (double(edge.end.y) - edge.start.y);
        return to_integer<int32_t>(x + share * (double(edge.end.x) - x));
    }
    vis_bezier_get_x_from_y_with_t(y, {edge.control, edge.start, edge.end}, x);
    return x;
}

// Ascending by x. An edge counts without its lower end, so that a corner is crossed once.
Vector<Crossing> crossings_at(const StyledOutline& outline, int32_t y)
{
    Vector<Crossing> crossings;
    size_t next = 0;
    for (const StyleRun& run : outline.runs) {
        for (; next < std::min<size_t>(run.end, outline.curves.size()); ++next) {
            const CurveRecord& edge = outline.curves[next];
            const bool goes_down = edge.start.y <= y;
            if (goes_down == (edge.end.y <= y) || (run.fill0 == kNoStyle && run.fill1 == kNoStyle))
                continue;
            crossings.push_back({x_at(edge, y), (goes_down ? run.fill1 : run.fill0) != kNoStyle,
                                 (goes_down ? run.fill0 : run.fill1) != kNoStyle});
        }
    }
    std::ranges::sort(crossings, {}, &Crossing::x);
    return crossings;
}

}  // namespace

bool q5_spriteHitAreaPointIn(const ActorPool& pool, const Actor& clip, vspoint point)
{
    const ActorRef& area = extras_of(clip).hit_area;
    if (!area.is_set()) return contains(clip.screen_bounds, point);
    if (area.get()) return contains(area.get()->screen_bounds, point);
    if (!pool.level0) return false;

    const Actor* actor = &q5_actorPoolGetLastSetActor(*pool.root);
    for (; actor; actor = next_in_placement_order(*actor)) {
        if (actor->character_id != 0 && contains(actor->screen_bounds, point)) return true;
    }
    return false;
}

bool q5_actorPoolMakeButtonHitInfo2(ButtonHitInfo& info, const Shared<MaskSlab>& mask)
{
    if (!info.slab || (!mask && !info.is_pending)) return false;
    info.is_pending = false;
    info.image.reset();

    const vsrect area = mask ? common_part(info.slab->covered, mask->covered) : info.slab->covered;
    if (is_empty_bounds(area)) return true;
    vrect pixels;
    vsrect_to_vrect(area, pixels);
    info.image = HitImage{pixels, info.slab, mask};
    return true;
}

bool q5_actorPoolShapeHitTestWithPointCore(const StyledOutline& outline, vspoint point)
{
    bool is_inside = false;
    for (const Crossing& crossing : crossings_at(outline, point.y)) {
        if (crossing.filled_left == crossing.filled_right || crossing.x > point.x) continue;
        if (crossing.x == point.x) return true;
        is_inside = !is_inside;
    }
    return is_inside;
}

bool q5_actorPoolShapeHitTestWithPointCoreFine(const StyledOutline& outline, vspoint point,
                                               bool coarse)
{
    if (coarse) return q5_actorPoolShapeHitTestWithPointCore(outline, point);
    bool is_filled = false;
    for (const Crossing& crossing : crossings_at(outline, point.y)) {
        if (crossing.x >= point.x) return is_filled || crossing.x == point.x;
        is_filled = crossing.filled_right;
    }
    return false;
}
