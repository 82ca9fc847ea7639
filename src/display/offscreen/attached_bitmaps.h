// Bitmaps of scripts on the stage: each is a shape, a rectangle that is filled with the bitmap.

#pragma once

#include <cstdint>

#include "display/tree/actor_ref.h"

struct Actor;
struct ActorPool;
struct BitmapDataRecord;
struct VgI;

// Places the bitmap in a clip, at a depth of scripts. Null when the clip is gone or the bitmap
// disposed of.
Actor* q5_vgMovieClipAttachBitmap(VgI& vgi, Actor& target, BitmapDataRecord& bitmap, int32_t depth);

// The actor that stands for a bitmap where a clip is asked for: the newest one that it is attached
// as. Null when there is none.
Actor* actor_of_bitmap(const BitmapDataRecord& bitmap);

// While a bitmap is drawn that is attached nowhere, a hidden actor in the main movie stands for it.
class BitmapStandIn {
public:
    // Null is no bitmap, and needs none.
    BitmapStandIn(ActorPool& pool, BitmapDataRecord* bitmap);
    ~BitmapStandIn();
    BitmapStandIn(const BitmapStandIn&) = delete;
    BitmapStandIn& operator=(const BitmapStandIn&) = delete;

private:
    ActorPool& pool_;
    ActorRef actor_;
};

// At the depth of drawings, where duplicates get their bitmap.
void attach_bitmap_below_all(VgI& vgi, Actor& target, BitmapDataRecord& bitmap);
