#include "display/input/dragging.h"

#include <algorithm>

#include "base/numbers.h"
#include "display/input/mouse_target.h"
#include "display/script_ops/clip_operations.h"
#include "display/script_ops/clip_properties.h"
#include "display/tree/actor_pool.h"
#include "display/tree/tree_walk.h"

namespace {

vpoint within(const std::optional<vrect>& constraint, vpoint point)
{
    if (!constraint) return point;
    return {std::clamp(point.x, constraint->x1, constraint->x2),
            std::clamp(point.y, constraint->y1, constraint->y2)};
}

// The point of the clip that `_x` and `_y` place.
vpoint origin_of(const Actor& clip)
{
    const vspoint corner = window_corner(clip);
    return {saturate<int16_t>(corner.x / kUnitsPerPixel),
            saturate<int16_t>(corner.y / kUnitsPerPixel)};
}

void move_origin_to(VgI& vgi, Actor& clip, vpoint screen_point)
{
    const vpoint place = point_in(*clip.parent, screen_point);
    q5_vgSetActorProperty(vgi, clip, {.number = place.x}, PropertyType::x);
    q5_vgSetActorProperty(vgi, clip, {.number = place.y}, PropertyType::y);
}

// "/menu/item" for `_level0.menu.item`, and nothing for the main movie.
String q5_eventProcess_Util_DropTargetPath(const VgI& vgi, const Actor& clip)
{
    String path = q5_vgGetSpriteFullPath(vgi, clip);
    path.erase(0, path.find(kPathSeparator));
    std::ranges::replace(path, kPathSeparator, '/');
    return path;
}

}  // namespace

void q5_vgStartDrag(VgI& vgi, Actor& clip, bool lock_centre, std::optional<vrect> constraint)
{
    ActorPool& pool = *vgi.actor_pool;
    if (clip.removed || !clip.parent || pool.drag.actor.get() == &clip) return;
    if (constraint) {
        constraint =
            rectangle_between(point_on_screen(*clip.parent, {constraint->x1, constraint->y1}),
                              point_on_screen(*clip.parent, {constraint->x2, constraint->y2}));
    }
    const vpoint pointer = within(constraint, pool.mouse_position);
    if (lock_centre) move_origin_to(vgi, clip, pointer);
    pool.drag = {&clip, constraint, lock_centre ? origin_of(clip) : point_in(clip, pointer)};
}

void q5_eventProcess_MouseEvent_Dragging(VgI& vgi)
{
    const ActorPool& pool = *vgi.actor_pool;
    Actor* const clip = pool.drag.actor.get();
    if (!clip) return;
    const vpoint origin = point_on_screen(*clip, origin_of(*clip));
    const vpoint held = point_on_screen(*clip, pool.drag.grab_offset);
    const vpoint wanted = {saturate<int16_t>(origin.x + pool.mouse_position.x - held.x),
                           saturate<int16_t>(origin.y + pool.mouse_position.y - held.y)};
    move_origin_to(vgi, *clip, within(pool.drag.constraint, wanted));
}

void q5_eventProcess_Util_SetDropTarget(VgI& vgi)
{
    const ActorPool& pool = *vgi.actor_pool;
    Actor* const dragged = pool.drag.actor.get();
    if (!dragged) return;
    const Actor* target = nullptr;
    const auto test = [&](const Actor& actor) {
        if (target || &actor == dragged) return false;
        if (actor.parent->type == ActorTypeCode::sprite &&
            q5_eventProcess_Util_CheckHitAreaInShape(pool, actor)) {
            target = actor.parent;
        }
        return true;
    };
    walk_tree_from_above(*pool.level0, test, [](Actor&) {});
    dragged->drop_target = target ? q5_eventProcess_Util_DropTargetPath(vgi, *target) : String();
}

void q5_vgStopDrag(VgI& vgi)
{
    q5_eventProcess_Util_SetDropTarget(vgi);
    vgi.actor_pool->drag = {};
}

vrect rectangle_between(vpoint a, vpoint b)
{
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}
