/*
 * Checks a water surface that is simulated on a grid of cells coarser than the target. A splash
 * writes into the current heights, a step computes the next ones into the previous heights,
 * applying turns those into an alpha image, and swapping makes them current for the next step.
 * That order matters: the tests read the previous heights right after a step, before a swap. A
 * step returns whether the surface has to be drawn.
 */
#include "j3/render/water_ripple.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "support/hostile/failing_memory.h"

namespace {

J3Ripple surface(int32_t width, int32_t height)
{
    J3Ripple ripple;
    J3_CreateRippleEffectorBuffer(ripple, width, height, 0.25f);
    return ripple;
}

TEST(WaterRipple, GridFollowsTheTarget)
{
    const struct {
        int32_t width, height, grid_width, grid_height;
    } cases[] = {
        {320, 480, 64, 96},    {384, 400, 128, 133}, {480, 800, 128, 213}, {512, 512, 256, 256},
        {1280, 720, 320, 180}, {3, 10, 64, 160},     {40, 40, 64, 64},     {0, 0, 64, 0},
    };
    // The height follows the shape of the target, rounded down: 480 by 800 on 128 columns gives
    // 800 * 128 / 480 = 213. An empty target still gets 64 columns, but no rows and so no cells.
    for (const auto& c : cases) {
        const J3Ripple ripple = surface(c.width, c.height);
        EXPECT_EQ(ripple.grid_width, c.grid_width) << c.width;
        EXPECT_EQ(ripple.grid_height, c.grid_height) << c.width;
        EXPECT_EQ(ripple.alpha_image.size(), size_t(c.grid_width) * c.grid_height);
    }
}

TEST(WaterRipple, SplashSpreadsByOneCell)
{
    J3Ripple ripple = surface(320, 480);
    J3_AddRippleEffectorPoint(ripple, 100, 200);  // cell (20, 40)
    EXPECT_TRUE(J3_ProcessRippleEffector(ripple));
    J3_ApplyRippleEffector(ripple);

    // A splash sets three by three cells to 255. The cell to the right of the middle has three
    // such neighbours: 765 / 2 = 382, of which 98% is 374. Alpha is 127 plus half the height,
    // modulo 256: 127 + 499 / 2 = 376 becomes 120, and level water is 127.
    const struct {
        int column, row, height, alpha;
    } cells[] = {
        {20, 40, 499, 120},  // 98% of half the sum of four; the image keeps 8 bits
        {21, 40, 374, 58},  {21, 41, 249, 251}, {22, 40, 124, 189},
        {22, 41, 124, 189}, {22, 42, 0, 127},   {23, 40, 0, 127},
    };
    for (const auto& c : cells) {
        const int cell = c.row * ripple.grid_width + c.column;
        EXPECT_EQ(ripple.previous_heights[cell], c.height) << c.column << "," << c.row;
        EXPECT_EQ(ripple.alpha_image[cell], c.alpha) << c.column << "," << c.row;
    }
}

TEST(WaterRipple, SplashesAtTheEdgeAreLost)
{
    J3Ripple ripple = surface(320, 480);
    const auto splashes_at = [&](int32_t x, int32_t y) {
        std::ranges::fill(ripple.current_heights, 0);
        J3_AddRippleEffectorPoint(ripple, x, y);
        // A splash counts only with all nine cells, so one cut off at the edge would fail as well.
        // Clearing first keeps earlier splashes out of the count.
        return std::ranges::count(ripple.current_heights, 255) == 9;
    };
    // Cells are 5 pixels wide; 3 to 61 and 3 to 93 take a splash.
    EXPECT_FALSE(splashes_at(10, 240));
    EXPECT_TRUE(splashes_at(16, 240));
    EXPECT_TRUE(splashes_at(309, 469));
    EXPECT_FALSE(splashes_at(311, 240));
    EXPECT_FALSE(splashes_at(160, 471));
    EXPECT_FALSE(splashes_at(INT32_MIN, INT32_MAX));
}

TEST(WaterRipple, SurfaceComesToRest)
{
    J3Ripple ripple = surface(320, 480);
    EXPECT_TRUE(J3_ProcessRippleEffector(ripple));  // a new surface is drawn once
    EXPECT_FALSE(J3_ProcessRippleEffector(ripple));

    J3_AddRippleEffectorPoint(ripple, 160, 240);
    int steps = 0;
    // The step runs before the limit is looked at; the limit only keeps waves that never settle
    // from hanging the test.
    while (J3_ProcessRippleEffector(ripple) && steps < 5000) {
        J3_SwapRippleEffectorBuffer(ripple);
        ++steps;
    }
    EXPECT_GT(steps, 20);
    EXPECT_LT(steps, 5000);

    // A step may report rest before both maps are level, so this goes on until they are.
    for (steps = 0; ripple.level_maps < 2 && steps < 5000; ++steps) {
        J3_ProcessRippleEffector(ripple);
        J3_SwapRippleEffectorBuffer(ripple);
    }
    EXPECT_LT(steps, 5000) << "from here on, steps cost nothing";
    EXPECT_EQ(ripple.current_heights, Vector<int32_t>(ripple.previous_heights.size()));
    EXPECT_EQ(ripple.current_heights, ripple.previous_heights);

    // Growing waves overflow, which is no reason to stop.
    ripple.damping = 1e9f;
    ripple.force = INT32_MAX;
    J3_AddRippleEffectorPoint(ripple, 160, 240);
    // No height is compared here; the loop only has to survive sums and conversions that leave the
    // range of an int32_t.
    for (int i = 0; i < 50; ++i) {
        J3_ProcessRippleEffector(ripple);
        J3_ApplyRippleEffector(ripple);
        J3_SwapRippleEffectorBuffer(ripple);
    }
}

TEST(WaterRipple, FailedSurfaceLeavesTheOldOne)
{
    with_each_allocation_failing([] {
        J3Ripple ripple = surface(320, 480);
        try {
            J3_CreateRippleEffectorBuffer(ripple, 40, 40, 0.25f);
        } catch (const std::bad_alloc&) {
            // The old sizes must still belong together, or the following step would run past a
            // buffer. The exception then goes on to the helper, as one from the first surface
            // does.
            EXPECT_EQ(ripple.alpha_image.size(), 64u * 96);
            J3_ProcessRippleEffector(ripple);
            throw;
        }
    });
}

}  // namespace
