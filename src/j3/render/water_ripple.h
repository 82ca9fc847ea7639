// A water surface that splashes run over.
//
// The heights stand in a grid that covers the screen more coarsely. Two maps hold the present and
// the last heights. A step writes the next heights over the last ones; the maps change places once
// the image has been taken from them. A surface at rest costs nothing.

#pragma once

#include <cstdint>

#include "base/memory.h"

struct J3Ripple {
    int32_t force = 255;    // the height of a splash
    float damping = 0.98f;  // what a step leaves of the heights
    float grid_scale = 1;   // cells per pixel of the target
    int32_t grid_width = 0, grid_height = 0;
    Vector<int32_t> current_heights, previous_heights;
    Vector<uint8_t> alpha_image;  // what shaders see of the heights: 127 is level
    int32_t activity = -1;        // the sum of the heights after the last step
    int32_t level_maps = 0;       // how many of the two are known to hold nothing but 0
};

// Makes a level surface for a target of this size in pixels, with about `scale` cells for a pixel.
void J3_CreateRippleEffectorBuffer(J3Ripple& ripple, int32_t width, int32_t height, float scale);

// One step. Tells whether the surface has to be drawn again.
bool J3_ProcessRippleEffector(J3Ripple& ripple);

// Brings the image up to date after a step.
void J3_ApplyRippleEffector(J3Ripple& ripple);

// Ends a step, after the image has been brought up to date.
void J3_SwapRippleEffectorBuffer(J3Ripple& ripple);

// ---- The player calls none of this

inline int32_t J3_GetRippleEffectorForce(const J3Ripple& ripple) { return ripple.force; }
inline void J3_SetRippleEffectorForce(J3Ripple& ripple, int32_t force) { ripple.force = force; }
inline float J3_GetRippleEffectorDamping(const J3Ripple& ripple) { return ripple.damping; }
inline void J3_SetRippleEffectorDamping(J3Ripple& ripple, float damping)
{
    ripple.damping = damping;
}

// A splash at a pixel of the target; those at the very edge are lost.
void J3_AddRippleEffectorPoint(J3Ripple& ripple, int32_t x, int32_t y);
