// What masks let through, in the form in which drawing needs it.
//
// A mask that is one upright rectangle is only a scissor rectangle. Any other is drawn into a
// sheet: a target as large as the surface, whose alpha then masks pixel on pixel. Masks that lie
// apart share a sheet, and stay in it until they change. There are only a few sheets; where they
// are full, a mask pushes others out, and these are drawn again when they are needed.

#pragma once

#include <cstdint>

#include "base/memory.h"
#include "base/rectangles.h"
#include "display/tree/actor_ref.h"

struct Actor;
struct ActorPool;
struct MaskSheet;

using MaskSheets = Vector<Shared<MaskSheet>>;

struct MaskSlab {
    vsrect covered;              // the pixels where the mask may let anything through; 1/32 pixel
    bool is_rectangle = false;   // it lets all of them through
    bool is_picture = false;     // the alpha of its cached picture counts, not only its outline
    MaskSheet* sheet = nullptr;  // where it is drawn; the sheet clears this when it is no longer
    ActorRef used_for = {};      // the mask, once something was drawn under it as the outermost
};

// The slab of a mask and all below it. The actor keeps it until the next change.
Shared<MaskSlab> mask_slab_of(ActorPool& pool, Actor& mask, bool as_picture);

// Draws the mask into a sheet, as far as the slab covers; with `outer`, which is in a sheet, only
// what that one lets through. Without a target to draw into, the slab stays without a sheet.
void q5_actorPoolMakeVGResMaskSlab(ActorPool& pool, Actor& mask, const Shared<MaskSlab>& slab,
                                   const MaskSlab* outer);

// Before a draw: the masks that were in use and have changed go into their sheets together. Each
// change of target in the middle of a frame makes the GPU finish all that it has gathered.
void redraw_changed_masks(ActorPool& pool);

// For ovgSetMaskHandleZKI; 0 for a slab without a sheet.
uint32_t target_of(const MaskSlab& slab);

// Ends the sheets that hold no mask any more.
void release_unused_sheets(ActorPool& pool);
