// One pass over a world, as its last preparation left it, into the framebuffer that is bound:
//
//     the depth map of the shadows, if something has changed
//     sky, fog background, frames in the order of the draw list, shadows, particles
//     the effectors that play
//
// A pass can be repeated, with another scissor each time. It leaves framebuffer and viewport as
// they were; vgUseLastProgramZKI gives the rest back to the vector library.

#pragma once

#include "j3/scene/world.h"

// kSuccess; 0 without an active camera; kOutOfMemory when the picture is not whole for that reason.
int32_t J3_RenderWorld(J3World& world);

// Sets the camera for who draws less than the whole of a prepared world, inside a ShaderScope.
void J3_Begin(J3Camera& camera);

// Clears the framebuffer that is bound, and its depth if the world tests that.
void J3_SetClearColorf(float red, float green, float blue, float alpha);
void J3_Clear(const J3World& world);

// ---- The player calls none of this

// Between J3_Begin and J3_End: trees of a prepared world, in their own order. Ending has nothing to
// do.
void J3_RenderFrame(J3World& world, J3Frame& tree);
void J3_RenderModel(J3World& world, J3Model& model);
inline void J3_End(J3Camera&) {}
