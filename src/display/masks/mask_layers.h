// The masks in force during a draw.
//
// A clip depth makes an actor the mask of the siblings above it, up to that depth; setMask makes it
// the mask of one clip. Masks inside masks show what both let through. A mask is not drawn before
// something is drawn under it.

#pragma once

#include <cstdint>

#include "base/memory.h"
#include "base/rectangles.h"

struct Actor;
struct ActorPool;
struct MaskSlab;

class MaskLayers {
public:
    explicit MaskLayers(ActorPool& pool) : pool_(pool) {}
    ~MaskLayers();
    MaskLayers(const MaskLayers&) = delete;
    MaskLayers& operator=(const MaskLayers&) = delete;

    // From here on an actor with a clip depth is in force, or the mask that scripts gave a clip.
    void begin(Actor& mask);
    void begin_script_mask(const Actor& clip, Actor& mask);

    // Ends the masks that do not reach up to this actor; those of an actor and among its children.
    void end_below(const Actor& actor);
    void end_inside(const Actor& parent);

    // The pixels of an area where the masks may let something through.
    vsrect part_of(const vsrect& area) const;

    // What is drawn next is masked. False when nothing of it would be seen; else `area` is what is
    // left.
    bool apply(vsrect& area);

private:
    struct MaskLayerInfo {
        const Actor* parent;
        int32_t last_depth;
        vsrect area;          // of this layer and all outside it
        size_t shaped_masks;  // how many of them are more than a rectangle
    };
    struct ShapedMask {
        Actor* mask;
        Shared<MaskSlab> slab;  // with the shaped masks outside it drawn in
    };

    void q5_actorPoolAllocMaskLayerInfo(const Actor* parent, int32_t last_depth, Actor& mask,
                                        Shared<MaskSlab> slab);
    void q5_actorDestroyMaskLayerInfo();
    bool draw_shaped_masks();

    ActorPool& pool_;
    Vector<MaskLayerInfo> layers_;  // innermost last, as the next
    Vector<ShapedMask> shaped_;
};
