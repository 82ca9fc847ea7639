// How the host turns, scales and moves the whole stage. All of it is in the matrix of the root, so
// touches find what is shown. Laying the movie onto the screen anew (a resize, another alignment or
// scale mode) takes it out again.

#pragma once

#include <cstdint>

#include "base/affine_matrix.h"

struct SwfPlayer;

// ---- Any transform. The middle of the movie's frame stays where it is while it turns or grows.

void rotate_stage(SwfPlayer& player, VFIXED degrees);
void scale_stage(SwfPlayer& player, VFIXED x_factor, VFIXED y_factor);
// By the whole pixels of these.
void translate_stage(SwfPlayer& player, VFIXED x, VFIXED y);
void reset_stage_transform(SwfPlayer& player);

// ---- A screen that is held another way

// Draws the movie unscaled onto a surface that is turned by 0 to 3 quarters against the display.
void turn_screen(SwfPlayer& player, int32_t quarters);

// The surface is the display again. The movie has still to be laid onto it.
void straighten_screen(SwfPlayer& player);

// ---- The player calls none of this

// Turns the stage by a quarter on a wide screen, and back when it is turned already.
void swf_rotateFrame90(SwfPlayer& player);
