#include "base/small_block_pool.h"

#include <cstdlib>
#include <new>

SmallBlockPool::SmallBlockPool(size_t budget)
{
    constexpr size_t sizes[] = {8, 16, 32};
    constexpr size_t parts[] = {4, 5, 7};
    constexpr size_t bytes_for_one_part_each = 4 * 8 + 5 * 16 + 7 * 32;
    for (size_t i = 0; i < classes_.size(); ++i) {
        classes_[i] = {sizes[i], parts[i] * budget / bytes_for_one_part_each, nullptr};
        if (classes_[i].block_count > 0 && add_area(classes_[i])) continue;
        while (area_count_ > 0) std::free(areas_[--area_count_].begin);
        throw std::bad_alloc();
    }
}

SmallBlockPool::~SmallBlockPool()
{
    while (area_count_ > 0) std::free(areas_[--area_count_].begin);
}

void* SmallBlockPool::allocate(size_t size)
{
    SizeClass& size_class = classes_[size <= 8 ? 0 : size <= 16 ? 1 : 2];
    if (!size_class.first_free && !add_area(size_class)) return nullptr;
    FreeBlock* const block = size_class.first_free;
    size_class.first_free = block->next;
    ++live_blocks_;
    return block;
}

bool SmallBlockPool::free(void* block)
{
    char* const address = static_cast<char*>(block);
    for (size_t i = 0; i < area_count_; ++i) {
        const Area& area = areas_[i];
        if (address < area.begin || address >= area.end) continue;
        area.size_class->first_free = new (block) FreeBlock{area.size_class->first_free};
        --live_blocks_;
        return true;
    }
    return false;
}

// Chains the new blocks so that they are given out in the order of their addresses.
bool SmallBlockPool::add_area(SizeClass& size_class)
{
    if (area_count_ == areas_.size()) return false;
    const size_t bytes = size_class.block_size * size_class.block_count;
    char* const begin = static_cast<char*>(std::malloc(bytes));
    if (!begin) return false;

    areas_[area_count_++] = {begin, begin + bytes, &size_class};
    for (char* block = begin + bytes; block > begin;) {
        block -= size_class.block_size;
        size_class.first_free = new (block) FreeBlock{size_class.first_free};
    }
    return true;
}
