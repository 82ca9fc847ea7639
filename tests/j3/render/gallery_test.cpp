// Scenes for people to look at. Each must change the canvas and leave no GL error; with a folder in
// KETU_PICTURES, they are written there:
//
//     KETU_PICTURES=/tmp/pictures build/release/tests/j3_render_tests --gtest_filter='Gallery.*'

#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>

#include "j3/mesh/gpu_skin.h"
#include "j3/render/effector.h"
#include "j3/render/particle_system.h"
#include "j3/render/shadow_map.h"
#include "j3/render/skybox.h"
#include "support/players/stage_3d.h"

namespace {

constexpr int32_t kSide = 256;

uint32_t colour_from(double red, double green, double blue, double alpha = 1)
{
    const auto byte = [](double level) { return uint32_t(std::clamp(level, 0.0, 1.0) * 255); };
    return byte(red) << 24 | byte(green) << 16 | byte(blue) << 8 | byte(alpha);
}

PlainPicture chequers(uint32_t first, uint32_t second)
{
    return paint_picture(
        64, 64, 3, [=](uint32_t x, uint32_t y) { return (x / 8 + y / 8) % 2 ? first : second; });
}

// Slopes in red and green, as water and bumps take them.
PlainPicture waves(double blue)
{
    return paint_picture(64, 64, 3, [=](uint32_t x, uint32_t y) {
        return colour_from(0.5 + 0.4 * std::sin(x * M_PI / 8), 0.5 + 0.4 * std::sin(y * M_PI / 8),
                           blue);
    });
}

class Gallery : public testing::Test {
protected:
    Gallery()
    {
        stage.world.depth_test = true;
        stage.add_camera({0, 110, 260}, 55);
    }

    void show(const std::string& name)
    {
        stage.draw();
        const std::vector<uint8_t> pixels = stage.canvas.surface().pixels();
        EXPECT_NE(pixels, std::exchange(last_pixels_, pixels)) << name;
        EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR}) << name;
        if (const char* const folder = std::getenv("KETU_PICTURES")) {
            std::filesystem::create_directories(folder);
            stage.canvas.surface().write_png((std::string(folder) + "/" + name + ".png").c_str());
        }
    }

    Shared<J3Material> shiny(const PlainPicture& picture)
    {
        Shared<J3Material> material = stage.material(picture);
        material->texture->is_smooth = true;
        material->shade = {.specular = kOpaqueWhite, .glossiness = fixed(40)};
        materials.push_back(material);
        return material;
    }

    void set_still_life()
    {
        const Shared<J3Material> floor = shiny(chequers(0xE0E0E0FF, 0xB0B8C0FF));
        floor->shade->specular = {};
        turn_to(stage.add_plane(floor, 340, {0, -50, -20}), {-90, 0, 0});
        stage.add_tree(shiny(chequers(0xFF5030FF, 0xFFD040FF)), {.meshes = {ball(45)}},
                       {-55, 0, 0});
        turn_to(stage.add_box(shiny(chequers(0x3070FFFF, 0xC0E0FFFF)), 70, {60, -15, 0}),
                {0, 35, 0});
    }

    void shade_each_pixel()
    {
        for (const Shared<J3Material>& material : materials)
            material->shade->mode = J3ShadeMode::phong;
    }

    Stage3D stage{kSide, kSide};
    std::vector<Shared<J3Material>> materials;

private:
    std::vector<uint8_t> last_pixels_ = stage.canvas.surface().pixels();
};

TEST_F(Gallery, Lights)
{
    set_still_life();
    J3Light& light = stage.add_light({-60, 200, 200});
    show("light_per_vertex");
    shade_each_pixel();
    show("light_per_pixel");
    J3_SetLightToSpot(light, fixed({-20, -20, 0}), 0, fixed(40));
    show("spot");

    J3_SetLightToPoint(light);
    light.diffuse = {kFixedOne, 0, 0, kFixedOne};
    stage.add_light({250, 60, 60}).diffuse = {0, kFixedOne, 0, kFixedOne};
    stage.add_light({-250, 30, 0}).diffuse = {0, 0, kFixedOne, kFixedOne};
    show("several_lights");
}

