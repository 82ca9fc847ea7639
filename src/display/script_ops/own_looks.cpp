#include "display/script_ops/own_looks.h"

#include "display/offscreen/attached_bitmaps.h"
#include "display/offscreen/clip_rotation.h"
#include "display/script_ops/drawing_layers.h"
#include "display/tree/actor_pool.h"

OwnLooks::OwnLooks(Actor& clip) : rotation_(clip.rotation)
{
    if (const Actor* const layer = q5_actorPoolFindDynamicShape(clip)) {
        drawing_ = layer->drawing;
        drawn_shape_ = layer->drawn_shape;
    } else if (clip.first_child) {
        bitmap_ = clip.first_child->attached_bitmap;
    }
}

void OwnLooks::give_to(VgI& vgi, Actor& duplicate) const
{
    if (rotation_) duplicate.rotation = make_shared_value<ClipRotation>(*rotation_);
    if (drawing_) copy_drawing(*vgi.actor_pool, *drawing_, *drawn_shape_, duplicate);
    if (bitmap_) attach_bitmap_below_all(vgi, duplicate, *bitmap_);
}
