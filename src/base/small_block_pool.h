// Small blocks by the hundred thousand, in three sizes.
//
// The pool is one large block, cut into rows of 8, 16 and 32 bytes. A freed block goes to the front
// of its size's list of free blocks and is the next to be given out. When a size runs out, it grows
// by an extension as large as its first share; twelve extensions serve all three sizes, after that
// the heap takes over. Extensions go with the pool.

#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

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
    void* allocate(size_t size);

    // Takes a block back; false when it is not one of the pool's.
    bool free(void* block);

    bool is_unused() const { return live_blocks_ == 0; }

private:
    struct FreeBlock {
        FreeBlock* next;
    };
    struct SizeClass {
        size_t block_size = 0;
        size_t block_count = 0;  // of the first share and of each extension
        FreeBlock* first_free = nullptr;
    };
    struct Area {
        char* begin = nullptr;
        char* end = nullptr;
        SizeClass* size_class = nullptr;
    };
    static constexpr size_t kExtensionLimit = 12;

    bool add_area(SizeClass& size_class);

    std::array<SizeClass, 3> classes_;
    std::array<Area, 3 + kExtensionLimit> areas_;
    size_t area_count_ = 0;
    size_t live_blocks_ = 0;
};
