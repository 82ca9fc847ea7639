#include <gtest/gtest.h>

#include <array>
#include <vector>

#include "support/vector_canvas.h"

namespace {

// A field of 20 x 10 pixels at (10, 10) of the surface, whose left half holds ink.
struct TextField {
    TextField()
    {
        std::vector<uint8_t> alpha(20 * 10), colors;
        for (size_t i = 0; i < alpha.size(); ++i) {
            alpha[i] = i % 20 < 10 ? 255 : 0;
            colors.insert(colors.end(), {0, 0, alpha[i], alpha[i]});
        }
        coverage = ovgCreateImage(VG_A_8, 20, 10, 1);
        ovgImageSubData(coverage, alpha.data(), 20, VG_A_8, 0, 0, 20, 10);
        picture = ovgCreateImage(VG_sRGBA_8888_PRE, 20, 10, 1);
        ovgImageSubData(picture, colors.data(), 80, VG_sRGBA_8888_PRE, 0, 0, 20, 10);
    }

    // `y` is where the field's top lies, from the bottom of the surface.
    void draw(VGHandle image, bool transformed, int32_t bytes_per_pixel, float y = 20) const
    {
        const float to_surface[] = {1, 0, 0, 0, -1, 0, 10, y, 1};
        const float to_image[] = {1, 0, 0, 0, 1, 0, 0, 0, 1};
        vsrect rectangle = {0, 0, 19 * kUnitsPerPixel, 9 * kUnitsPerPixel};
        ovgDrawEditTextZKI(image, clip, to_surface, to_image, colors, rectangle, transformed,
                           bytes_per_pixel);
    }

    VGHandle coverage, picture;
    std::array<int32_t, 4> clip = {0, 0, 100, 100};
    std::array<float, 20> colors = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
};

}  // namespace

TEST(TextQuad, CoverageTakesTheColorOfTheText)
{
    const VectorCanvas canvas;
    const VGFboId mask = ovgCreateFboZKI(100, 100);
    {
        const TargetScope scope;
        ovgActivateFboZKI(mask);
        ovgClear(0, 0, 100, 15);
    }
    TextField field;
    field.colors = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 0, 0, 0};  // red
    for (const bool is_masked : {false, true}) {
        for (const bool is_transformed : {false, true}) {
            ovgClear(0, 0, 100, 100);
            ovgSetMaskHandleZKI(is_masked ? mask : 0);
            field.draw(field.coverage, is_transformed, 1);
            const auto what = std::string(is_masked ? "masked" : "open") +
                              (is_transformed ? ", transformed" : "");
            EXPECT_TRUE(is_near(canvas.surface().pixel(15, 12), kRed)) << what;
            EXPECT_TRUE(is_near(canvas.surface().pixel(15, 17), is_masked ? kWhite : kRed)) << what;
            EXPECT_TRUE(is_near(canvas.surface().pixel(25, 12), kWhite)) << what;
        }
    }
}

TEST(TextQuad, PicturesKeepTheirColorsUnlessTransformed)
{
    const VectorCanvas canvas;
    TextField field;
    field.colors[16] = 1;  // adds red
    field.draw(field.picture, false, 4);
    EXPECT_TRUE(is_near(canvas.surface().pixel(15, 15), kBlue));
    field.draw(field.picture, true, 4);
    EXPECT_TRUE(is_near(canvas.surface().pixel(15, 15), {255, 0, 255, 255}));
    EXPECT_TRUE(is_near(canvas.surface().pixel(25, 15), kWhite)) << "light in transparent pixels";

    ovgClear(0, 0, 100, 100);
    field.clip = {0, 0, 12, 100};
    field.draw(field.picture, false, 4);
    EXPECT_TRUE(is_near(canvas.surface().pixel(11, 15), kBlue));
    EXPECT_TRUE(is_near(canvas.surface().pixel(13, 15), kWhite));
    field.draw(canvas.color(0), false, 4);
    EXPECT_EQ(ovgGetError(), VG_BAD_HANDLE_ERROR);
}

// The image is as large as the text on the screen, wherever the field itself begins.
TEST(TextQuad, LiesInItsFieldInTargetsToo)
{
    const VectorCanvas canvas;
    TextField field;
    const VGFboId target = ovgCreateFboZKI(100, 100);
    {
        const TargetScope scope;
        ovgActivateFboZKI(target);
        // A field from (-3, 2) on, in units of half a pixel, drawn at twice the size.
        const float to_surface[] = {2, 0, 0, 0, -2, 0, 16, 24, 1};
        const float elsewhere[] = {5, 0, 0, 0, 5, 0, 77, 77, 1};
        vsrect rectangle = {-3 * 32, 2 * 32, (-3 + 9) * 32, (2 + 4) * 32};
        ovgDrawEditTextZKI(field.picture, field.clip, to_surface, elsewhere, field.colors,
                           rectangle, false, 4);
        EXPECT_EQ(rectangle, (vsrect{-3 * 32, 2 * 32, 7 * 32, 7 * 32})) << "one pixel larger";
    }
    ovgFbo2SurfaceZKI(target, 0, 0);
    EXPECT_TRUE(is_near(canvas.surface().pixel(11, 15), kBlue));
    EXPECT_TRUE(is_near(canvas.surface().pixel(18, 11), kBlue));
    EXPECT_TRUE(is_near(canvas.surface().pixel(22, 15), kWhite));
    EXPECT_TRUE(is_near(canvas.surface().pixel(15, 21), kWhite));
}

// As when a clip is drawn, upside down, into a texture of the 3D engine.
TEST(TextQuad, TurnsWithItsFieldInAFramebufferOfOthers)
{
    const VectorCanvas canvas;
    TextField field;
    const TargetScope scope;
    set_target_size(100, 100);
    const float mirrored[] = {-1, 0, 0, 0, -1, 0, 30, 20, 1};
    const float to_image[] = {-1, 0, 0, 0, 1, 0, 20, 0, 1};
    vsrect rectangle = {0, 0, 19 * kUnitsPerPixel, 9 * kUnitsPerPixel};
    ovgDrawEditTextZKI(field.picture, field.clip, mirrored, to_image, field.colors, rectangle,
                       false, 4);
    EXPECT_TRUE(is_near(canvas.surface().pixel(25, 15), kBlue));
    EXPECT_TRUE(is_near(canvas.surface().pixel(15, 15), kWhite));
}
