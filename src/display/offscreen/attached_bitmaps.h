// Bitmaps of scripts on the stage: each is a shape, a rectangle that is filled with the bitmap.

#pragma once

#include <cstdint>

struct Actor;
struct BitmapDataRecord;
struct VgI;

// Places the bitmap in a clip, at a depth of scripts. Null when the clip is gone or the bitmap
// disposed of.
Actor* q5_vgMovieClipAttachBitmap(VgI& vgi, Actor& target, BitmapDataRecord& bitmap, int32_t depth);

// The actor that stands for a bitmap where a clip is asked for: the newest one that it is attached
// as, or else a hidden one in the main movie.
Actor* actor_of_bitmap(VgI& vgi, BitmapDataRecord& bitmap);

// At the depth of drawings, where duplicates get their bitmap.
void attach_bitmap_below_all(VgI& vgi, Actor& target, BitmapDataRecord& bitmap);
