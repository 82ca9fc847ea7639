/*
 * Copies small buffers with zvgCopyPixels and compares the bytes it leaves with known ones. A
 * table of single pixels fixes the result for pairs of formats, a round trip shows that
 * premultiplied pixels survive being stored straight, and rectangles that reach past their buffers
 * show how a copy is clipped. Each buffer is described by a PixelLayout of format, row stride,
 * width and height.
 */
#include "vg/image/pixel_formats.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

TEST(PixelFormats, EachConversionGivesTheseBytes)
{
    using Bytes = std::vector<uint8_t>;
    constexpr VGImageFormat straight = VG_sRGBA_8888, premultiplied = VG_sRGBA_8888_PRE;
    // Bytes stand in memory order: VG_sARGB_8888_PRE starts with alpha, a 565 pixel with its low
    // byte. {0xFF, 0x1C, 0x0F} keeps the top 5, 6 and 5 bits, which are 31, 7 and 1, so the pixel
    // is 0xF8E1 and its bytes are E1 F8. On the way back the low bits are zero: 0xFFFF reads as
    // 248, 252, 248.
    const struct {
        VGImageFormat from, to;
        // Multiplying by alpha rounds: 100 * 128 / 255 = 50.2 gives 50, and 1 * 128 / 255 = 0.502
        // gives 1. Coverage taken from straight black is 0 even at alpha 200, but black in the
        // opaque formats gives 255.
        Bytes source, expected;
    } cases[] = {
        {straight, premultiplied, {255, 100, 1, 128}, {128, 50, 1, 128}},
        {straight, premultiplied, {200, 100, 50, 0}, {0, 0, 0, 0}},
        {straight, premultiplied, {200, 100, 50, 255}, {200, 100, 50, 255}},
        {straight, VG_sARGB_8888_PRE, {200, 100, 50, 0}, {0, 0, 0, 0}},
        {straight, VG_sARGB_8888_PRE, {200, 100, 50, 255}, {255, 200, 100, 50}},
        {straight, VG_sRGB_565, {0xFF, 0x1C, 0x0F, 7}, {0xE1, 0xF8}},
        {straight, VG_A_8, {0, 0, 0, 200}, {0}},
        {straight, VG_A_8, {1, 0, 0, 200}, {200}},
        {straight, VG_sRGB_888_ZKI, {1, 2, 3, 0}, {1, 2, 3}},
        {premultiplied, straight, {128, 64, 0, 128}, {255, 127, 0, 128}},
        {premultiplied, straight, {10, 20, 30, 255}, {10, 20, 30, 255}},
        {premultiplied, straight, {10, 20, 30, 0}, {10, 20, 30, 0}},
        {premultiplied, VG_sARGB_8888_PRE, {10, 20, 30, 40}, {40, 10, 20, 30}},
        {premultiplied, VG_sRGB_888_ZKI, {128, 64, 0, 128}, {255, 127, 0}},
        {VG_sRGB_565, straight, {0xFF, 0xFF}, {248, 252, 248, 255}},
        {VG_sRGB_565, straight, {0xE0, 0x07}, {0, 252, 0, 255}},
        {VG_sRGB_565, VG_sARGB_8888_PRE, {0x00, 0xF8}, {255, 248, 0, 0}},
        {VG_sRGB_565, VG_A_8, {0, 0}, {255}},
        {VG_A_8, straight, {99}, {7, 7, 7, 99}},
        {VG_A_8, VG_sARGB_8888_PRE, {99}, {99, 7, 7, 7}},
        {VG_A_8, VG_sRGB_888_ZKI, {99}, {7, 7, 7}},
        {VG_sRGB_888_ZKI, premultiplied, {1, 2, 3}, {1, 2, 3, 255}},
        {VG_sRGB_888_ZKI, VG_A_8, {0, 0, 0}, {255}},
        {VG_sARGB_8888_PRE, straight, {128, 128, 64, 0}, {255, 127, 0, 128}},
        {VG_sARGB_8888_PRE, VG_A_8, {9, 0, 0, 0}, {9}},
    };
    for (const auto& c : cases) {
        // VG_A_8 has no colour to give, so a copy to straight changes the alpha alone (7, 7, 7,
        // 99) and one to VG_sRGB_888_ZKI changes nothing.
        Bytes result(c.expected.size(), 7);  // what is not written stays
        zvgCopyPixels(result.data(), {c.to, kPackedRows, 1, 1}, 0, 0, c.source.data(),
                      {c.from, kPackedRows, 1, 1}, 0, 0, 1, 1);
        EXPECT_EQ(result, c.expected) << "from " << c.from << " to " << c.to;
    }
}

