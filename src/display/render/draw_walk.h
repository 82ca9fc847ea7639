// Draws the display list, back to front, inside the dirty area.

#pragma once

#include <cstdint>

#include "vg/vector_graphics.h"

struct Actor;
struct ActorPool;
struct Renderer;
struct vcolor_transform;

// With `clear` the dirty area gets the background first. 0, or kOutOfMemory when memory ended. An
// actor that cannot be drawn is logged and left out.
//
// The whole screen counts as dirty afterwards. The tick clears that; after drawing into another
// target it is right.
int32_t q5_actorPoolDraw(ActorPool& pool, bool clear);

// Draws an actor and all below it where they are, inside the dirty area, as if nothing else stood
// on the stage. Lack of memory is thrown.
void draw_subtree(ActorPool& pool, Actor& top);

// Whether nothing in these colours can be seen.
bool is_transparent(const vcolor_transform& colour);

// Draws the paths of an actor's render object in the scissor rectangles that are set; all of them
// with one paint when it is given. Lack of memory is thrown; false when the vector library refuses
// something else.
bool q5_actorPoolDrawVGResShape(const Renderer& renderer, const Actor& actor,
                                VGHandle one_paint = 0);
