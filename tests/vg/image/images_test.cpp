#include <gtest/gtest.h>

#include <functional>
#include <vector>

#include "support/vector_canvas.h"

namespace {

using Bytes = std::vector<uint8_t>;

Bytes repeated(std::initializer_list<uint8_t> pixel, int count)
{
    Bytes bytes;
    for (int i = 0; i < count; ++i) bytes.insert(bytes.end(), pixel);
    return bytes;
}

VGHandle make_image(VGImageFormat format, int32_t width, int32_t height, const Bytes& pixels)
{
    const VGHandle image = ovgCreateImage(format, width, height, 1);
    ovgImageSubData(image, pixels.data(), -1, format, 0, 0, width, height);
    return image;
}

void draw_at(VGHandle image, float x, float y, float scale = 1)
{
    ovgSeti(VG_MATRIX_MODE, VG_MATRIX_IMAGE_USER_TO_SURFACE);
    ovgLoadIdentity();
    ovgTranslate(x, y);
    ovgScale(scale, scale);
    ovgDrawImage(image);
}

}  // namespace

TEST(Images, WrongCallsNameTheirError)
{
    const VectorCanvas canvas(20, 20);
    const VGHandle image = make_image(VG_sRGBA_8888, 2, 2, repeated({1, 2, 3, 4}, 4));
    const VGHandle paint = ovgCreatePaint();
    uint32_t pixels[4] = {};
    const struct {
        const char* what;
        std::function<void()> call;
        VGErrorCode error;
    } cases[] = {
        {"largest", [] { ovgCreateImage(VG_A_8, 3072, 3072, 7); }, VG_NO_ERROR},
        {"too wide", [] { ovgCreateImage(1, 3073, 1, 1); }, VG_ILLEGAL_ARGUMENT_ERROR},
        {"empty", [] { ovgCreateImage(1, 0, 5, 1); }, VG_ILLEGAL_ARGUMENT_ERROR},
        {"quality", [] { ovgCreateImage(1, 5, 5, 8); }, VG_ILLEGAL_ARGUMENT_ERROR},
        {"format", [] { ovgCreateImage(7, 5, 5, 1); }, VG_UNSUPPORTED_IMAGE_FORMAT_ERROR},
        {"no image", [&] { ovgImageSubData(0, pixels, 8, 1, 0, 0, 2, 2); }, VG_BAD_HANDLE_ERROR},
        {"a paint", [&] { ovgDrawImage(paint); }, VG_BAD_HANDLE_ERROR},
        {"no data", [&] { ovgImageSubData(image, nullptr, 8, 1, 0, 0, 2, 2); },
         VG_ILLEGAL_ARGUMENT_ERROR},
        {"no rows", [&] { ovgReadPixels(pixels, 8, 1, 0, 0, 2, 0); }, VG_ILLEGAL_ARGUMENT_ERROR},
        {"data format", [&] { ovgWritePixels(pixels, 8, 64, 0, 0, 2, 2); },
         VG_UNSUPPORTED_IMAGE_FORMAT_ERROR},
        {"larger than any texture", [&] { ovgWritePixels(pixels, 8, 1, 0, 0, 1 << 20, 1); },
         VG_ILLEGAL_ARGUMENT_ERROR},
    };
    for (const auto& c : cases) {
        c.call();
        EXPECT_EQ(ovgGetError(), c.error) << c.what;
    }
}

// Through a texture and back again.
TEST(Images, PixelsOfEachFormatAppearInTheirColor)
{
    const VectorCanvas canvas(20, 20);
    const struct {
        VGImageFormat format;
        Bytes pixel;
        Pixel on_white;
    } cases[] = {
        {VG_sRGBA_8888, {255, 0, 0, 128}, {255, 127, 127, 255}},
        {VG_sRGBA_8888_PRE, {128, 0, 0, 128}, {255, 127, 127, 255}},
        {VG_sRGB_888_ZKI, {10, 200, 30}, {10, 200, 30, 255}},
        {VG_sRGB_565, {0x1F, 0x00}, {0, 0, 255, 255}},
        {VG_A_8, {128}, {127, 127, 127, 255}},
    };
    for (const auto& c : cases) {
        Bytes pixels;
        for (int i = 0; i < 15; ++i) pixels.insert(pixels.end(), c.pixel.begin(), c.pixel.end());
        ovgClear(0, 0, 20, 20);
        // Odd sizes: rows are not aligned.
        draw_at(make_image(c.format, 5, 3, pixels), 4, 6);
        EXPECT_TRUE(is_near(canvas.surface().pixel(6, 7), c.on_white))
            << c.format << ": " << canvas.surface().pixel(6, 7);
        EXPECT_TRUE(is_near(canvas.surface().pixel(9, 7), kWhite)) << c.format;
        EXPECT_TRUE(is_near(canvas.surface().pixel(6, 9), kWhite)) << c.format;

        ovgWritePixels(pixels.data(), -1, c.format, 12, 12, 5, 3);
        EXPECT_TRUE(is_near(canvas.surface().pixel(16, 14), c.on_white)) << c.format << ", written";
    }
    EXPECT_EQ(ovgGetError(), VG_NO_ERROR);
}

