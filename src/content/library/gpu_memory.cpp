#include "content/library/gpu_memory.h"

#include "content/library/resource_cache.h"

uint32_t q5_cacheUseVMemory(ResourceCache& cache, uint32_t width, uint32_t height,
                            uint32_t bytes_per_pixel, uint32_t extra_bytes)
{
    // Software that stands in for a GPU lends memory until the system ends the process.
    constexpr uint64_t most = 512 << 20;
    const uint64_t bytes = uint64_t{width} * height * bytes_per_pixel + extra_bytes;
    if (cache.vmemory + bytes > most) throw std::bad_alloc();
    cache.vmemory += uint32_t(bytes);
    return uint32_t(bytes);
}

void q5_cacheReleaseVMemory(ResourceCache& cache, uint32_t bytes) { cache.vmemory -= bytes; }
