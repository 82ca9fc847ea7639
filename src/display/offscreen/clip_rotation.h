// Clips that are turned in space. Their cached picture is drawn flat first, and then turned.
//
// There are two kinds. _rotationxz and _rotationyz turn about one axis, seen from in front of the
// clip. _xrotation and _yrotation turn about both, seen from the eye that scripts place with the
// global View. Where several are set, the first of this list is drawn.

#pragma once

#include <cstdint>

#include "base/affine_matrix.h"
#include "display/offscreen/cached_bitmap.h"

struct Renderer;

// The near one is the left edge, or the top.
enum class RotationAxis : int32_t { near_edge = 0, centre = 1, far_edge = 2 };

// Angles are degrees, from -180 to 180.
struct ClipRotation {
    double xz = 0, yz = 0;  // about the vertical axis, about the horizontal one
    RotationAxis axis = RotationAxis::centre;
    int32_t quality = 1;  // only kept

    int32_t x_angle = 0, y_angle = 0;
    int16_t x_axis = 0, y_axis = 0;  // pixels up from the clip's bottom, and right of its left edge
    int32_t order = 0;               // not 0: about y first

    bool operator==(const ClipRotation&) const = default;
};

inline bool has_perspective(const ClipRotation& rotation)
{
    return rotation.x_angle != 0 || rotation.y_angle != 0;
}

// A new angle caches the clip; when the last one goes back to 0, the cache goes with it.
void set_clip_rotation(ActorPool& pool, Actor& actor, const ClipRotation& rotation);

// Marks the clips in perspective when scripts have moved the eye.
void follow_the_eye(ActorPool& pool);

// ---- Geometry, in whole pixels

inline double turn_in_radians(int32_t degrees)
{
    return (degrees < 0 ? degrees + 360 : degrees) * 3.141592 / 180;
}

struct PictureCorners {
    vspoint top_left, top_right, bottom_right, bottom_left;
};

// Where the corners of a picture come to lie when the bounds of its clip are turned about a
// vertical axis, or a horizontal one.
PictureCorners q5_actorPoolFindVerticesByXZRotation(const PicturePlace& place,
                                                    int32_t viewing_width, int32_t angle,
                                                    RotationAxis axis);
PictureCorners q5_actorPoolFindVerticesByYZRotation(const PicturePlace& place,
                                                    int32_t viewing_width, int32_t angle,
                                                    RotationAxis axis);

// All that the turned picture of a clip may paint, in 1/32 pixel; empty when it is seen edge on.
vsrect area_of_turn(const ActorPool& pool, const Actor& actor, const PicturePlace& place);

// ---- Drawing, inside the scissor rectangle

void draw_turned_picture(const ActorPool& pool, const Actor& actor, const PicturePlace& place);
void draw_on_corners(const Renderer& renderer, const OffscreenTarget& picture,
                     const PictureCorners& corners);
