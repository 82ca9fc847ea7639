// A target of the vector library with its owner. Its memory counts as long as it lives.

#pragma once

#include <cstdint>

#include "base/memory.h"
#include "content/library/gpu_memory.h"
#include "vg/vector_graphics.h"

struct OffscreenTarget {
    OffscreenTarget(ResourceCache& cache, int32_t width, int32_t height);
    ~OffscreenTarget();
    OffscreenTarget(const OffscreenTarget&) = delete;
    OffscreenTarget& operator=(const OffscreenTarget&) = delete;

    const int32_t width, height;  // pixels
    const VMemoryShare memory;
    const VGFboId id;
};

// A transparent target; none when there is no memory for it, or none of that size.
Owned<OffscreenTarget> make_offscreen_target(ResourceCache& cache, int32_t width, int32_t height);

// While it lives, drawing goes into the target.
class DrawingInto {
public:
    explicit DrawingInto(const OffscreenTarget& target) { ovgActivateFboZKI(target.id); }

private:
    TargetScope earlier_;
};
