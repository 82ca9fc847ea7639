#include "j3/render/effector.h"

#include <gtest/gtest.h>

#include "j3/render/world_preparation.h"
#include "support/pixel_assertion.h"
#include "support/players/stage_3d.h"

namespace {

class Effectors : public testing::Test {
protected:
    // The newest comes first in the chain.
    J3Effector& play(J3EffectorType type, bool loops = false)
    {
        const Shared<J3Effector> effector = J3_CreateEffector(*stage.context, type);
        J3_AttachObject(stage.world, *effector);
        J3_SetEffectorFBO(*effector, 100, 100);
        J3_PlayEffector(*effector, loops, 0);
        return *effector;
    }

    Stage3D stage;
    Shared<J3Material> red = stage.material(0xFF0000FF);
    J3Model& square = stage.add_plane(red, 20);
};

TEST_F(Effectors, EachWorksOnWhatTheOneBeforeGaveAndLeavesNoTrail)
{
    J3Effector& tint = play(J3EffectorType::colour);
    tint.colour = {0, 0, 1, 1};
    tint.offset_x = 1;
    tint.offset_y = 0;
    play(J3EffectorType::none);
    J3Effector& grey = play(J3EffectorType::colour);
    grey.offset_x = grey.offset_y = 1;

    // Red and its grey are (255, 76, 76), whose grey is 130.
    stage.draw();
    EXPECT_TRUE(shows(stage.at(0, 0), Pixel{0, 0, 130}));
    move_to(square, {30, 0, 0});
    stage.draw();
    EXPECT_TRUE(shows(stage.at(0, 0), kWhite));
    EXPECT_TRUE(shows(stage.at(30, 0), Pixel{0, 0, 130}));
}

TEST_F(Effectors, WithoutASecondPictureABlurGoesOnAndWaterIsACopy)
{
    J3Effector& blur = play(J3EffectorType::blur);
    play(J3EffectorType::water);
    play(J3EffectorType::ripple).target.reset();
    blur.offset_x = 0.05f;
    blur.offset_y = 0;
    for (int tick = 0; tick < 3; ++tick) stage.draw();

    // The taps lie 0, 5, 10 and 15 pixels to the right, and weigh 4, 3, 2 and 1.
    EXPECT_TRUE(shows(stage.at(-8, 0), kRed));
    EXPECT_TRUE(shows(stage.at(7, 0), Pixel{255, 153, 153}));
    EXPECT_TRUE(shows(stage.at(-23, 0), Pixel{255, 230, 230}));
}

TEST_F(Effectors, ASheetShowsEachFrameForItsTimeAndEndsAtTheLast)
{
    // Blue is half of how bright the water leaves the scene.
    J3Effector& water = play(J3EffectorType::water);
    water.sheet = stage.texture(paint_picture(
        2, 2, 3, [](uint32_t x, uint32_t y) { return 0x80800000 | (20 + 20 * x + 40 * y) << 8; }));
    water.frame_count = 4;
    J3_SetEffectorOffset(water, 2, 2);
    J3_PlayEffector(water, false, 1);
    for (const int32_t brightness : {40, 80, 80, 120, 120, 160, 255}) {
        EXPECT_TRUE(stage.draw());
        EXPECT_NEAR(stage.at(0, 0).red, brightness, 2);
        EXPECT_TRUE(shows(stage.at(30, 0), kWhite)) << "behind the scene";
    }
    EXPECT_FALSE(stage.draw());

    EXPECT_FALSE(J3_SetEffectorPrevFrame(water));
    EXPECT_FALSE(J3_SetEffectorCurrentFrame(water, 4));
    EXPECT_TRUE(J3_SetEffectorCurrentFrame(water, 3));
    EXPECT_FALSE(J3_SetEffectorNextFrame(water));
    for (int tick = 0; tick < 3; ++tick) stage.draw();
    EXPECT_NEAR(stage.at(0, 0).red, 160, 2);
    water.loops = true;
    EXPECT_TRUE(J3_SetEffectorNextFrame(water));
    EXPECT_EQ(water.current_frame, 0);
}

TEST_F(Effectors, AStillPictureStaysUntilTheStop)
{
    J3Effector& water = play(J3EffectorType::water);
    water.material = stage.material(paint_picture(1, 1, 3, [](auto...) { return 0x80802800; }));
    water.frame_count = 1;
    J3_PlayEffector(water, false, 0);
    for (int tick = 0; tick < 3; ++tick) {
        EXPECT_EQ(stage.draw(), tick == 0);
        EXPECT_NEAR(stage.at(0, 0).red, 80, 2);
    }
    J3_StopEffector(water);
    mark_changed(water);
    stage.draw();
    EXPECT_TRUE(shows(stage.at(0, 0), kRed));
}

TEST_F(Effectors, ACacheKeepsItsPictureUntilTheWorldChanges)
{
    for (const bool loops : {true, false}) {
        J3Effector& cache = play(J3EffectorType::cache, loops);
        red->colour = colour_of_argb(0xFFFF0000);
        stage.draw();
        red->colour = colour_of_argb(0xFF00FF00);
        stage.draw();
        EXPECT_TRUE(shows(stage.at(0, 0), kRed));
        mark_changed(*red);
        stage.draw();
        EXPECT_TRUE(shows(stage.at(0, 0), kGreen));
        EXPECT_EQ(cache.is_playing, loops);
        J3_DeleteWorldObject(stage.world, cache);
    }
}

TEST_F(Effectors, DepthShowsAsBrightness)
{
    play(J3EffectorType::depth);
    stage.draw();
    EXPECT_NEAR(stage.at(0, 0).red, 255 * (1 - 10.0 / 50) / (1 - 10.0 / 5000), 2);
}

TEST_F(Effectors, ARippleSpreadsOnceATickHoweverOftenItIsDrawn)
{
    J3Effector& effector = play(J3EffectorType::ripple);
    J3_AddRippleEffectorPoint(effector.ripple, 60, 50);
    J3Ripple alone = effector.ripple;
    for (int tick = 0; tick < 4; ++tick) {
        EXPECT_TRUE(stage.draw());
        stage.render();
        J3_ProcessRippleEffector(alone);
        J3_SwapRippleEffectorBuffer(alone);
    }
    EXPECT_EQ(effector.ripple.current_heights, alone.current_heights);

    int moved = 0;
    for (int32_t y = -8; y <= 8; ++y)
        moved += (stage.at(9, y).red == 0) + (stage.at(10, y).red != 0);
    EXPECT_GT(moved, 0) << "the edge of the square is no longer straight";
    EXPECT_TRUE(shows(stage.at(-10, 9), kRed));
    EXPECT_TRUE(shows(stage.at(-30, 9), kWhite)) << "behind the scene";
}

TEST_F(Effectors, TurnAndAreMirroredWithTheView)
{
    set_blur_direction(play(J3EffectorType::blur), {4, 2});
    J3_AddRippleEffectorPoint(play(J3EffectorType::ripple).ripple, 60, 55);
    play(J3EffectorType::water).sheet = stage.texture(paint_picture(2, 2, 3, [](auto x, auto y) {
        constexpr uint32_t kWaves[2][2] = {{0xFFFF8000, 0x00008000}, {0x80804000, 0x80806000}};
        return kWaves[y][x];
    }));
    stage.prepare();

    const auto picture = [&](J3Orientation orientation) {
        stage.context->orientation = orientation;
        settle_world(stage.world);
        ovgClear(0, 0, 100, 100);
        stage.render();
        return stage.canvas.surface().pixels();
    };
    const std::vector<uint8_t> upright = picture(J3Orientation::upright);
    EXPECT_FALSE(shows(stage.at(-14, 0), kWhite)) << "it is smeared to the left";
    EXPECT_TRUE(shows(stage.at(14, 0), kWhite));

    const struct {
        J3Orientation orientation;
        int right_x, right_y, up_x, up_y;  // what the ways to the right and up become
    } cases[] = {
        {J3Orientation::quarter_turn, 0, 1, -1, 0},
        {J3Orientation::half_turn, -1, 0, 0, -1},
        {J3Orientation::three_quarter_turn, 0, -1, 1, 0},
        {J3Orientation::mirrored_in_x, -1, 0, 0, 1},
        {J3Orientation::mirrored_in_y, 1, 0, 0, -1},
    };
    for (const auto& c : cases) {
        std::vector<uint8_t> turned(upright.size());
        const auto place = [](int x, int y) { return ((y + 99) / 2 * 100 + (x + 99) / 2) * 4; };
        for (int y = -99; y <= 99; y += 2) {  // half pixels from the middle
            for (int x = -99; x <= 99; x += 2) {
                std::copy_n(&upright[place(x, y)], 4,
                            &turned[place(c.right_x * x + c.up_x * y, c.right_y * x + c.up_y * y)]);
            }
        }
        EXPECT_LE(largest_difference(picture(c.orientation), turned), 2) << int(c.orientation);
    }
}

}  // namespace
