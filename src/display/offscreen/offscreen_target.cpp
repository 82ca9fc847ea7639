#include "display/offscreen/offscreen_target.h"

#include "content/library/resource_cache.h"

OffscreenTarget::OffscreenTarget(ResourceCache& cache, int32_t width, int32_t height)
    : width(width),
      height(height),
      memory(cache, uint32_t(width), uint32_t(height), 4),
      id(ovgCreateFboZKI(width, height))
{
}

OffscreenTarget::~OffscreenTarget()
{
    if (id != 0) ovgDestroyFboZKI(id);
}

Owned<OffscreenTarget> make_offscreen_target(ResourceCache& cache, int32_t width, int32_t height)
{
    if (width < 1 || height < 1) return nullptr;
    try {
        auto target = make_owned<OffscreenTarget>(cache, width, height);
        if (target->id != 0) return target;
        // The caller does without, and the next draw is not to blame.
        if (ovgGetError() != VG_OUT_OF_MEMORY_ERROR) return nullptr;
    } catch (const std::bad_alloc&) {
    }
    ++cache.refused_targets;
    return nullptr;
}
