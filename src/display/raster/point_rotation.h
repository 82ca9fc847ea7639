// Turns points of the screen in space. Lengths are in 1/32 pixel, angles in degrees.
//
// The player calls none of this.

#pragma once

#include <cstdint>

struct Actor;
struct ActorPool;

struct SpacePoint {
    int32_t x = 0, y = 0, z = 0;  // z is the depth behind the screen
    bool operator==(const SpacePoint&) const = default;
};

// About the vertical line at `pivot_x`, and about the horizontal one at `pivot_y`. The point's
// earlier depth has no part in it.
SpacePoint q5_actorPoolYRotatePosition(SpacePoint point, int32_t angle, int32_t pivot_x);
SpacePoint q5_actorPoolXRotatePosition(SpacePoint point, int32_t angle, int32_t pivot_y);

// Makes the box around the turned corners of a clip in perspective dirty, as an eye sees them that
// is 960 pixels in front of the screen's origin. False for a clip that was never turned.
bool q5_actorPoolAddDirtyRectByRotation(ActorPool& pool, const Actor& actor);
