/*
 * Finds the part of the screen that a clip turned in space covers, and marks it dirty. Each corner
 * of the actor's screen bounds is turned about both axes, scaled by its depth and added to one
 * box, which then goes to the pool.
 */
#include "display/raster/point_rotation.h"

#include <cmath>

#include "base/numbers.h"
#include "display/offscreen/clip_rotation.h"
#include "display/render/bounds_update.h"
#include "display/tree/actor_pool.h"

namespace {

SpacePoint turned(SpacePoint point, const ClipRotation& rotation, vspoint pivot)
{
    const auto about_x = [&](SpacePoint p) {
        return q5_actorPoolXRotatePosition(p, rotation.x_angle, pivot.y);
    };
    const auto about_y = [&](SpacePoint p) {
        return q5_actorPoolYRotatePosition(p, rotation.y_angle, pivot.x);
    };
    const SpacePoint first = rotation.order != 0 ? about_y(point) : about_x(point);
    SpacePoint second = rotation.order != 0 ? about_x(first) : about_y(first);
    // Each turn works out depth afresh and ignores the earlier one, so the depth from the first
    // turn is added here.
    second.z += first.z;
    return second;
}

}  // namespace

SpacePoint q5_actorPoolYRotatePosition(SpacePoint point, int32_t angle, int32_t pivot_x)
{
    const double distance = double(point.x) - pivot_x, radians = turn_in_radians(angle);
    // At a quarter circle, a point 64 units right of the pivot lands on the pivot with a depth of
    // -64, nearer to the eye.
    return {pivot_x + to_integer<int32_t>(std::cos(radians) * distance), point.y,
            to_integer<int32_t>(-std::sin(radians) * distance)};
}

SpacePoint q5_actorPoolXRotatePosition(SpacePoint point, int32_t angle, int32_t pivot_y)
{
    // The same turn with x and y swapped. Depth changes its sign: at a quarter circle, a point 64
    // units below the pivot gets a depth of 64.
    const SpacePoint across = q5_actorPoolYRotatePosition({point.y, point.x}, angle, pivot_y);
    return {across.y, across.x, -across.z};
}

bool q5_actorPoolAddDirtyRectByRotation(ActorPool& pool, const Actor& actor)
{
    if (!actor.rotation) return false;
    const vsrect& bounds = actor.screen_bounds;
    // Nothing to mark, but the clip still counts as a turned one.
    if (is_empty_bounds(bounds)) return true;
    // The axes are in pixels, y_axis from the left edge and x_axis upwards from the bottom.
    const vspoint pivot = {bounds.x1 + actor.rotation->y_axis * kUnitsPerPixel,
                           bounds.y2 - actor.rotation->x_axis * kUnitsPerPixel};

    vsrect area = kEmptyBounds;
    for (const int32_t x : {bounds.x1, bounds.x2}) {
        for (const int32_t y : {bounds.y1, bounds.y2}) {
            constexpr double distance = 960 * kUnitsPerPixel;
            const SpacePoint corner = turned({x, y}, *actor.rotation, pivot);
            // A corner 960 pixels behind the screen is seen at half its distance from the origin.
            // The lower limit keeps the divisor positive for corners level with the eye or behind
            // it.
            const double scale = distance / std::max(corner.z + distance, 1.0);
            const auto seen_x = to_integer<int32_t>(corner.x * scale);
            const auto seen_y = to_integer<int32_t>(corner.y * scale);
            grow_bounds(area, {seen_x, seen_y, seen_x, seen_y});
        }
    }
    add_dirty_bounds(pool, area);
    return true;
}
