// One pass over a world, as its last preparation left it, into the framebuffer that is bound:
//
//     the depth map of the shadows, if something has changed
//     sky, fog background, frames in the order of the draw list, particles, shadows
//     the effectors that play
//
// A pass can be repeated, with another scissor each time. It leaves framebuffer and viewport as
// they were; vgUseLastProgramZKI gives the rest back to the vector library.

#pragma once

#include "j3/scene/world.h"

// 1; 0 without an active camera; kOutOfMemory when the picture is not whole for that reason.
int32_t J3_RenderWorld(J3World& world);

// Clears the framebuffer that is bound, and its depth if the world tests that.
void J3_SetClearColorf(float red, float green, float blue, float alpha);
void J3_Clear(const J3World& world);