// So a bitmap does not change with each drawing into it.
TEST(PixelFormats, PremultipliedPixelsComeBackFromStraightOnes)
{
    std::vector<uint8_t> pixels, straight(256 * 256 * 4), back(straight.size());
    for (int alpha = 0; alpha < 256; ++alpha) {
        for (int i = 0; i < 256; ++i) {
            // A premultiplied colour cannot exceed its alpha, so i is capped. Row `alpha` then
            // holds the valid greys for that alpha, the largest one repeated.
            const auto colour = uint8_t(std::min(i, alpha));
            pixels.insert(pixels.end(), {colour, colour, colour, uint8_t(alpha)});
        }
    }
    const PixelLayout premultiplied = {VG_sRGBA_8888_PRE, kPackedRows, 256, 256};
    const PixelLayout plain = {VG_sRGBA_8888, kPackedRows, 256, 256};
    // Equality needs more than cutting off fractions here. At alpha 254 a 200 is 200.8 when
    // straight; stored as 200 it would come back as 200 * 254 / 255 = 199.2, so 199, while 201
    // comes back as 200.
    zvgCopyPixels(straight.data(), plain, 0, 0, pixels.data(), premultiplied, 0, 0, 256, 256);
    zvgCopyPixels(back.data(), premultiplied, 0, 0, straight.data(), plain, 0, 0, 256, 256);
    EXPECT_TRUE(back == pixels);
}

TEST(PixelFormats, OnlyWhatBothBuffersHoldIsCopied)
{
    // 4 x 3 numbered pixels into 5 x 4 empty ones with a gap after each row.
    uint8_t source[12];
    // Numbers start at 1, so a 0 in the result means that nothing was written there.
    for (uint8_t i = 0; i < 12; ++i) source[i] = uint8_t(i + 1);
    const PixelLayout from = {VG_A_8, kPackedRows, 4, 3}, to = {VG_A_8, 6, 5, 4};

    // Cutting one side of the rectangle shifts the other. Reading from (-3, -1) puts the first
    // source pixel at (3, 1), and in a row of five only a and b still fit. "far away" has
    // coordinates whose difference does not fit into 32 bits.
    const struct {
        const char* what;
        int32_t to_x, to_y, from_x, from_y, width, height;
        const char* expected;  // rows of letters, a for the first pixel
    } cases[] = {
        {"all", 0, 0, 0, 0, 4, 3, "abcd. efgh. ijkl. ....."},
        {"moved", 2, 2, 1, 1, 4, 3, "..... ..... ..fgh ..jkl"},
        {"from before the source", 0, 0, -3, -1, 9, 9, "..... ...ab ...ef ...ij"},
        {"to before the destination", -2, -1, 0, 0, 4, 3, "gh... kl... ..... ....."},
        {"beyond the source", 0, 0, 4, 0, 1, 1, "..... ..... ..... ....."},
        {"far away", INT32_MAX, 0, INT32_MIN, 0, INT32_MAX, 1, "..... ..... ..... ....."},
        {"without size", 0, 0, 0, 0, -1, 3, "..... ..... ..... ....."},
        {"endless", 0, 0, 0, 0, INT32_MAX, INT32_MAX, "abcd. efgh. ijkl. ....."},
    };
    for (const auto& c : cases) {
        std::vector<uint8_t> result(24, 0);
        zvgCopyPixels(result.data(), to, c.to_x, c.to_y, source, from, c.from_x, c.from_y, c.width,
                      c.height);
        std::string letters(23, ' ');
        for (size_t i = 0; i < 23; ++i) {
            // A row takes six bytes, five pixels and one gap, so index 5, 11 and 17 must stay 0
            // and remain blanks in the text.
            if (i % 6 != 5)
                letters[i] = result[i] ? char('a' + result[i] - 1) : '.';
            else
                EXPECT_EQ(result[i], 0) << "gap written: " << c.what;
        }
        EXPECT_EQ(letters, c.expected) << c.what;
    }
}
