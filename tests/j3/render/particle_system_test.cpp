/*
 * Checks a particle system whose randomness is switched off, so that birth, fading, flight and
 * drawing can be compared with exact numbers; one test pins the random numbers themselves. The
 * fixture attaches a system of one particle to a stage. Tests either step it by hand and read the
 * quads that a step leaves behind, or let the stage draw it and look at pixels. The first step of
 * a system shows no particle yet, so expected lists begin with nothing.
 */
#include "j3/render/particle_system.h"

#include <gtest/gtest.h>

#include "support/pixel_assertion.h"
#include "support/players/stage_3d.h"

namespace {

class Particles : public testing::Test {
protected:
    Particles()
    {
        system->is_random = false;
        system->width = system->height = 0;
        J3_SetParticleSysMaterial(*system, stage.material(four_colours()).get());
        J3_InitializeParticleSys(*system, 1, fixed(10), fixed(10));
        J3_AttachObject(stage.world, *system);
    }

    bool step() { return J3_ProcessParticleSys(*system, {}); }

    // Of the one particle, in per cent and step by step; -1 while it is not shown.
    std::vector<int> alphas(size_t steps)
    {
        std::vector<int> shown;
        while (shown.size() < steps) {
            step();
            const J3ParticleQuads& quads = system->quads;
            // A w of 65536 is opaque, so the shift turns w * 100 into per cent. The 500 forgives
            // rounding of up to five units: 65531 * 100 + 500 is exactly 100 << 16.
            shown.push_back(quads.count == 0 ? -1 : (quads.colours[0].w * 100 + 500) >> 16);
        }
        return shown;
    }

    Stage3D stage;
    Shared<J3ParticleSys> system = J3_CreateParticleSys(*stage.context);
};

TEST_F(Particles, RandomNumbersStartAnewWithEachSystem)
{
    // The seeds are 5578 and 10373221.
    for (int round = 0; round < 2; ++round) {
        J3_CreateParticleSys(*stage.context);
        EXPECT_EQ(j3_RandomRange(*stage.context, 5, 5), 5);
        EXPECT_NEAR(j3_RandomRange(*stage.context, 0, fixed(10)), fixed(8), 10);
        EXPECT_NEAR(j3_RandomRange(*stage.context, fixed(-10), fixed(10)), fixed(-8), 20);
    }
    EXPECT_EQ(j3_RandomRange(*stage.context, -100, 100), -100);
}

TEST_F(Particles, FadeInAndOutAndAreBornAgainVisible)
{
    J3_SetParticleSysAge(*system, 0, 6);
    J3_SetParticleSysFade(*system, 2, 2);
    // Age 1 is halfway through the fade-in and age 5 halfway through the fade-out. At age 6 the
    // quad still exists with alpha 0; two steps without it precede the next birth.
    EXPECT_EQ(alphas(10), (std::vector{-1, 50, 100, 100, 100, 50, 0, -1, -1, 50}));

    J3_SetParticleSysFade(*system, 0, 2);
    J3_InitializeParticleSys(*system, 1, 1, 1);
    EXPECT_EQ(alphas(10), (std::vector{-1, 100, 100, 100, 100, 50, 0, -1, -1, 100}));

    J3_SetParticleSysAge(*system, 0, 30);
    J3_SetParticleSysFade(*system, 20, 20);
    // The fades may not overlap: 20 of the 30 steps go to the first, so the second is cut to 10.
    EXPECT_EQ(std::pair(system->fade_in, system->fade_out), std::pair(20, 10));
}

TEST_F(Particles, AreBornInTurnAndTheLastOneIsWipedAway)
{
    J3_InitializeParticleSys(*system, 3, 1, 1);
    J3_SetParticleSysAge(*system, 0, 6);
    // Births are spread over the lifetime: 6 steps for 3 particles make one every second step.
    for (const int32_t count : {0, 1, 1, 2, 2, 3}) {
        EXPECT_EQ(step(), count > 0);
        EXPECT_EQ(system->quads.count, count);
    }
    // The step that removes the last quad must still report a change, or its old picture would
    // stay on the screen.
    system->is_processing = false;
    while (system->quads.count > 0) EXPECT_TRUE(step());
    EXPECT_FALSE(step());

    J3_InitializeParticleSys(*system, 20000, 1, 1);
    // Indices of 16 bits reach 65536 corners, which is 16384 quads and fewer than the 20000 asked
    // for.
    EXPECT_EQ(system->quads.indices.back(), 65535);
}

TEST_F(Particles, FlyAlongTheEmitterAndTumble)
{
    system->position = fixed({100, 0, 0});
    system->rotation = fixed({0, 90, 0});  // its z is the world's x, and its x the world's -z
    system->speed = fixed(3);
    system->tumble_axis = fixed({1, 0, 0});
    system->tumble_rate = fixed(45.0 / 720);
    for (int i = 0; i < 3; ++i) step();

    // A quarter turn about x has brought -z to y.
    const VECTOR3 corner = system->quads.positions[2];
    // The third step is the second of the particle's life: 2 * 3 = 6 along x, and two turns of
    // 0.0625 * 720 = 45 degrees. About the centre, the corner goes from (10, 0, -10) to (10, 10,
    // 0).
    EXPECT_NEAR(corner.x, fixed(106 + 10), 100);
    EXPECT_NEAR(corner.y, fixed(10), 100);
    EXPECT_NEAR(corner.z, 0, 100);
}

TEST_F(Particles, AreDrawnInsideBothTheirRectangleAndTheScissor)
{
    system->speed = system->fade_in = 0;
    system->material->multipliers.x = fixed(0.5);
    // An unturned quad lies flat in x and z; this stands it up to face the camera.
    J3_SetParticleSysParticleRotation(*system, fixed(90), 0, 0);
    stage.draw();
    stage.draw();
    EXPECT_TRUE(shows(stage.at(-5, 5), Pixel{127, 0, 0}));
    EXPECT_TRUE(shows(stage.at(5, 5), kGreen));

    // The copy is drawn after the original, and has no rectangle.
    const Shared<J3ParticleSys> copy = J3_CopyParticleSys(*system);
    copy->position = fixed({-30, 0, 0});
    stage.world.particle_systems.push_back(copy);
    // This keeps x from 0 on, and the world's scissor keeps y from 0 on. The copy covers -40 to
    // -20, so it would vanish if the rectangle of the original stayed in force.
    system->scissor_x = 50;
    system->scissor_width = system->scissor_height = 100;
    J3_SetScissorRect(stage.world, WindowRect{0, 50, 100, 50});
    stage.draw();
    stage.draw();
    EXPECT_TRUE(shows(stage.at(-5, 5), kWhite));
    EXPECT_TRUE(shows(stage.at(5, 5), kGreen));
    EXPECT_TRUE(shows(stage.at(5, -5), kWhite));
    EXPECT_TRUE(shows(stage.at(-25, 5), kGreen));
    EXPECT_TRUE(shows(stage.at(-25, -5), kWhite));
}

}  // namespace
