// Offscreen targets: pictures that are drawn into, and drawn from later.
//
// They hold premultiplied colour, and have depth and stencil like the screen.

#pragma once

#include <array>
#include <cstdint>

#include "base/memory.h"
#include "base/texture_memory.h"
#include "vg/vector_graphics.h"

struct VGContext;

struct VGFbo {
    VGFbo(int32_t width, int32_t height);  // binds its framebuffer
    ~VGFbo();
    VGFbo(const VGFbo&) = delete;
    VGFbo& operator=(const VGFbo&) = delete;

    VGFboId id = 0;
    const int32_t width, height;  // pixels
    uint32_t framebuffer = 0;
    uint32_t texture = 0;
    uint32_t depth_stencil = 0;
    const TextureMemory memory;
};

struct TargetList {
    Vector<Owned<VGFbo>> targets;

    // The last ones that were destroyed, kept for the next of their size: masks and cached clips
    // make a new target at each change.
    std::array<Owned<VGFbo>, 4> spares;

    VGFboId last_id = 0;
};

// Null for an id that names no target.
VGFbo* find_target(const TargetList& list, VGFboId id);

// A target to draw from: not the one that is drawn into.
const VGFbo* find_source(const VGContext& context, VGFboId id);

// The surface as the target, with its viewport and projection.
void bind_surface(VGContext& context);
