#include "base/memory.h"

#include <malloc.h>

#include <cstdlib>

#include "base/small_block_pool.h"

namespace {

constexpr size_t kLargestUnclearedBlock = 10240;

// No movie needs more. Systems lend more memory than they have and later end the process that took
// it, so a script that fills memory without end has to be stopped here.
constexpr size_t kMostHeapMemory = size_t{512} << 20;

MemorySupport memory_support;
int compaction_holds = 0;
size_t live_blocks = 0;
size_t heap_memory = 0;  // bytes in use, without the pool for small blocks

#ifdef KETU_FAILING_ALLOCATIONS
int64_t allocations_before_failure = -1;

bool is_to_fail()
{
    if (allocations_before_failure < 0) return false;
    if (allocations_before_failure == 0) return true;
    --allocations_before_failure;
    return false;
}
#else
constexpr bool is_to_fail() { return false; }
#endif

inline void* allocate_from_heap(size_t size)
{
    if (is_to_fail()) return nullptr;
    if (size > kMostHeapMemory || heap_memory > kMostHeapMemory - size) return nullptr;
    void* const block =
        size > kLargestUnclearedBlock ? std::calloc(1, size) : std::malloc(size ? size : 1);
    heap_memory += malloc_usable_size(block);
    return block;
}

// Kept apart, so that the usual ways need nothing of this.
[[gnu::cold, gnu::noinline]] void* allocate_after_making_room(size_t size)
{
    if (!memory_support.make_room || is_compaction_held()) throw std::bad_alloc();
    const CompactionHold hold;
    memory_support.make_room(memory_support.context);
    void* const block = allocate_from_heap(size);
    if (!block) throw std::bad_alloc();
    return block;
}

}  // namespace

void* q5a_knlMalloc(size_t size)
{
    void* block = nullptr;
#ifndef KETU_PLAIN_HEAP
    if (size <= SmallBlockPool::kLargestBlock && memory_support.small_blocks) {
        block = memory_support.small_blocks->allocate(size);
    }
#endif
    if (!block) block = allocate_from_heap(size);
    if (!block) block = allocate_after_making_room(size);
    ++live_blocks;
    return block;
}

void q5a_knlFree(void* block) noexcept
{
    if (!block) return;
    --live_blocks;
#ifndef KETU_PLAIN_HEAP
    if (memory_support.small_blocks && memory_support.small_blocks->free(block)) return;
#endif
    heap_memory -= malloc_usable_size(block);
    std::free(block);
}

MemorySupport set_memory_support(const MemorySupport& support)
{
    return std::exchange(memory_support, support);
}

CompactionHold::CompactionHold() { ++compaction_holds; }

CompactionHold::~CompactionHold() { --compaction_holds; }

bool is_compaction_held() { return compaction_holds > 0; }

size_t live_block_count() { return live_blocks; }

size_t heap_memory_in_use() { return heap_memory; }

#ifdef KETU_FAILING_ALLOCATIONS
void fail_allocations_after(int64_t allocations) { allocations_before_failure = allocations; }
#endif
