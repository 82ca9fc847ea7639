#include "content/library/object_handles.h"

#include <gtest/gtest.h>

#include "content/library/resource_cache.h"
#include "support/hostile/failing_memory.h"

namespace {

struct Counted {
    explicit Counted(int& living) : count(&living) { ++*count; }
    Counted(Counted&& other) : count(std::exchange(other.count, nullptr)) {}
    ~Counted()
    {
        if (count) --*count;
    }
    int* count;
};

TEST(ObjectHandles, BytesAndRecordsAreToldApart)
{
    int living = 0;
    ResourceCache cache;
    const ObjectHandle bytes = q5_cacheMallocObject(cache, 5);
    const ObjectHandle record = make_object(cache, Counted(living));
    EXPECT_EQ(bytes, 1);

    EXPECT_EQ(q5_cacheGetObjectSize(cache, bytes), 8u);
    const uint8_t* const data = q5_cacheGetObject(cache, bytes);
    ASSERT_TRUE(data);
    for (int i = 0; i < 8; ++i) EXPECT_EQ(data[i], 0);

    EXPECT_TRUE(get_object<Counted>(cache, record));
    EXPECT_FALSE(get_object<Counted>(cache, bytes));
    EXPECT_FALSE(get_object<int>(cache, record));
    EXPECT_FALSE(q5_cacheGetObject(cache, record));
    for (const ObjectHandle none : {0, 3, 65535}) {
        EXPECT_FALSE(q5_cacheGetObject(cache, none));
        EXPECT_EQ(q5_cacheGetObjectSize(cache, none), 0u);
        q5_cacheFreeObject(cache, none);
    }

    EXPECT_EQ(living, 1);
    q5_cacheFreeObject(cache, record);
    EXPECT_EQ(living, 0);
    q5_cacheFreeObject(cache, record);
    EXPECT_EQ(make_object(cache, Counted(living)), record) << "a free handle is used again";
}

TEST(ObjectHandles, RecordsEndWithTheCache)
{
    int living = 0;
    {
        ResourceCache cache;
        for (int i = 0; i < 3; ++i) make_object(cache, Counted(living));
        EXPECT_EQ(living, 3);
    }
    EXPECT_EQ(living, 0);
}

TEST(ObjectHandles, TheTableHasAnEnd)
{
    int living = 0;
    ResourceCache cache;
    const uint8_t* const first = q5_cacheGetObject(cache, q5_cacheMallocObject(cache, 4));
    for (int i = 1; i < 65535; ++i) ASSERT_NE(q5_cacheMallocObject(cache, 4), 0);
    EXPECT_EQ(q5_cacheMallocObject(cache, 4), 0);
    EXPECT_EQ(make_object(cache, Counted(living)), 0);
    EXPECT_EQ(living, 0) << "what finds no place is ended";
    EXPECT_EQ(q5_cacheGetObject(cache, 1), first);

    q5_cacheFreeObject(cache, 700);
    EXPECT_EQ(q5_cacheMallocObject(cache, 4), 700);
}

TEST(ObjectHandles, NothingIsLeftWhenMemoryEnds)
{
    with_each_allocation_failing([] {
        int living = 0;
        ResourceCache cache;
        q5_cacheMallocObject(cache, 4);
        make_object(cache, Counted(living));
    });
}

}  // namespace
