// What has to hold for a world that uses everything at once.

#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include <random>

#include "base/results.h"
#include "j3/mesh/gpu_skin.h"
#include "j3/render/effector.h"
#include "j3/render/material_target.h"
#include "j3/render/particle_system.h"
#include "j3/render/shadow_map.h"
#include "j3/render/skybox.h"
#include "j3/render/world_preparation.h"
#include "j3/render/world_renderer.h"
#include "support/gl_objects.h"
#include "support/hostile/failing_memory.h"
#include "support/pixel_assertion.h"
#include "support/players/stage_3d.h"

namespace {

void add_everything(World3D& stage)
{
    J3World& world = stage.world;
    world.depth_test = true;
    const Shared<J3Material> picture = stage.material(four_colours());
    J3_CreateShade(*picture);
    stage.add_plane(picture, 60);
    stage.add_box(picture, 20, {0, 0, 170});
    const FileFrame tube = tube_with_bones({.radius = 4, .height = 30, .rings = 2, .segments = 3});
    J3_SetFramesGPUSkin(*stage.add_tree({}, tube, {20, 0, 5}).root, true);
    J3_SetShadowMap(stage.add_spot({20, 0, 340}, {0, 0, 0}, 40),
                    {false, 0x80000000, fixed(100), fixed(500), 128, fixed(0.05), 0});
    J3_FogOn(world, 0x80808000, kFixedOne, 0, fixed(300), true, fixed(0.25));
    set_skybox(world, J3_CreateSkybox(fixed(900), fixed(900), fixed(900)));
    J3_SetSkyboxMaterial(*world.skybox, stage.material(four_colours()).get());

    const Shared<J3ParticleSys> particles = J3_CreateParticleSys(*stage.context);
    J3_InitializeParticleSys(*particles, 30, fixed(3), fixed(3));
    J3_SetParticleSysMaterial(*particles, picture.get());
    particles->tumble_rate = fixed(0.1);
    J3_AttachObject(world, *particles);

    for (const auto type : {J3EffectorType::ripple, J3EffectorType::blur, J3EffectorType::colour}) {
        const Shared<J3Effector> effector = J3_CreateEffector(*stage.context, type);
        J3_AttachObject(world, *effector);
        J3_SetEffectorFBO(*effector, world.viewport.width, world.viewport.height);
        J3_PlayEffector(*effector, true, 0);
    }
}

TEST(FullWorld, LooksTheSameOnTheScreenInATargetAndInAMaterial)
{
    Stage3D stage;
    add_everything(stage);
    for (int tick = 0; tick < 10; ++tick) stage.draw();
    const GLSurface& surface = stage.canvas.surface();
    const std::vector<uint8_t> on_screen = surface.pixels();
    ovgClear(0, 0, 100, 100);

    {
        const TargetScope scope;
        ovgActivateFboZKI(ovgCreateFboZKI(100, 100));
        stage.render();
        EXPECT_LE(largest_difference(surface.pixels(), on_screen), 1);
    }
    const Shared<J3Material> material = J3_CreateMaterial(*stage.context);
    ASSERT_TRUE(J3_BeginMaterialDraw(*material, 100, 100, true));
    stage.render();
    J3_EndMaterialDraw(*material);
    EXPECT_TRUE(shows(stage.at(0, 0), kWhite)) << "nothing has reached the screen";

    J3_RenderMaterial(*material, &*material->texture);
    EXPECT_LE(largest_difference(surface.pixels(), on_screen), 1);
    EXPECT_FALSE(J3_BeginMaterialDraw(*material, 0, 100, false));
    EXPECT_FALSE(material->texture);
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

TEST(FullWorld, LeavesNothingBehindAlsoWhenMemoryEnds)
{
    const VectorCanvas canvas(32, 32);
    const auto live_and_end = [&] {
        World3D stage(32, 32);
        add_everything(stage);
        prepare_world(stage.world);
        if (J3_RenderWorld(stage.world) == kOutOfMemory) throw std::bad_alloc();
    };
    const int64_t gl_objects = count_gl_objects();
    const size_t blocks = live_block_count();
    live_and_end();
    EXPECT_EQ(live_block_count(), blocks);
    EXPECT_EQ(count_gl_objects(), gl_objects);

    with_each_allocation_failing(live_and_end);
    EXPECT_EQ(count_gl_objects(), gl_objects);
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

TEST(FullWorld, TakesAnyNumber)
{
    Stage3D stage(32, 32);
    add_everything(stage);
    J3World& world = stage.world;
    J3Light& light = *world.lights[0];
    J3ShadowSettings& shadow = light.shadow_map->settings;
    J3ParticleSys& particles = *world.particle_systems[0];
    J3Effector& blur = *world.effectors[1];
    blur.sheet = stage.texture(four_colours());
    J3_PlayEffector(blur, true, 0);

    int32_t* const numbers[] = {&world.z_sort,
                                &world.viewport.x,
                                &world.viewport.width,
                                &world.scissor.emplace().y,
                                &world.scissor->height,
                                &world.fog->end,
                                &light.cutoff,
                                &light.intensity,
                                &light.direction.y,
                                &light.place.offset.z,
                                &shadow.near,
                                &shadow.far,
                                &particles.width,
                                &particles.speed,
                                &particles.tumble_rate,
                                &particles.tumble_axis.x,
                                &particles.life_minimum,
                                &particles.life_maximum,
                                &particles.fade_in,
                                &particles.fade_out,
                                &particles.scissor_x,
                                &particles.scissor_width,
                                &particles.scissor_height,
                                &blur.frame_count,
                                &blur.current_frame,
                                &blur.interval,
                                &world.active_camera->eye.offset.z,
                                &particles.material->texture->angle};
    world.scissor->width = 32;
    constexpr int32_t kWild[] = {0, 1, -1, 5, 32, 0x8000, -0x8000, kFixedOne, INT32_MAX, INT32_MIN};
    std::mt19937 random(7);
    for (int round = 0; round < 1000; ++round) {
        *numbers[random() % std::size(numbers)] = kWild[random() % std::size(kWild)];
        mark_changed(light);
        stage.draw();
        ASSERT_EQ(glGetError(), GLenum{GL_NO_ERROR}) << round;
    }
}

}  // namespace
