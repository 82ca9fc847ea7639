// Fills bitmaps of scripts with what the GPU has: a picture of the library, or a drawn actor.

#pragma once

#include <string_view>

#include "base/affine_matrix.h"
#include "base/color_transform.h"
#include "base/memory.h"
#include "base/rectangles.h"
#include "vg/vector_graphics.h"

struct Actor;
struct BitmapDataRecord;
struct VgI;

// Puts an image into the active target, pixel on pixel. Its first row becomes the top one, so that
// texts, turned clips and scenes can be drawn over it upright, as on the screen.
void draw_image_upright(VGHandle image, int32_t height);

// The way back, from the active target, which gives its lowest row first.
void read_pixels_upright(BitmapDataRecord& bitmap);

// A copy of the picture that the movie of `clip` exports under that name; none when there is no
// such picture. It counts as modified.
Shared<BitmapDataRecord> q5_vgBitmapDataLoadBitmap(VgI& vgi, const Actor& clip,
                                                   std::string_view export_name);

// Draws an actor, hidden or not, with a matrix and colours in place of its own, and tells all that
// shows the bitmap. `clip` are the pixels to draw in. False when nothing could be drawn.
bool q5_vgBitmapDataDraw(VgI& vgi, BitmapDataRecord& bitmap, Actor& source, const vmatrix& matrix,
                         const vcolor_transform& colour, const vrect& clip);
