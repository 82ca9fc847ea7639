#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "base/byte_strings.h"
#include "base/chunk_allocator.h"
#include "base/counted_list.h"
#include "base/curve_solver.h"
#include "base/list.h"
#include "base/numbers.h"
#include "base/utf8.h"
#include "support/hostile/damaged_bytes.h"

namespace {

TEST(Numbers, ConversionsStayInRange)
{
    constexpr double infinity = std::numeric_limits<double>::infinity();
    EXPECT_EQ(to_integer<int32_t>(std::nan("")), 0);
    EXPECT_EQ(to_integer<int32_t>(-infinity), INT32_MIN);
    EXPECT_EQ(to_integer<int32_t>(2147483647.5), INT32_MAX);
    EXPECT_EQ(to_integer<int64_t>(9.3e18), INT64_MAX);
    EXPECT_EQ(to_integer<uint8_t>(-1.5), 0);
    EXPECT_EQ(to_integer<int16_t>(-1.99), -1);
    EXPECT_EQ(saturate<int16_t>(70000u), INT16_MAX);
    EXPECT_EQ(saturate<uint16_t>(-1), 0);
}

TEST(Numbers, DivisionNeverFails)
{
    EXPECT_EQ(divide(7, 0), 0);
    EXPECT_EQ(divide(INT32_MIN, -1), INT32_MIN);
    EXPECT_EQ(divide(int64_t{-10}, uint32_t{4294967295}), 0);
    EXPECT_EQ(remainder_of(INT64_MIN, int64_t{-1}), 0);
    EXPECT_EQ(remainder_of(-7, 3), -1);
    EXPECT_EQ(remainder_of(7u, 0u), 0u);
}

TEST(ByteStrings, CountCharactersOfBothCodePages)
{
    const struct {
        std::string_view text;
        bool utf8;
        size_t characters, script_length;
    } cases[] = {
        {"", false, 0, 0},
        {"\xB0\xA1\x41", false, 2, 3},
        {"\xE4\xB8\x80\x41", true, 2, 2},
        {"\xC3\xA9", true, 1, 1},
        {"a\xE4", true, 2, 2},  // cut short
        {"\xE9t\xA9 \xB0\x41\xE9", false, 6, 7},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(strlen_kor(c.text, c.utf8), c.characters) << c.text;
        EXPECT_EQ(script_strlen_kor(c.text, c.utf8), c.script_length) << c.text;
    }
    EXPECT_EQ(charlen_to_bytelen("\xB0\xA1\x41", 2, false), 3u);
    EXPECT_EQ(charlen_to_bytelen("\xB0", 9, false), 1u);
}

// The sample ends in a first half without its second, and in a character that is cut short.
TEST(Utf8, ComesBackAsItWasHoweverItIsDamaged)
{
    read_damaged(
        "\U0001F600a\uD55C\U0010FFFF\xED\xA0\xBDz\xF0\x9F\x98",
        [](std::string_view bytes) { EXPECT_EQ(utf8_of_text(text_of_utf8(bytes)), bytes); });
}

TEST(ByteStrings, FoldOnlyLatinLetters)
{
    EXPECT_TRUE(str_equal_loose("onRelease", "ONRELEASE"));
    EXPECT_FALSE(str_equal_loose("onRelease", "onReleaseX"));
    EXPECT_FALSE(str_equal_loose("\xC1", "\xE1"));
}

TEST(List, CursorPassesTheEndAndBeginsAgain)
{
    int a = 1, b = 2, c = 3;
    vlist<int> list;
    for (int* item : {&a, &b, &c}) vlist_insert_tail(list, item);
    EXPECT_EQ(vlist_get_at(list, 3), nullptr);
    EXPECT_EQ(vlist_get_at(list, 4), &a);
    EXPECT_FALSE(vlist_seek(list, ListOrigin::cursor, -1));
    EXPECT_EQ(vlist_get(list), &a);

    EXPECT_EQ(vlist_remove_node(list, &c), &c);
    EXPECT_EQ(vlist_get_next(list), nullptr);
    EXPECT_EQ(vlist_get_next(list), &a);
    vlist_insert_before(list, &c);
    EXPECT_EQ(vlist_get_at(list, 1), &c);
}

TEST(CountedList, KeepsItsOrderAndItsPlace)
{
    q5w_list<int> list = {.compare = [](const int& item, const int& listed) {
        return (item < listed) - (item > listed);
    }};
    int five = 5, one = 1, nine = 9, other_five = 5;
    for (int* item : {&five, &nine, &one, &other_five}) q5w_listAdd(list, *item);
    EXPECT_EQ(list.items, (Vector<int*>{&one, &five, &other_five, &nine}));
    EXPECT_EQ(q5w_listFindNodeIndex(list, 1), 0);
    EXPECT_EQ(q5w_listFindNodeIndex(list, 6), -1);
    EXPECT_EQ(q5w_listGetAt(list, 4), nullptr);
    EXPECT_TRUE(q5w_listDeleteAt(list, 3));
    EXPECT_EQ(list.current, 2);
}

TEST(ChunkAllocator, FillsABlockBeforeItReturnsToAnEarlierOne)
{
    ChunkAllocator allocator(4, 3);
    void* items[4];
    for (uint32_t i = 0; i < 4; ++i) {
        items[i] = allocator.q5_chunkAlloc();
        EXPECT_EQ(allocator.q5_chunkPointer2Index(items[i]), i);
        EXPECT_EQ(allocator.q5_chunkIndex2Pointer(i), items[i]);
    }
    allocator.q5_chunkFree(items[1]);
    EXPECT_EQ(allocator.q5_chunkPointer2Index(allocator.q5_chunkAlloc()), 4u);
    EXPECT_EQ(allocator.q5_chunkPointer2Index(allocator.q5_chunkAlloc()), 5u);
    EXPECT_EQ(allocator.q5_chunkAlloc(), items[1]);
    EXPECT_EQ(allocator.q5_chunkIndex2Pointer(6), nullptr);
    EXPECT_EQ(allocator.q5_chunkAllocNoExpand(), nullptr);

    allocator.q5_chunkFree(allocator.q5_chunkAlloc());
    allocator.q5_chunkGc();
    EXPECT_EQ(allocator.q5_chunkIndex2Pointer(6), nullptr);
    EXPECT_EQ(allocator.q5_chunkIndex2Pointer(3), items[3]);
    EXPECT_EQ(allocator.q5_chunkPointer2Index(allocator.q5_chunkAlloc()), 9u);
}

TEST(CurveSolver, RootsAreRoundedDown)
{
    EXPECT_EQ(VIS_SQRT(0xFFFFFFFF), 65535u);
    EXPECT_EQ(VIS_SQRT(24), 4u);
    EXPECT_EQ(VIS_SQRT_EXP(2, 8), 362u);
}

TEST(CurveSolver, FindsXOnTheCurve)
{
    const struct {
        QuadraticCurve curve;
        int32_t y, t, x;
    } cases[] = {
        {{{50, 50}, {0, 0}, {100, 100}}, 50, 128, 50},
        {{{0, 100}, {0, 0}, {100, 100}}, 75, 128, 25},
        {{{50, 0}, {0, 0}, {100, 0}}, 0, 0, -7},  // level: x stays
        {{{0, 100000}, {0, 0}, {100000, 100000}}, 75000, 128, 25000},
        {{{0, -1}, {0, 0}, {0, -2}}, 16777216, INT32_MIN, 0},
    };
    for (const auto& c : cases) {
        int32_t x = -7;
        EXPECT_EQ(vis_bezier_get_x_from_y_with_t(c.y, c.curve, x), c.t);
        EXPECT_EQ(x, c.x);
    }
    int32_t x = -7;
    EXPECT_EQ(vis_bezier_get_x_from_y_with_t_shift(50, cases[0].curve, x, 7), 0);
    EXPECT_EQ(x, -7) << "more than 6 bits of fraction solve nothing";
}

}  // namespace
