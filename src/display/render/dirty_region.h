// The part of the screen that the next draw renews.
//
// Whatever changes the picture reports the area that it covered and the area that it covers now.
// One rectangle encloses them all. Nothing needs to be reported while the whole screen is due.

#pragma once

#include <cstdint>

#include "base/rectangles.h"

struct Actor;
struct ActorPool;

struct DirtyRectList {
    bool is_dirty = false;
    vsrect area;              // when dirty; 1/32 pixel
    bool full_redraw = true;  // the whole screen, whatever the area

    bool needs_draw() const { return is_dirty || full_redraw; }
    void clear() { is_dirty = full_redraw = false; }
};

// Adds a rectangle in 1/32 pixel, limited to the stage and to the scroll rectangles in force.
void q5_actorPoolAddDirtyRect(ActorPool& pool, int32_t x1, int32_t y1, int32_t x2, int32_t y2);

// The same unless the whole screen is redrawn anyway, or the bounds are empty.
void add_dirty_bounds(ActorPool& pool, const vsrect& bounds);

// For an actor that is taken away, hidden or put at another depth: its place on the screen, as far
// as the nearest scroll rectangle shows it. A mask counts with all that stands beside it. The
// pictures of cached clips above it are renewed.
void add_dirty_place_of(ActorPool& pool, const Actor& actor);

// Fills the dirty area with the background of the stage.
void q5_actorPoolClearDirtyRect(ActorPool& pool);

// ---- The player calls none of this

// As q5_actorPoolAddDirtyRect, limited to the mask of the actor or of the nearest masked one above
// it.
void q5_actorPoolAddDirtyRectWithMask(ActorPool& pool, const Actor& actor, int32_t x1, int32_t y1,
                                      int32_t x2, int32_t y2);
