#pragma once

#include <cstddef>

#include "base/memory.h"

// Takes all of the engine's memory but so many bytes. It is never touched, and costs nothing.
class ScarceMemory {
public:
    explicit ScarceMemory(size_t left)
        : block_(q5a_knlMalloc((512 << 20) - heap_memory_in_use() - left))
    {
    }
    ~ScarceMemory() { q5a_knlFree(block_); }
    ScarceMemory(const ScarceMemory&) = delete;
    ScarceMemory& operator=(const ScarceMemory&) = delete;

private:
    void* block_;
};
