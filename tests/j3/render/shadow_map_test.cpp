/*
 * Checks where a spot light's shadow map darkens a wall, by reading pixels inside and outside the
 * outline that geometry predicts. The fixture builds one scene of wall, caster and spot; each test
 * sets a map on the light, changes one circumstance and draws. Fields written directly need a mark
 * before the next draw, which is why the map helper ends with one. The points lie a few pixels off
 * the outline, so that filtering at the edge does not matter.
 */
#include "j3/render/shadow_map.h"

#include <gtest/gtest.h>

#include "j3/mesh/gpu_skin.h"
#include "j3/render/effector.h"
#include "support/pixel_assertion.h"
#include "support/players/stage_3d.h"

namespace {

// A white wall in z = 0 and a red square before it. The light stands twice as far away, so the
// shadow reaches from -40 to 0 in x and from -20 to 20 in y. The square is behind the camera.
class Shadows : public testing::Test {
protected:
    Shadows()
    {
        // Full emission keeps the wall white at any angle to the light, so only a shadow can
        // darken it.
        wall->shade->emission = kOpaqueWhite;
        stage.world.depth_test = true;
        stage.add_plane(wall, 100);
    }

    void set_map(bool is_exponential, uint32_t colour)
    {
        J3_RemoveShadowMap(light);
        // A failed assertion leaves only this helper; the test that called it goes on.
        ASSERT_TRUE(J3_SetShadowMap(
            light, {is_exponential, colour, fixed(100), fixed(500), 256, fixed(0.05), fixed(11)}));
        mark_changed(light);
    }

    Stage3D stage;
    Shared<J3Material> wall = stage.lit_material(), red = stage.lit_material(0xFF0000FF);
    J3Model& square = stage.add_plane(red, 20, {0, 0, 170});
    J3Light& light = stage.add_spot({20, 0, 340}, {0, 0, 0}, 40);
};

TEST_F(Shadows, FallBehindTheirCasterWithEveryProgram)
{
    // Shadow colours are ARGB, so 0xFF0000FF is blue here, while the same number makes the
    // caster's material red. An alpha of 0x80 takes half of the white away: 255 - 128 = 127.
    const struct {
        bool is_exponential;
        uint32_t colour;
        Pixel shadow;
    } cases[] = {{false, 0x80000000, {127, 127, 127}},
                 {false, 0xFF0000FF, kBlue},
                 {true, 0xFF0000FF, kBlue}};
    for (const J3ShadeMode mode : {J3ShadeMode::gouraud, J3ShadeMode::phong}) {
        for (const auto& c : cases) {
            wall->shade->mode = mode;
            set_map(c.is_exponential, c.colour);
            stage.draw();
            for (const int32_t x : {-36, -4})
                EXPECT_PRED3(is_near, stage.at(x, 16), c.shadow, 3) << x;
            for (const int32_t x : {-44, 4}) EXPECT_TRUE(shows(stage.at(x, 16), kWhite)) << x;
            EXPECT_TRUE(shows(stage.at(-20, 24), kWhite));
        }
    }
}

TEST_F(Shadows, StayInAStillSceneFollowAChangeAndKeepToTheScissor)
{
    set_map(false, 0x80000000);
    red->is_one_sided = false;  // the last mesh then leaves its back faces on
    stage.draw();
    // Nothing has changed since the last draw, so none takes place and the picture stays.
    EXPECT_FALSE(stage.draw());
    EXPECT_TRUE(shows(stage.at(-20, 0), Pixel{127, 127, 127}));

    J3_SetScissorRect(stage.world, WindowRect{90, 90, 10, 10});
    stage.render();
    EXPECT_TRUE(shows(stage.at(-20, 0), Pixel{127, 127, 127}));

    J3_SetScissorRect(stage.world, {});
    // The caster is now straight below the light in x, so its shadow is centred there too: 20 +
    // (20 - 20) * 2 = 20, reaching from 0 to 40.
    move_to(square, {20, 0, 170});
    stage.draw();
    EXPECT_TRUE(shows(stage.at(-20, 0), kWhite));
    EXPECT_TRUE(shows(stage.at(20, 0), Pixel{127, 127, 127}));
}

TEST_F(Shadows, NeedACasterAReceiverAndASpot)
{
    set_map(false, 0xFF000000);
    // Each condition is switched off and then on again before the next one's turn, so exactly one
    // is missing whenever the wall is expected to be white.
    for (bool* const condition : {&red->shade->casts_shadows, &wall->shade->receives_shadows,
                                  &square.is_visible, &light.is_spot, &stage.world.lighting}) {
        for (const bool holds : {false, true}) {
            *condition = holds;
            mark_changed(light);
            stage.draw();
            EXPECT_TRUE(shows(stage.at(-20, 0), holds ? kBlack : kWhite));
        }
    }
}

TEST_F(Shadows, StayBehindWhatCoversThemAlsoUnderAnEffector)
{
    set_map(false, 0xFF000000);
    stage.add_plane(stage.material(0x00FF00FF), 10, {-10, 0, 5});
    const Shared<J3Effector> copy = J3_CreateEffector(*stage.context, J3EffectorType::none);
    J3_AttachObject(stage.world, *copy);
    J3_SetEffectorFBO(*copy, 100, 100);
    for (const bool is_playing : {false, true}) {
        copy->is_playing = is_playing;
        stage.draw();
        EXPECT_TRUE(shows(stage.at(-10, 0), kGreen));
        EXPECT_TRUE(shows(stage.at(-30, 0), kBlack));
    }
}

TEST_F(Shadows, EndWhereTheMapEnds)
{
    set_map(false, 0xFF000000);
    // A cone of 3 degrees, some 342 units long, covers less of the wall than the square's shadow,
    // so the caster fills the whole map. Repeating the map's edge outwards would blacken the wall
    // at x = 30.
    J3_SetLightToSpot(light, fixed({-20, 0, 0}), 0, fixed(3));
    stage.draw();
    EXPECT_TRUE(shows(stage.at(-20, 0), kBlack));
    EXPECT_TRUE(shows(stage.at(30, 0), kWhite));
}

TEST_F(Shadows, HaveTheShapeThatBonesOnTheGpuGive)
{
    set_map(false, 0xFF000000);
    square.is_visible = false;
    // Turned, the tube reaches from x = 10 to 30, and its shadow from 20 + (10 - 20) * 2 = 0 to
    // 40. Left upright, it would darken (0, 30) instead.
    J3Model& tube = stage.add_tree(red, tube_with_bones({.radius = 3, .height = 20}), {10, 0, 170});
    turn_to(tube, {0, 0, -90});
    ASSERT_TRUE(J3_SetFramesGPUSkin(*tube.root, true));
    stage.draw();
    EXPECT_TRUE(shows(stage.at(30, 0), kBlack));
    EXPECT_TRUE(shows(stage.at(0, 30), kWhite));
}

}  // namespace
