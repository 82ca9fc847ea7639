#include "content/library/gpu_memory.h"

#include "content/library/resource_cache.h"

uint32_t q5_cacheUseVMemory(ResourceCache& cache, uint32_t width, uint32_t height,
                            uint32_t bytes_per_pixel, uint32_t extra_bytes)
{
    const uint32_t bytes = width * height * bytes_per_pixel + extra_bytes;
    cache.vmemory += bytes;
    return bytes;
}

void q5_cacheReleaseVMemory(ResourceCache& cache, uint32_t bytes) { cache.vmemory -= bytes; }
