#include "display/offscreen/mask_layers.h"

#include "display/offscreen/mask_targets.h"
#include "display/render/bounds_update.h"
#include "display/tree/actor.h"
#include "vg/vector_graphics.h"

MaskLayers::~MaskLayers()
{
    if (applied_target_ != 0) ovgSetMaskHandleZKI(0);
}

void MaskLayers::begin(Actor& mask)
{
    // The slab is drawn unmasked, since it outlives this draw.
    if (std::exchange(applied_target_, 0) != 0) ovgSetMaskHandleZKI(0);
    Shared<MaskSlab> slab = mask_slab_of(pool_, mask);
    if (!layers_.empty()) slab = q5_ActorPoolMergeMaskSlab(pool_, *layers_.back().slab, *slab);
    layers_.push_back({std::move(slab), mask.parent, mask.clip_depth});
}

void MaskLayers::end_below(const Actor& actor)
{
    while (!layers_.empty() && layers_.back().parent == actor.parent &&
           layers_.back().last_depth < actor.depth) {
        layers_.pop_back();
    }
}

void MaskLayers::end_inside(const Actor& parent)
{
    while (!layers_.empty() && layers_.back().parent == &parent) layers_.pop_back();
}

bool MaskLayers::apply(vsrect& area)
{
    uint32_t target = 0;
    if (!layers_.empty()) {
        const MaskSlab& slab = *layers_.back().slab;
        area = common_part(area, slab.covered);
        target = slab.target;
    }
    if (is_empty_bounds(area)) return false;
    if (std::exchange(applied_target_, target) != target) ovgSetMaskHandleZKI(target);
    return true;
}
