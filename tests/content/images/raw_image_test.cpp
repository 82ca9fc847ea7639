/*
 * Small images written out by hand are decoded and compared byte by byte. An image is an
 * eight-byte header (two letters, format, width, height, alpha flag) followed by its rows, which
 * decode_raw_image turns into four bytes a pixel; the pixel conversions are also called on their
 * own. Buffers are filled with kUntouched or carried over from the conversion before, so a byte
 * written out of turn shows in the comparison.
 */
#include "content/images/raw_image.h"

#include <gtest/gtest.h>

#include <vector>

#include "content/images/pixel_conversion.h"
#include "support/hostile/damaged_bytes.h"

namespace {

using Bytes = std::vector<uint8_t>;

constexpr uint8_t kUntouched = 0xA5;

TEST(RawImage, EveryFormatBecomesFourBytesAPixel)
{
    // Pixels that the file lacks become white without the alpha flag and zeros with it, as in "as
    // it is". Three pixels of 15 bits take 6 bytes, padded to 8, and their lowest five bits come
    // out first: 0x0001 gives 8, 0, 0.
    const struct {
        const char* what;
        Bytes file, pixels;
    } cases[] = {
        {"15 bits, padded rows",
         {'W',  'R',  0, 3, 0,    2,    0, 0, 0x01, 0x00, 0xE0, 0x03,
          0x00, 0x7C, 9, 9, 0xFF, 0xFF, 0, 0, 0,    0,    9,    9},
         {8,   0,   0,   255, 0, 248, 0, 255, 0, 0, 248, 255,  //
          248, 248, 248, 255, 0, 0,   0, 255, 0, 0, 0,   255}},
        {"16 bits, one pixel missing",
         {'W', 'R', 1, 2, 0, 2, 0, 0, 0x01, 0x00, 0xE0, 0x07, 0x00, 0xF8, 9},
         {8, 0, 0, 255, 0, 252, 0, 255, 0, 0, 248, 255, 255, 255, 255, 255}},
        {"3 of 4 bytes",
         {'W', 'R', 2, 2, 0, 1, 0, 0, 1, 2, 3, 4, 5, 6, 7},
         {1, 2, 3, 255, 255, 255, 255, 255}},
        {"as it is", {'W', 'R', 3, 2, 0, 1, 0, 1, 1, 2, 3, 4, 5, 6, 7}, {1, 2, 3, 4, 0, 0, 0, 0}},
        {"3 bytes, more than needed",
         {'W', 'R', 4, 1, 0, 2, 0, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9},
         {1, 2, 3, 255, 4, 5, 6, 255}},
    };
    for (const auto& c : cases) {
        // The spare byte serves both calls: the first gets one byte too few and must write
        // nothing, the second gets one too many and must leave it alone.
        Bytes pixels(c.pixels.size() + 1, kUntouched);
        EXPECT_FALSE(decode_raw_image(c.file, std::span(pixels).first(c.pixels.size() - 1)));
        EXPECT_EQ(pixels, Bytes(pixels.size(), kUntouched)) << c.what;

        EXPECT_TRUE(decode_raw_image(c.file, pixels));
        EXPECT_EQ(pixels.back(), kUntouched) << c.what;
        pixels.pop_back();
        EXPECT_EQ(pixels, c.pixels) << c.what;
    }
}

TEST(RawImage, HeaderIsWholeAndKnownOrNone)
{
    const Bytes file = {'W', 'R', 4, 0x34, 0x12, 0x78, 0x56, 2};
    const auto header = read_raw_header(file);
    ASSERT_TRUE(header);
    EXPECT_EQ(header->format, 4);
    EXPECT_EQ(header->width, 0x1234);
    EXPECT_EQ(header->height, 0x5678);
    EXPECT_TRUE(header->has_alpha);

    // One byte short of a header; below, format 5 is the first beyond the known 0 to 4.
    EXPECT_FALSE(read_raw_header(std::span(file).first(7)));
    EXPECT_FALSE(read_raw_header(Bytes{'W', 'R', 5, 1, 0, 1, 0, 0, 1, 2, 3, 4}));
}

TEST(RawImage, SurvivesDamagedFiles)
{
    // Five pixels of 15 bits take 10 bytes, padded to 12, so three rows are 36.
    Bytes file = {'W', 'R', 0, 5, 0, 3, 0, 0};
    file.resize(file.size() + 36, 0x77);
    Bytes pixels(5 * 3 * 4);
    read_damaged(file,
                 [&](std::span<const uint8_t> damaged) { decode_raw_image(damaged, pixels); });
}

TEST(PixelConversion, LosslessBitmaps)
{
    Bytes rgb(9, kUntouched);
    const Bytes colours = {1, 2, 3, 4, 5, 6};
    q5_256colormapToRGB(colours, Bytes{1, 0, 2, 9, 0}, 3, rgb);  // 2 is beyond the table
    EXPECT_EQ(rgb, (Bytes{4, 5, 6, 1, 2, 3, 0, 0, 0}));

    Bytes argb(12, kUntouched);
    // Rows of one index are padded to four bytes, so the second index is the 1, which lies beyond
    // a table of one colour.
    q5_256colormapToARGB(Bytes{1, 2, 3, 4}, Bytes{0, 9, 9, 9, 1, 9, 9, 9}, 1, argb);
    EXPECT_EQ(argb,
              (Bytes{4, 1, 2, 3, 0, 0, 0, 0, kUntouched, kUntouched, kUntouched, kUntouched}));

    // The high byte comes first here: 0x0401 gives 8, 0, 8, and the top bit of 0x8020 has no
    // effect.
    q5_RGB15ToRaw(Bytes{0x7F, 0xFF, 9, 9, 0x04, 0x01, 9, 9, 0x80, 0x20, 9}, 1, rgb);
    EXPECT_EQ(rgb, (Bytes{248, 248, 248, 8, 0, 8, 0, 8, 0}));

    // The third pixel is cut short, so its place keeps 0, 8, 0 from the conversion before.
    q5_0RGBToRGB(Bytes{9, 1, 2, 3, 9, 4, 5, 6, 9, 7}, rgb);
    EXPECT_EQ(rgb, (Bytes{1, 2, 3, 4, 5, 6, 0, 8, 0}));

    Bytes rgba = {1, 2, 3, 4, 5, 6, 7, 8};
    q5_RGBXaddAlphaChannel(Bytes{50, 60, 70}, rgba);
    EXPECT_EQ(rgba, (Bytes{1, 2, 3, 50, 5, 6, 7, 60}));
}

TEST(PixelConversion, SeveralPixelsBecomeTheirMean)
{
    Bytes pixels = {200, 100, 0, 128, 255, 255, 255, 0};
    premultiply_colours(pixels);
    EXPECT_EQ(pixels, (Bytes{100, 50, 0, 128, 0, 0, 0, 0}));
    // Source and target overlap: the mean is written over the first pixel that it was made from.
    average_rows(pixels, 2, 4, std::span(pixels).first(4));
    EXPECT_EQ(pixels, (Bytes{50, 25, 0, 64, 0, 0, 0, 0}));

    Bytes row(2);
    average_rows(Bytes{10, 20, 40,  //
                       30, 60, 82},
                 3, 1, row);
    // Three columns become two: the first is the mean of 10 and 30, the second that of 20, 40, 60
    // and 82, which is 50.5 and rounds up.
    EXPECT_EQ(row, (Bytes{20, 51}));
}

TEST(PixelConversion, FourBytesFromOthers)
{
    Bytes pixels(8, kUntouched);
    q5_convertARGB(Bytes{1, 2, 3, 4, 5, 6, 7, 8}, pixels);
    EXPECT_EQ(pixels, (Bytes{4, 3, 2, 1, 8, 7, 6, 5}));

    // Three bytes of each four are written; 1 and 5 are left from the conversion before.
    q5_RGB16ToRaw(Bytes{0xF8, 0x01, 9, 9, 0x07, 0xE0}, 1, pixels);
    EXPECT_EQ(pixels, (Bytes{8, 0, 248, 1, 0, 252, 0, 5}));

    q5_RGBToARGB(Bytes{1, 2, 3, 4, 5, 6}, Bytes{50, 60}, pixels);
    EXPECT_EQ(pixels, (Bytes{1, 2, 3, 50, 4, 5, 6, 60}));
}

}  // namespace
