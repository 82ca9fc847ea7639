// How large actors are, as scripts see it. This needs no update of the stage: bounds are measured
// when somebody asks and something has changed since.

#pragma once

#include <algorithm>
#include <cstdint>

#include "display/tree/actor.h"

struct ActorPool;

// Nothing is inside.
inline bool is_empty_bounds(const vsrect& bounds)
{
    return bounds.x1 > bounds.x2 || bounds.y1 > bounds.y2;
}

// Widens bounds by others.
inline void grow_bounds(vsrect& bounds, const vsrect& added)
{
    if (added.x1 < bounds.x1) bounds.x1 = added.x1;
    if (added.y1 < bounds.y1) bounds.y1 = added.y1;
    if (added.x2 > bounds.x2) bounds.x2 = added.x2;
    if (added.y2 > bounds.y2) bounds.y2 = added.y2;
}

// What lies in both; empty when there is nothing.
inline vsrect common_part(const vsrect& a, const vsrect& b)
{
    return {std::max(a.x1, b.x1), std::max(a.y1, b.y1), std::min(a.x2, b.x2), std::min(a.y2, b.y2)};
}

// With a margin on every side; empty bounds stay empty.
inline vsrect inflated(const vsrect& bounds, int32_t margin)
{
    if (is_empty_bounds(bounds)) return kEmptyBounds;
    const auto moved = [](int32_t edge, int64_t distance) {
        constexpr int64_t farthest = INT32_MAX - kUnitsPerPixel;  // leaves room for rounding
        return int32_t(std::clamp(edge + distance, -farthest, farthest));
    };
    return {moved(bounds.x1, -margin), moved(bounds.y1, -margin), moved(bounds.x2, margin),
            moved(bounds.y2, margin)};
}

// What may be seen of bounds through a scroll rectangle, however its pixels are rounded.
inline vsrect part_in_window(const vsrect& bounds, const ScrollRect& window)
{
    const vsrect part = common_part(bounds, inflated(window.screen, 2 * kUnitsPerPixel));
    return is_empty_bounds(part) ? kEmptyBounds : part;
}

// Where an opaque background lies.
inline const vsrect& background_area(const Actor& actor)
{
    return actor.scroll_rect ? actor.scroll_rect->screen : actor.screen_bounds;
}

// The whole pixels that a rectangle touches. The far corner is where the last of them begins. Only
// such rectangles may be cut without losing a pixel that both parts touch.
inline vsrect touched_pixels(const vsrect& bounds)
{
    constexpr int32_t whole = ~(kUnitsPerPixel - 1), half = kUnitsPerPixel / 2;
    return {bounds.x1 & whole, bounds.y1 & whole, (bounds.x2 + half) & whole,
            (bounds.y2 + half) & whole};
}

// The bounds of a mapped rectangle; empty ones stay empty.
vsrect mapped_bounds(const vmatrix& matrix, const vsrect& bounds);

// Brings own_bounds and bounds_in_parent of the actor and of all below it up to date. Text fields
// are laid out for that, since their text may decide their size.
void q5_actorPoolBoundaryUpdate(ActorPool& pool, Actor& start);
