// A mask is drawn once into a target as large as the surface, pixel on pixel. The target's alpha
// then masks all that is drawn under it, until the mask itself changes.

#pragma once

#include <cstdint>

#include "base/memory.h"
#include "base/rectangles.h"
#include "content/library/gpu_memory.h"

struct Actor;
struct ActorPool;

struct MaskSlab {
    MaskSlab(ActorPool& pool, const vsrect& bounds);
    ~MaskSlab();
    MaskSlab(const MaskSlab&) = delete;
    MaskSlab& operator=(const MaskSlab&) = delete;

    vsrect covered;       // the pixels where the mask may let anything through; 1/32 pixel
    uint32_t target = 0;  // a VGFboId; 0 when there is nothing to let through
    int32_t width = 0, height = 0;
    VMemoryShare memory;
};

// What a mask and all below it cover, whatever their colours. An actor keeps its slab, as long as
// there is memory for it.
Shared<MaskSlab> mask_slab_of(ActorPool& pool, Actor& mask);

// What both let through.
Shared<MaskSlab> q5_ActorPoolMergeMaskSlab(ActorPool& pool, const MaskSlab& a, const MaskSlab& b);
