#include "content/tags/record_readers.h"

#include <gtest/gtest.h>

#include <string_view>

namespace {

// Bytes from digits of 0 and 1; blanks only group them.
std::vector<uint8_t> packed(std::string_view digits)
{
    std::vector<uint8_t> bytes;
    size_t count = 0;
    for (const char digit : digits) {
        if (digit == ' ') continue;
        if (count % 8 == 0) bytes.push_back(0);
        if (digit == '1') bytes.back() |= uint8_t(0x80 >> count % 8);
        ++count;
    }
    return bytes;
}

TEST(RecordReaders, RectanglesInPixelsAndInUnits)
{
    // xmin, xmax, ymin and ymax are -15, 30, -31 and 9 twips.
    const auto bytes = packed("00110 110001 011110 100001 001001 0000000000");
    const auto stream = q5a_cisCreateFromMemory(bytes, 0);

    vrect pixels;
    EXPECT_EQ(q5_parserReadRect(*stream, pixels), 29u);
    EXPECT_EQ(pixels, (vrect{0, -1, 2, 0}));
    EXPECT_EQ(q5a_cisGetCurPos(*stream), 4);

    q5a_cisSeek(*stream, 0);
    vsrect units;
    EXPECT_EQ(q5_parserReadVsRect(*stream, units), 29u);
    EXPECT_EQ(units, (vsrect{-24, -49, 48, 14}));
}

TEST(RecordReaders, MatricesTellTheirSize)
{
    const struct {
        const char* digits;
        vmatrix matrix;
        uint32_t bits;
    } cases[] = {
        {"0 0 00000", {}, 7},
        {"0 0 00110 010100 101100", {.tx = 32, .ty = -32}, 19},
        {"1 00011 010 111 1 00010 01 10 00000", {2, 1, -2, -1, 0, 0}, 27},
    };
    for (const auto& c : cases) {
        const auto bytes = packed(c.digits);
        const auto stream = q5a_cisCreateFromMemory(bytes, 0);
        vmatrix matrix;
        EXPECT_EQ(q5_parserReadMatrix(*stream, matrix), c.bits) << c.digits;
        EXPECT_EQ(matrix, c.matrix) << c.digits;
        EXPECT_EQ(q5a_cisGetCurPos(*stream), int64_t(bytes.size())) << c.digits;
    }
}

TEST(RecordReaders, ColourTransformsWithAndWithoutAlpha)
{
    // Additions and multipliers in 4 bits: first 1, 2, 3, (4), then -1, -2, -3, (-4).
    const auto rgba = packed("1 1 0100 0001 0010 0011 0100 1111 1110 1101 1100");
    const auto rgb = packed("1 1 0100 0001 0010 0011 1111 1110 1101");
    vcolor_transform transform;

    q5_parserReadCxFormAlpha(*q5a_cisCreateFromMemory(rgba, 0), transform);
    EXPECT_EQ(transform, (vcolor_transform{1, 2, 3, 4, -1, -2, -3, -4}));
    q5_parserReadCxForm(*q5a_cisCreateFromMemory(rgb, 0), transform);
    EXPECT_EQ(transform, (vcolor_transform{1, 2, 3, 256, -1, -2, -3, 0}));
}

TEST(RecordReaders, FiltersArePassedOver)
{
    const struct {
        std::vector<uint8_t> head;  // the filter's id and what its size depends on
        int64_t size;
    } cases[] = {
        {{0}, 24},       {{1}, 10}, {{2}, 16},    {{3}, 28},  {{4, 2}, 31},
        {{5, 3, 3}, 52}, {{6}, 81}, {{7, 0}, 21}, {{99}, 24},
    };
    for (const auto& c : cases) {
        std::vector<uint8_t> bytes = c.head;
        bytes.resize(200);
        const auto stream = q5a_cisCreateFromMemory(bytes, 0);
        q5_parserSkipFilterList(*stream, 1);
        EXPECT_EQ(q5a_cisGetCurPos(*stream), c.size) << "filter " << int(c.head[0]);
    }
}

}  // namespace
