// The masks in force during a draw.
//
// A clip depth makes an actor the mask of the siblings above it, up to that depth. Masks inside
// masks show what both let through.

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

    // From here on the mask is in force.
    void begin(Actor& mask);

    // Ends the masks that do not reach up to this actor, and those among the children of an actor.
    void end_below(const Actor& actor);
    void end_inside(const Actor& parent);

    // What is drawn next is masked. False when nothing of it would be seen; else `area` is what is
    // left.
    bool apply(vsrect& area);

private:
    struct Layer {
        Shared<MaskSlab> slab;
        const Actor* parent;
        int32_t last_depth;
    };

    ActorPool& pool_;
    Vector<Layer> layers_;  // innermost last
    uint32_t applied_target_ = 0;
};
