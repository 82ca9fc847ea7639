#include "base/chunk_allocator.h"

ChunkAllocator::ChunkAllocator(size_t item_size, uint32_t items_per_block)
    : slot_size_(sizeof(Slot) + (item_size + sizeof(Slot) - 1) / sizeof(Slot) * sizeof(Slot)),
      items_per_block_(items_per_block)
{
    add_block();
}

void* ChunkAllocator::q5_chunkAlloc()
{
    // Nearest first: the blocks before the current one, then those behind it.
    size_t block = current_ + 1;
    while (block > 0 && !blocks_[block - 1].first_free) --block;
    if (block > 0) {
        current_ = block - 1;
    } else {
        for (block = current_ + 1; block < blocks_.size() && !blocks_[block].first_free;) ++block;
        if (block == blocks_.size()) add_block();
        current_ = block;
    }
    return q5_chunkAllocNoExpand();
}

void ChunkAllocator::q5_chunkFree(void* item)
{
    Slot* const slot = static_cast<Slot*>(item) - 1;
    Block& block = blocks_[slot->index / items_per_block_];
    slot->next_free = block.first_free;
    block.first_free = slot;
    --block.used;
}

void* ChunkAllocator::q5_chunkAllocNoExpand()
{
    Block& block = blocks_[current_];
    if (!block.first_free) return nullptr;
    ++block.used;
    return std::exchange(block.first_free, block.first_free->next_free) + 1;
}

void ChunkAllocator::q5_chunkGc()
{
    for (size_t block = 1; block < blocks_.size(); ++block) {
        if (blocks_[block].used == 0) blocks_[block] = {};
    }
}

uint32_t ChunkAllocator::q5_chunkPointer2Index(const void* item) const
{
    return (static_cast<const Slot*>(item) - 1)->index;
}

void* ChunkAllocator::q5_chunkIndex2Pointer(uint32_t index) const
{
    const size_t block = index / items_per_block_;
    if (block >= blocks_.size() || blocks_[block].slots.empty()) return nullptr;
    return slot_at(blocks_[block], index % items_per_block_) + 1;
}

void ChunkAllocator::add_block()
{
    Block block;
    block.slots.resize(slot_size_ * items_per_block_);
    const auto first_index = uint32_t(blocks_.size()) * items_per_block_;
    for (uint32_t place = items_per_block_; place-- > 0;) {
        block.first_free = new (slot_at(block, place)) Slot{first_index + place, block.first_free};
    }
    blocks_.push_back(std::move(block));
}

ChunkAllocator::Slot* ChunkAllocator::slot_at(const Block& block, uint32_t place) const
{
    void* const slot = const_cast<std::byte*>(block.slots.data()) + place * slot_size_;
    return static_cast<Slot*>(slot);
}
