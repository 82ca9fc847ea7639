// What scripts have added to the looks of a clip and its duplicate gets too: its turn, and its
// drawing or else the bitmap that lies lowest in it.
//
// They are taken before the duplicate is placed, which may be where the original stands.

#pragma once

#include "base/memory.h"

struct Actor;
struct BitmapDataRecord;
struct ClipRotation;
struct DynamicShape;
struct ShapeObject;
struct VgI;

class OwnLooks {
public:
    explicit OwnLooks(Actor& clip);

    // The duplicate gets copies; only bitmaps are shared.
    void give_to(VgI& vgi, Actor& duplicate) const;

private:
    Shared<ClipRotation> rotation_;
    Shared<DynamicShape> drawing_;
    Shared<ShapeObject> drawn_shape_;
    Shared<BitmapDataRecord> bitmap_;
};
