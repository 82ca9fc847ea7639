#include "base/small_block_pool.h"

#include <bit>
#include <cstdlib>
#include <utility>

SmallBlockPool::SmallBlockPool(size_t budget)
{
    constexpr size_t sizes[] = {8, 16, 32};
    constexpr size_t parts[] = {4, 5, 7};
    constexpr size_t bytes_for_one_part_each = 4 * 8 + 5 * 16 + 7 * 32;
    for (size_t i = 0; i < classes_.size(); ++i) {
        const size_t block_count = parts[i] * budget / bytes_for_one_part_each;
        if (block_count == 0) throw std::bad_alloc();
        classes_[i] = {.block_size = sizes[i], .area_size = sizes[i] * block_count};
    }
    area_bits_ = size_t(std::bit_width(classes_.back().area_size - 1));
    range_ = static_cast<char*>(std::malloc(kMostAreas << area_bits_));
    if (!range_) throw std::bad_alloc();
    for (SizeClass& size_class : classes_) add_area(size_class);
}

SmallBlockPool::~SmallBlockPool() { std::free(range_); }

void* SmallBlockPool::allocate_unused(SizeClass& size_class)
{
    if (size_class.unused == size_class.unused_end) {
        if (area_count_ == kMostAreas) return nullptr;
        add_area(size_class);
    }
    ++live_blocks_;
    return std::exchange(size_class.unused, size_class.unused + size_class.block_size);
}

void SmallBlockPool::add_area(SizeClass& size_class)
{
    size_class.unused = range_ + (area_count_ << area_bits_);
    size_class.unused_end = size_class.unused + size_class.area_size;
    class_of_area_[area_count_++] = &size_class;
}