TEST_F(Gallery, SkyAndWhatMirrorsIt)
{
    const Shared<J3Skybox> sky = J3_CreateSkybox(fixed(2000), fixed(2000), fixed(2000));
    const Shared<J3Material> faces =
        stage.sky_material({chequers(0xFF0000FF, 0xFFC0C0FF), chequers(0x00C0C0FF, 0xC0FFFFFF),
                            chequers(0x4080FFFF, 0xFFFFFFFF), chequers(0x206020FF, 0x60A040FF),
                            chequers(0xFFC000FF, 0xFFFFC0FF), chequers(0x8040C0FF, 0xE0C0FFFF)});
    J3_SetSkyboxMaterial(*sky, faces.get());
    set_skybox(stage.world, sky);

    const Shared<J3Material> glass = stage.material(0xFFFFFFFF);
    stage.add_tree(glass, {.meshes = {ball(85, 32, 64)}});
    glass->effect = {J3EffectKind::reflect, {}, 1, 1};
    show("reflect");
    glass->effect = {J3EffectKind::refract, {}, 1, 0.7f};
    show("refract");
    glass->effect->kind = J3EffectKind::reflect_and_refract;
    show("reflect_and_refract");
}

TEST_F(Gallery, Bumps)
{
    const Shared<J3Material> bumpy = shiny(chequers(0xD09050FF, 0xD09050FF));
    bumpy->effect = {J3EffectKind::bump, stage.texture(waves(1)), 1, 0};
    bumpy->effect->texture->is_smooth = true;
    stage.add_tree(bumpy, {.meshes = {ball(60)}}, {-60, 0, 0});
    stage.add_plane(bumpy, 110, {65, 0, 0});
    stage.add_light({-100, 200, 250});
    show("bumps");
}

TEST_F(Gallery, Fog)
{
    for (int i = 0; i < 7; ++i) {
        stage.add_box(shiny(chequers(0xFF5030FF, 0x402010FF)), 60, {-70.0 + 55 * i, 0, -110.0 * i});
    }
    stage.add_light({0, 300, 300});
    J3_FogOn(stage.world, 0xA0B8D0FF, kFixedOne, fixed(230), fixed(1000), true, kFixedOne);
    show("fog");
}

TEST_F(Gallery, Bones)
{
    J3Model& tube =
        stage.add_tree(shiny(chequers(0x30A050FF, 0xE0FFC0FF)),
                       tube_with_bones({.radius = 22, .height = 180, .bones = 4}), {30, -90, 0});
    for (const char* bone : {"bone1", "bone2", "bone3"}) {
        J3_SetRotateZ(J3_SetFrameTransform(*find_frame(tube, bone)), fixed(30));
    }
    stage.add_light({100, 200, 300});
    show("bones_on_cpu");

    tube.is_visible = false;
    show("bones_hidden");
    tube.is_visible = true;
    J3_SetFramesGPUSkin(*tube.root, true);
    show("bones_on_gpu");
}

TEST_F(Gallery, Shadows)
{
    set_still_life();
    shade_each_pixel();
    J3Light& light = stage.add_spot({-130, 220, 110}, {0, -50, 0}, 75);
    J3ShadowSettings settings = {false, 0xA0000000,  fixed(100), fixed(500),
                                 512,   fixed(0.05), fixed(11)};
    J3_SetShadowMap(light, settings);
    show("shadow_plain");

    J3_RemoveShadowMap(light);
    settings.is_exponential = true;
    J3_SetShadowMap(light, settings);
    show("shadow_exponential");
}

