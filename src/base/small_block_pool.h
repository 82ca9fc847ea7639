// Small blocks by the hundred thousand, in three sizes: 8, 16 and 32 bytes.
//
// A freed block goes to the front of its size's list of free blocks and is the next to be given
// out. When a size runs out, it grows by an extension as large as its first share; twelve
// extensions serve all three sizes, after that the heap takes over. Extensions go with the pool.
//
// Shares and extensions are areas at equal distances in one range of addresses, so an address alone
// tells whether a block is the pool's, and of which size. The range costs memory only as far as
// blocks have been given out: nothing is written into it before that.

#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <new>

class SmallBlockPool {
public:
    static constexpr size_t kLargestBlock = 32;

    // Shares `budget` bytes among the sizes, 4 : 5 : 7 by the number of blocks. Throws
    // std::bad_alloc.
    explicit SmallBlockPool(size_t budget);
    ~SmallBlockPool();
    SmallBlockPool(const SmallBlockPool&) = delete;
    SmallBlockPool& operator=(const SmallBlockPool&) = delete;

    // A block of at least `size` bytes (at most kLargestBlock), or null when its size is used up.
    void* allocate(size_t size)
    {
        SizeClass& size_class = classes_[size_t(size > 8) + size_t(size > 16)];
        FreeBlock* const block = size_class.first_free;
        if (!block) return allocate_unused(size_class);
        size_class.first_free = block->next;
        ++live_blocks_;
        return block;
    }

    // Takes a block back; false when it is not one of the pool's.
    bool free(void* block)
    {
        const uintptr_t area = (uintptr_t(block) - uintptr_t(range_)) >> area_bits_;
        if (area >= area_count_) return false;
        SizeClass& size_class = *class_of_area_[area];
        size_class.first_free = new (block) FreeBlock{size_class.first_free};
        --live_blocks_;
        return true;
    }

    bool is_unused() const { return live_blocks_ == 0; }

private:
    struct FreeBlock {
        FreeBlock* next;
    };
    struct SizeClass {
        size_t block_size = 0;
        size_t area_size = 0;  // bytes of the first share and of each extension
        FreeBlock* first_free = nullptr;
        char* unused = nullptr;  // what has never been given out of its newest area
        char* unused_end = nullptr;
    };
    static constexpr size_t kMostAreas = 3 + 12;

    void* allocate_unused(SizeClass& size_class);
    void add_area(SizeClass& size_class);

    char* range_ = nullptr;
    size_t area_bits_ = 0;  // areas lie 2 to this power bytes apart
    size_t area_count_ = 0;
    size_t live_blocks_ = 0;
    std::array<SizeClass, 3> classes_;
    std::array<SizeClass*, kMostAreas> class_of_area_ = {};
};
