/*
 * Stores a colour with zvgStoreColor and reads it back with zvgLoadColor in several formats, then
 * reads a row of three pixels at positions on both sides of it to see what each tiling mode puts
 * there.
 */
#include "vg/image/single_pixels.h"

#include <gtest/gtest.h>

TEST(SinglePixels, AreReadAsTheyWereWritten)
{
    const ZVGColor orange = {1, 0.5f, 0, 0.8f};
    for (const VGImageFormat format :
         {VG_sRGBA_8888, VG_sRGBA_8888_PRE, VG_sARGB_8888_PRE, VG_sRGB_565, VG_sRGB_888_ZKI}) {
        uint8_t pixel[4] = {};
        zvgStoreColor(orange, pixel, format);
        const ZVGColor color = zvgLoadColor(pixel, format);
        // Colours come back straight: a premultiplied green of 0.4 has to be divided by its alpha
        // of 0.8. The tolerance covers a step of five-bit red, about 0.03.
        EXPECT_NEAR(color.red, 1, 0.04f) << format;
        EXPECT_NEAR(color.green, 0.5f, 0.04f) << format;
        EXPECT_EQ(color.blue, 0) << format;
        const bool has_alpha = format != VG_sRGB_565 && format != VG_sRGB_888_ZKI;
        EXPECT_NEAR(color.alpha, has_alpha ? 0.8f : 1, 0.01f) << format;
    }
}

TEST(SinglePixels, TilesGoOnBeyondThePicture)
{
    // Three pixels, told apart by their red.
    const uint8_t pixels[] = {0, 0, 0, 255, 100, 0, 0, 255, 200, 0, 0, 255};
    const ZVGColor fill = {1, 1, 1, 1};
    // Left of zero, -4 % 3 is -1 in C++, yet repeating must give the third pixel, 200. Reflecting
    // shows an edge pixel twice, here at 2 and 3.
    const struct {
        VGTilingMode mode;
        int32_t red[9];  // from -4 to 4
    } cases[] = {
        {VG_TILE_FILL, {255, 255, 255, 255, 0, 100, 200, 255, 255}},
        {VG_TILE_PAD, {0, 0, 0, 0, 0, 100, 200, 200, 200}},
        {VG_TILE_REPEAT, {200, 0, 100, 200, 0, 100, 200, 0, 100}},
        {VG_TILE_REFLECT, {200, 200, 100, 0, 0, 100, 200, 200, 100}},
    };
    for (const auto& c : cases) {
        for (int32_t x = -4; x <= 4; ++x) {
            const ZVGColor color = zvgReadTiledPixel(x, 0, 3, 1, c.mode, pixels, fill);
            EXPECT_NEAR(color.red * 255, c.red[x + 4], 0.1f) << c.mode << " at " << x;
        }
    }
}