TEST_F(Gallery, Fountain)
{
    const Shared<J3Material> drop =
        stage.material(paint_picture(32, 32, 4, [](uint32_t x, uint32_t y) {
            return colour_from(0.1, 0.4, 1, 1.3 - std::hypot(x - 15.5, y - 15.5) / 12);
        }));
    const Shared<J3ParticleSys> fountain = J3_CreateParticleSys(*stage.context);
    J3_InitializeParticleSys(*fountain, 400, fixed(5), fixed(5));
    J3_SetParticleSysMaterial(*fountain, drop.get());
    J3_SetParticleSysParticleRotation(*fountain, fixed(180), 0, 0);
    fountain->position = fixed({0, -100, 0});
    fountain->rotation = fixed({-90, 0, 0});
    fountain->speed = fixed(6);
    fountain->variation = fixed(3);
    fountain->is_billboard = true;
    J3_AttachObject(stage.world, *fountain);
    stage.world.depth_test = false;

    for (int step = 0; step < 70; ++step) stage.prepare();
    show("fountain");
}

TEST_F(Gallery, Effects)
{
    set_still_life();
    stage.add_light({-60, 200, 200});
    stage.world.active_camera->frustum.near = fixed(120);  // spreads the depths
    J3_UpdateFrustum(*stage.world.active_camera);

    const auto show_through = [&](J3EffectorType type, const char* name, const auto& set_up) {
        const Shared<J3Effector> effector = J3_CreateEffector(*stage.context, type);
        J3_AttachObject(stage.world, *effector);
        J3_SetEffectorFBO(*effector, kSide, kSide);
        J3_PlayEffector(*effector, true, 0);
        set_up(*effector);
        show(name);
        J3_DeleteWorldObject(stage.world, *effector);
    };
    const auto as_it_is = [](J3Effector&) {};
    const auto with_waves = [&](J3Effector& effector) {
        effector.sheet = stage.texture(waves(0.5));
        effector.sheet->is_smooth = true;
    };

    show_through(J3EffectorType::none, "effect_none", as_it_is);
    show_through(J3EffectorType::colour, "effect_sepia", [](J3Effector& effector) {
        effector.colour = {1.2f, 1, 0.8f, 1};
        effector.offset_x = 0.875f;
        effector.offset_y = 0.125f;
    });
    show_through(J3EffectorType::water, "effect_water", with_waves);
    show_through(J3EffectorType::blur, "effect_motion_blur", with_waves);
    show_through(J3EffectorType::blur, "effect_direction_blur", as_it_is);
    show_through(J3EffectorType::blur, "effect_blur",
                 [](J3Effector& effector) { effector.offset_x = effector.offset_y = 0; });
    show_through(J3EffectorType::cache, "effect_cache", as_it_is);
    show_through(J3EffectorType::depth, "effect_depth", as_it_is);
    show_through(J3EffectorType::ripple, "effect_ripple", [&](J3Effector& effector) {
        J3_AddRippleEffectorPoint(effector.ripple, kSide / 2, kSide / 2);
        for (int step = 0; step < 20; ++step) stage.prepare();
    });
}

TEST_F(Gallery, TurningPage)
{
    stage.world.depth_test = false;
    stage.add_camera({0, 0, 300}, 55);
    stage.add_plane(stage.material(0xFFF4D0FF), 260, {0, 0, -20});

    const Shared<J3Material> paper = stage.material(chequers(0x3070FFFF, 0xC0E0FFFF));
    paper->backside_texture = stage.texture(chequers(0xFF5030FF, 0xFFD040FF));
    const Shared<J3Material> shadow = stage.material(paint_picture(
        32, 32, 4, [](uint32_t x, uint32_t) { return colour_from(0, 0, 0, 0.6 - 0.6 * x / 31); }));
    shadow->is_one_sided = false;
    J3Model& page = stage.add_model();
    J3_MakePage(page, paper.get(), shadow.get(), fixed(160), fixed(200));

    for (int place = 1; place <= 5; ++place) {
        turn_page(page, PageTurn::point, 80, -100, 80 - 50 * place, -100 + 14 * place);
        show("page_" + std::to_string(place));
    }
}

}  // namespace
