// A page that a finger turns, seen at every step of the way.

#include <gtest/gtest.h>

#include "support/players/stage_3d.h"

namespace {

constexpr int32_t kWidth = 160, kHeight = 140;  // of the view; the page is 40 by 50

// How many pixels show each side, and how many of those would not be drawn anew.
struct Seen {
    int front = 0, back = 0, outside_bounds = 0;
};

Seen look_at(const Stage3D& stage)
{
    const WindowRect bounds = J3_GetBoundRect(stage.world);
    const std::vector<uint8_t> pixels = stage.canvas.surface().pixels();
    Seen seen;
    for (int32_t y = 0; y < kHeight; ++y) {
        for (int32_t x = 0; x < kWidth; ++x) {
            const uint8_t* const pixel = &pixels[4 * size_t(y * kWidth + x)];
            if (pixel[1] != 0) continue;
            ++(pixel[0] != 0 ? seen.front : seen.back);
            seen.outside_bounds += x < bounds.x || x >= bounds.x + bounds.width || y < bounds.y ||
                                   y >= bounds.y + bounds.height;
        }
    }
    return seen;
}

TEST(PagePicture, FollowsTheFingerFromEdgeToEdgeWithoutAFlicker)
{
    constexpr int kTwoLines = 100;  // of pixels: the curl looks larger while it is nearer

    const struct {
        PageTurn mode;
        int32_t ax, ay, last_x, last_y;
    } ways[] = {
        {PageTurn::point, 20, 0, -60, 0},    {PageTurn::point, 20, -25, -60, -25},
        {PageTurn::point, 20, -25, -55, -5}, {PageTurn::point, 20, 25, -55, 5},
        {PageTurn::edge, -40, 0, -20, 0},    {PageTurn::edge, -40, -25, -20, -10},
    };
    Stage3D stage(kWidth, kHeight);
    const Shared<J3Material> paper = stage.material(0xFF0000FF), shadow = stage.material(0);
    paper->texture = stage.texture(paint_picture(1, 1, 3, [](auto...) { return 0xFF0000FF; }));
    paper->backside_texture =
        stage.texture(paint_picture(1, 1, 3, [](auto...) { return 0x0000FFFF; }));
    J3Model& page = stage.add_model();

    for (const auto& way : ways) {
        J3_MakePage(page, paper.get(), shadow.get(), fixed(40), fixed(50));
        Seen before = {.front = 40 * 50};
        for (int32_t x = 20; x >= way.last_x; --x) {
            const int32_t y = way.ay + (way.last_y - way.ay) * (20 - x) / (20 - way.last_x);
            SCOPED_TRACE(testing::Message() << "way " << &way - ways << " at " << x);
            turn_page(page, way.mode, way.ax, way.ay, x, y);
            stage.draw();
            const Seen seen = look_at(stage);
            EXPECT_LE(seen.front, before.front + kTwoLines) << "the front only goes";
            EXPECT_GE(seen.back, before.back - kTwoLines) << "the back only comes";
            EXPECT_NEAR(seen.back, before.back, 3 * kTwoLines);
            EXPECT_EQ(seen.outside_bounds, 0);
            before = seen;
        }
        EXPECT_GT(before.back, 4 * before.front) << "way " << &way - ways;
    }
}

}  // namespace
