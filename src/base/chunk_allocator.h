// Hands out items of one size from blocks of many, and names each by a small number.
//
// Items do not move. A freed item is the next to be given out of its block; a block is used up
// before another one is looked for. Blocks go with the allocator.
//
// The player calls none of this.

#pragma once

#include <cstddef>
#include <cstdint>

#include "base/memory.h"

class ChunkAllocator {
public:
    ChunkAllocator(size_t item_size, uint32_t items_per_block);

    // An item whose memory holds anything. Throws std::bad_alloc.
    void* q5_chunkAlloc();
    void q5_chunkFree(void* item);

    // An item of the block that serves next; null when that is full.
    void* q5_chunkAllocNoExpand();
    // Gives back the memory of all blocks but the first that have no item in use. Their numbers are
    // not used again.
    void q5_chunkGc();

    // The number of an item: its block's number x items per block + its place there.
    uint32_t q5_chunkPointer2Index(const void* item) const;
    // The item of a number, used or free; null when its block does not exist.
    void* q5_chunkIndex2Pointer(uint32_t index) const;

private:
    // Stands in front of each item and says where the item belongs.
    struct alignas(std::max_align_t) Slot {
        uint32_t index;
        Slot* next_free;
    };
    struct Block {
        Vector<std::byte> slots;
        Slot* first_free = nullptr;
        uint32_t used = 0;
    };

    void add_block();
    Slot* slot_at(const Block& block, uint32_t place) const;

    size_t slot_size_;
    uint32_t items_per_block_;
    size_t current_ = 0;  // the block that serves next
    Vector<Block> blocks_;
};
