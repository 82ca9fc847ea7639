#include <gtest/gtest.h>

#include "base/affine_matrix.h"
#include "base/color_transform.h"
#include "base/rectangles.h"

namespace {

TEST(Rectangles, IntersectAndUnite)
{
    const struct {
        vsrect a, b, common, both;
    } cases[] = {
        {{0, 0, 320, 320}, {320, 0, 640, 320}, {320, 0, 320, 320}, {0, 0, 640, 320}},
        {{0, 0, 319, 320}, {320, 0, 640, 320}, {}, {0, 0, 640, 320}},
        {{}, {5, 6, 7, 8}, {}, {5, 6, 7, 8}},
        {{-9, -9, 9, 9}, {-5, 0, 20, 3}, {-5, 0, 9, 3}, {-9, -9, 20, 9}},
    };
    for (const auto& c : cases) {
        vsrect result = c.a;
        vsrect_intersect(result, result, c.b);
        EXPECT_EQ(result, c.common);
        result = c.b;
        vsrect_union(result, c.a, result);
        EXPECT_EQ(result, c.both);
    }

    vrect pixels = {10, 10, 20, 20};
    vrect_union2(pixels, {});
    EXPECT_EQ(pixels, (vrect{0, 0, 20, 20}));
    vsrect_to_vrect({-1, -1, 15, 16}, pixels);
    EXPECT_EQ(pixels, (vrect{-1, -1, 0, 1}));
}

TEST(AffineMatrix, ProductsMapPointsOneAfterTheOther)
{
    const vmatrix turn_and_move = {0, kFixedOne, -kFixedOne, 0, 64, 32};
    const vmatrix grow = {2 * kFixedOne, 0, 0, 3 * kFixedOne, -32, 0};
    for (const bool in_place : {false, true}) {
        vmatrix both = turn_and_move;
        in_place ? vmatrix_multiply2(both, grow) : vmatrix_multiply(both, both, grow);
        vspoint point;
        vmatrix_map_vpoint_txnshift(both, point, {320, 0});
        EXPECT_EQ(point, (vspoint{2 * 64 - 32, 3 * (320 + 32)}));
    }

    vmatrix mixed = {2 * kFixedOne, 0, 0, kFixedOne, 32, 0};
    vmatrix_multiply2r({kFixedOne, kFixedOne, 0, kFixedOne, 0, 0}, mixed);
    EXPECT_EQ(mixed, (vmatrix{2 * kFixedOne, kFixedOne, 0, kFixedOne, 32, 32}));
}

TEST(AffineMatrix, InverseUndoesAndSurvivesSingularMatrices)
{
    const vmatrix matrix = {2 * kFixedOne, kFixedOne, 0, 4 * kFixedOne, 640, -320};
    vmatrix inverse, product;
    vmatrix_inverse2(inverse, matrix);
    vmatrix_multiply(product, matrix, inverse);
    EXPECT_EQ(product, vmatrix{});

    vmatrix_inverse2(inverse, {kFixedOne, 0, 0, 0, 64, 64});
    EXPECT_EQ(inverse, (vmatrix{0, 0, 0, 0, 0, 0}));
}

TEST(AffineMatrix, BoundsHoldAllCorners)
{
    const vmatrix turned = {0, kFixedOne, -kFixedOne, 0, 0, 0};
    vsrect box;
    vmatrix_get_vsrect_boundary(turned, {0, 0, 320, 64}, box);
    EXPECT_EQ(box, (vsrect{-64, 0, 0, 320}));

    vrect pixels;
    vmatrix_get_vrect_from_vsrect(turned, kEmptyBounds, pixels);
    EXPECT_EQ(pixels, (vrect{32767, 32767, -32768, -32768}));
}

TEST(AffineMatrix, RecognisesMirrors)
{
    EXPECT_TRUE(vmatrix_is_left_to_right({-kFixedOne - 655, 0, 0, kFixedOne, 0, 0}));
    EXPECT_FALSE(vmatrix_is_left_to_right({-kFixedOne - 656, 0, 0, kFixedOne, 0, 0}));
    EXPECT_TRUE(vmatrix_is_scale({3 * kFixedOne, 0, 600, kFixedOne, 0, 0}));
    EXPECT_FALSE(vmatrix_is_scale({kFixedOne, 0, 700, kFixedOne, 0, 0}));
}

TEST(FixedDivision, SmallDivisorsGoThroughTheTable)
{
    const struct {
        VFIXED n, d, quotient;
    } cases[] = {
        {5, 5, kFixedOne},
        {5, -5, -kFixedOne},
        {3, 2, 3 * 32768},
        {3, -2, -3 * 32768},
        {7, 0, 7 * 65535},
        {2, 1, 2 * 65535},
        {0x30000, 600, int32_t((int64_t{0x30000} << 16) / 600)},
    };
    for (const auto& c : cases) EXPECT_EQ(VFIXED_DIV(c.n, c.d), c.quotient) << c.n << " / " << c.d;
}

TEST(ColorTransform, AppliesFirstThenSecond)
{
    vcolor_transform result;
    color_transform_multiply(result, {256, 256, 256, 256, 200, 0, 0, 0},
                             {512, 256, 256, 256, 100, 0, 0, 0});
    EXPECT_EQ(result, (vcolor_transform{512, 256, 256, 256, 255, 0, 0, 0}));

    // White, also where it was white before.
    const vcolor_transform more_than_white = {-26, -26, -26, 256, 281, 281, 281, 0};
    color_transform_multiply(result, more_than_white, {});
    EXPECT_EQ(result, more_than_white);
}

TEST(Matrix, CameraLaysContentIntoTheMiddle)
{
    const struct {
        vsize area;
        bool enlarge;
        vmatrix result;
    } cases[] = {
        {{301, 100}, false, {0x10000, 0, 0, 0x10000, 100 * 32, 25 * 32}},
        {{301, 100}, true, {0x20000, 0, 0, 0x20000, 51 * 32, 0}},
        {{50, 100}, false, {0x8000, 0, 0, 0x8000, 0, 38 * 32}},
    };
    for (const auto& c : cases) {
        vmatrix m;
        EXPECT_EQ(vmatrix_find_camera_matrix2(m, c.area, {100, 50}, c.enlarge), c.result.a);
        EXPECT_EQ(m, c.result);
    }
}

}  // namespace
