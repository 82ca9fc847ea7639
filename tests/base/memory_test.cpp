#include "base/memory.h"

#include <gtest/gtest.h>

#include "base/small_block_pool.h"

namespace {

struct Counted {
    explicit Counted(int& alive) : alive(alive) { ++alive; }
    ~Counted() { --alive; }
    int& alive;
};

TEST(Memory, LastOwnerDestroysSharedValue)
{
    const size_t blocks_before = live_block_count();
    int alive = 0;
    {
        Shared<Counted> first = make_shared_value<Counted>(alive);
        Shared<Counted> second = Shared<Counted>::of(first.get());
        first = nullptr;
        EXPECT_EQ(alive, 1);
        EXPECT_EQ(second.owner_count(), 1u);
        second = second;
        EXPECT_EQ(alive, 1);
    }
    EXPECT_EQ(alive, 0);
    EXPECT_EQ(live_block_count(), blocks_before);
}

TEST(Memory, EndsBeforeThatOfTheSystem)
{
    Vector<Vector<char>> blocks;
    EXPECT_THROW(while (blocks.size() < 1000) blocks.emplace_back().reserve(size_t{16} << 20),
                 std::bad_alloc);
    EXPECT_GT(blocks.size(), 10u);
    blocks.clear();
    EXPECT_NO_THROW(Vector<char>().reserve(size_t{256} << 20))
        << "what was given back counts no more";
}

TEST(Memory, AFullHeapMakesRoomUnlessSomebodyWorksOnIt)
{
    constexpr size_t more_than_half = size_t{300} << 20;
    Vector<char> spare, wanted;
    spare.reserve(more_than_half);
    const auto drop = [](void* vector) {
        Vector<char>().swap(*static_cast<Vector<char>*>(vector));
    };
    const MemorySupport before = set_memory_support({nullptr, drop, &spare});
    {
        const CompactionHold hold;
        EXPECT_THROW(wanted.reserve(more_than_half), std::bad_alloc);
    }
    EXPECT_NO_THROW(wanted.reserve(more_than_half));
    EXPECT_EQ(spare.capacity(), 0u);
    EXPECT_THROW(spare.reserve(more_than_half), std::bad_alloc) << "there is no more room to make";
    set_memory_support(before);
}

TEST(SmallBlockPool, SizesShareExtensionsAndReuseTheLastFreedBlock)
{
    SmallBlockPool pool(336);  // 4 blocks of 8 bytes, 5 of 16, 7 of 32
    void* const first = pool.allocate(8);
    void* const second = pool.allocate(1);
    EXPECT_EQ(static_cast<char*>(second) - static_cast<char*>(first), 8);
    EXPECT_TRUE(pool.free(first));
    EXPECT_EQ(pool.allocate(8), first);

    int foreign = 0;
    EXPECT_FALSE(pool.free(&foreign));

    // Twelve extensions: all for blocks of 32 bytes, so none is left for the others.
    for (int i = 0; i < 7 * 13; ++i) ASSERT_NE(pool.allocate(17), nullptr) << i;
    EXPECT_EQ(pool.allocate(17), nullptr);
    EXPECT_NE(pool.allocate(8), nullptr);
    EXPECT_NE(pool.allocate(8), nullptr);
    EXPECT_EQ(pool.allocate(8), nullptr);
}

}  // namespace