TEST(Images, APartReplacesThePartAndEmptiesTheRest)
{
    const VectorCanvas canvas(20, 20);
    const VGHandle image = make_image(VG_sRGBA_8888, 10, 10, repeated({255, 0, 0, 255}, 100));
    draw_at(image, 0, 0);
    EXPECT_TRUE(is_near(canvas.surface().pixel(1, 1), kRed));

    const Bytes blue = repeated({0, 0, 255}, 9);
    ovgImageSubData(image, blue.data(), 9, VG_sRGB_888_ZKI, 5, 5, 3, 3);
    ovgClear(0, 0, 20, 20);
    draw_at(image, 0, 0);
    EXPECT_TRUE(is_near(canvas.surface().pixel(6, 6), kBlue));
    EXPECT_TRUE(is_near(canvas.surface().pixel(1, 1), kWhite));
    EXPECT_TRUE(is_near(canvas.surface().pixel(8, 8), kWhite));
}

TEST(Images, ReadPixelsComeInTheFormatAskedFor)
{
    const VectorCanvas canvas(20, 20);
    const float half_orange[] = {1, 0.5f, 0, 0.5f};
    ovgSetfv(VG_CLEAR_COLOR, 4, half_orange);
    ovgClear(0, 0, 20, 20);

    uint8_t straight[4], premultiplied[4], rgb[3], alpha[1];
    ovgReadPixels(straight, 4, VG_sRGBA_8888, 3, 3, 1, 1);
    ovgReadPixels(premultiplied, -1, VG_sRGBA_8888_PRE, 3, 3, 1, 1);
    ovgReadPixels(rgb, -1, VG_sRGB_888_ZKI, 3, 3, 1, 1);
    ovgReadPixels(alpha, 1, VG_A_8, 3, 3, 1, 1);
    EXPECT_NEAR(premultiplied[0], 128, 1);
    EXPECT_NEAR(premultiplied[1], 64, 1);
    EXPECT_NEAR(straight[0], 254, 1);
    EXPECT_NEAR(straight[1], 127, 2);
    EXPECT_NEAR(straight[3], 128, 1);
    EXPECT_NEAR(rgb[0], 254, 1);
    EXPECT_NEAR(alpha[0], 128, 1);

    // Outside the surface there is nothing to see, also of older memory; gaps stay.
    Bytes beyond(3 * 9, 77);
    ovgReadPixels(beyond.data(), 9, VG_sRGBA_8888_PRE, 19, 18, 2, 3);
    EXPECT_NEAR(beyond[0], 128, 1);
    EXPECT_EQ(beyond[4], 0);
    EXPECT_EQ(beyond[8], 77);
    EXPECT_EQ(beyond[18], 0);

    const VGHandle image = ovgCreateImage(VG_sRGBA_8888_PRE, 4, 4, 1);
    ovgGetPixels(image, 1, 1, 0, 0, 2, 2);
    ovgClear(0, 0, 20, 20);
    draw_at(image, 0, 0);
    EXPECT_TRUE(is_near(canvas.surface().pixel(1, 1), {192, 96, 0, 192}));
    EXPECT_TRUE(is_near(canvas.surface().pixel(0, 0), {128, 64, 0, 128}));
}

TEST(Images, AreClippedAndMaskedOnTheSurface)
{
    const VectorCanvas canvas(40, 40);
    const VGHandle straight = make_image(VG_sRGBA_8888, 10, 10, repeated({255, 0, 0, 255}, 100));
    const VGHandle half = make_image(VG_sRGBA_8888_PRE, 10, 10, repeated({0, 0, 128, 128}, 100));

    // A mask that is solid on the left, half solid in the middle and open on the right.
    const VGFboId mask = ovgCreateFboZKI(40, 40);
    {
        const TargetScope scope;
        ovgActivateFboZKI(mask);
        canvas.fill(canvas.path("M 0 0 L 10 0 L 10 40 L 0 40 Z"), canvas.color(0x000000FF));
        canvas.fill(canvas.path("M 10 0 L 20 0 L 20 40 L 10 40 Z"), canvas.color(0x00000080));
    }
    ovgSetMaskHandleZKI(mask);
    draw_at(straight, 0, 0, 4);
    EXPECT_TRUE(is_near(canvas.surface().pixel(5, 20), kRed));
    EXPECT_TRUE(is_near(canvas.surface().pixel(15, 20), {255, 127, 127, 255}));
    EXPECT_TRUE(is_near(canvas.surface().pixel(25, 20), kWhite));
    ovgClear(0, 0, 40, 40);
    draw_at(half, 0, 0, 4);
    EXPECT_TRUE(is_near(canvas.surface().pixel(5, 20), {127, 127, 255, 255}));
    EXPECT_TRUE(is_near(canvas.surface().pixel(15, 20), {191, 191, 255, 255}));

    ovgClear(0, 0, 40, 40);
    ovgSetMaskHandleZKI(99);
    draw_at(straight, 0, 0, 4);
    EXPECT_TRUE(is_near(canvas.surface().pixel(5, 20), kWhite)) << "under a mask that is missing";
    ovgSetMaskHandleZKI(0);

    const int32_t rectangles[] = {0, 0, 5, 5, 30, 30, 5, 5};
    ovgSeti(VG_SCISSORING, 1);
    ovgSetiv(VG_SCISSOR_RECTS, 8, rectangles);
    draw_at(straight, 0, 0, 4);
    EXPECT_TRUE(is_near(canvas.surface().pixel(4, 4), kRed));
    EXPECT_TRUE(is_near(canvas.surface().pixel(31, 31), kRed));
    EXPECT_TRUE(is_near(canvas.surface().pixel(6, 6), kWhite));
    ovgSetiv(VG_SCISSOR_RECTS, 0, nullptr);
    ovgClear(0, 0, 40, 40);
    draw_at(straight, 0, 0, 4);
    EXPECT_TRUE(is_near(canvas.surface().pixel(4, 4), kWhite)) << "without any rectangle";
}
