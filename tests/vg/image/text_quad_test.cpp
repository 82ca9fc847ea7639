/*
 * Draws small images through ovgDrawEditTextZKI and checks where their pixels land and which
 * colour they get. TextField holds the same ink twice, as coverage and as a blue picture, together
 * with the clip and colour values that a test may change before drawing. The tests vary mask,
 * colour transform, matrix and target, and finally compare a picture drawn in two parts with the
 * same one drawn whole.
 */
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
            // Premultiplied blue: where alpha is 0 the colour has to be 0 too.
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
        // Three columns of a 3 x 3 matrix, one after the other: x goes to 10 + x and row v to y -
        // v. With y = 20 the first row is at the top and the ten rows reach down to 10.
        const float to_surface[] = {1, 0, 0, 0, -1, 0, 10, y, 1};
        ovgDrawEditTextZKI(image, {0, 0, 20, 10}, clip, to_surface, colors, transformed,
                           bytes_per_pixel);
    }

    VGHandle coverage, picture;
    std::array<int32_t, 4> clip = {0, 0, 100, 100};
    // Four columns of a colour matrix, then the four values added to red, green, blue and alpha.
    // These defaults change nothing.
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
        // The field reaches from 10 to 20, so the mask lets its lower half through: y = 12 is
        // visible, y = 17 is not.
        ovgClear(0, 0, 100, 15);
    }
    TextField field;
    field.colors = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 0, 0, 0};  // red
    for (const bool is_masked : {false, true}) {
        for (const bool is_transformed : {false, true}) {
            ovgClear(0, 0, 100, 100);
            // Number 0 takes the mask away again.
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
    // The blue of the picture plus the added red. Without the transform the same values had no
    // effect.
    EXPECT_TRUE(is_near(canvas.surface().pixel(15, 15), {255, 0, 255, 255}));
    // Alpha is 0 here, so the added red must not show. In premultiplied blending it would
    // otherwise brighten what lies below.
    EXPECT_TRUE(is_near(canvas.surface().pixel(25, 15), kWhite)) << "light in transparent pixels";

    ovgClear(0, 0, 100, 100);
    field.clip = {0, 0, 12, 100};
    field.draw(field.picture, false, 4);
    // The clip ends at x = 12, between this point and the next, though the ink goes on to 20.
    EXPECT_TRUE(is_near(canvas.surface().pixel(11, 15), kBlue));
    EXPECT_TRUE(is_near(canvas.surface().pixel(13, 15), kWhite));
    // A paint is a valid handle but not an image.
    field.draw(canvas.color(0), false, 4);
    EXPECT_EQ(ovgGetError(), VG_BAD_HANDLE_ERROR);
}

TEST(TextQuad, GoesWithItsMatrixWhateverItIsDrawnOn)
{
    const VectorCanvas canvas;
    const TextField field;
    const VGFboId target = ovgCreateFboZKI(100, 100);
    // Column u of the picture goes to y = 10 + u and row v to x = 10 + v. The ink, u below 10,
    // fills the square from 10 to 20 both ways. At (15, 20) the empty half begins, and (20, 15) is
    // just past the last row.
    const float turned[] = {0, 1, 0, 1, 0, 0, 10, 10, 1};  // its rows are columns now
    const auto draw = [&] {
        ovgDrawEditTextZKI(field.picture, {0, 0, 20, 10}, field.clip, turned, field.colors, false,
                           4);
    };
    for (const bool is_offscreen : {false, true}) {
        ovgClear(0, 0, 100, 100);
        if (is_offscreen) {
            const TargetScope scope;
            ovgActivateFboZKI(target);
            draw();
        } else {
            draw();
        }
        // Has to wait until the scope above has ended, because the target is drawn onto the
        // surface here.
        if (is_offscreen) ovgFbo2SurfaceZKI(target, 0, 0);
        EXPECT_TRUE(is_near(canvas.surface().pixel(15, 10), kBlue));
        EXPECT_TRUE(is_near(canvas.surface().pixel(19, 19), kBlue));
        EXPECT_TRUE(is_near(canvas.surface().pixel(15, 20), kWhite));
        EXPECT_TRUE(is_near(canvas.surface().pixel(20, 15), kWhite));
    }
}

TEST(TextQuad, PartsShowNoSeamWhereTheyMeet)
{
    const VectorCanvas canvas;
    const TextField field;
    // Turned by about 37 degrees and mirrored, with an origin between pixels, so the seam crosses
    // pixels at a slant instead of following their borders.
    const float turned[] = {0.8f, 0.6f, 0, 0.6f, -0.8f, 0, 20.3f, 40.7f, 1};
    // A picture of 40 x 30 pixels, and what lies between two of its columns.
    const auto draw_columns = [&](int32_t begin, int32_t end, int32_t first, int32_t last) {
        std::vector<uint8_t> coverage;
        for (int32_t i = 0; i < 30 * (last - first); ++i) {
            const int32_t x = first + i % (last - first), y = i / (last - first);
            // Depends on the position in the whole picture, so both parts hold equal values for
            // shared columns. The large steps, wrapped at 256, make a wrong neighbour visible.
            coverage.push_back(uint8_t(x * 59 + y * 83));
        }
        const VGHandle image = ovgCreateImage(VG_A_8, last - first, 30, 1);
        ovgImageSubData(image, coverage.data(), last - first, VG_A_8, 0, 0, last - first, 30);
        ovgDrawEditTextZKI(image, {begin, 0, end - begin, 30, begin - first, 0}, field.clip, turned,
                           field.colors, false, 1);
    };
    draw_columns(0, 40, 0, 40);
    std::vector<Pixel> whole;
    for (int i = 0; i < 10000; ++i) whole.push_back(canvas.surface().pixel(i % 100, i / 100));
    ovgClear(0, 0, 100, 100);
    // Each part carries one column from beyond the seam at 17, so that smoothing there finds the
    // same neighbours as in the whole picture. The second part has column 16 as an extra and
    // starts at offset 1.
    draw_columns(0, 17, 0, 18);
    draw_columns(17, 40, 16, 40);
    for (int i = 0; i < 10000; ++i) {
        const Pixel pixel = canvas.surface().pixel(i % 100, i / 100);
        ASSERT_TRUE(is_near(pixel, whole[size_t(i)])) << i % 100 << " " << i / 100;
    }
}
