#include "j3/surface/shader.h"

#include <gtest/gtest.h>

#include <set>

#include "support/players/stage_3d.h"

namespace {

TEST(Programs, EachBuildsAndHasANameOfItsOwn)
{
    const GLSurface surface(1, 1);
    std::set<String> names;
    for (int32_t i = 0; i < kJ3ProgramCount; ++i) {
        const String name = source_of(J3Program(i)).name;
        EXPECT_TRUE(names.insert(name).second) << name;
        EXPECT_TRUE(build_program(J3Program(i)).name) << name;
    }
}

TEST(Programs, TheSurfaceAndTheSettingChooseOne)
{
    enum Trait {
        mask = 1,
        tinted = 2,
        phong = 4,
        spot = 8,
        fog = 16,
        projector = 32,
        skin = 64,
        flat = 128
    };
    using enum J3EffectKind;
    const struct {
        int lights, traits;
        J3EffectKind effect;
        int32_t number;
        const char* name;
    } cases[] = {
        {0, 0, none, 1, "texture"},
        {0, tinted | mask, none, 4, "color_texture_mask"},
        {1, tinted, none, 5, "light_texture"},
        {1, phong | spot | mask, none, 12, "spotlight_phong_texture_mask"},
        {2, phong | spot, reflect, 13, "multilight4_texture"},
        {5, 0, none, 15, "multilight8_texture"},
        {9, fog | mask, none, 54, "fog_multilight16_texture_mask"},
        {1, fog | projector | phong, none, 25, "proj_light_phong_texture"},
        {1, fog | projector | skin | spot, reflect, 63, "skin_spotlight_texture"},
        {0, fog | tinted, reflect, 76, "reflect_color_texture"},
        {1, flat | phong, reflect, 86, "reflect2d_light_texture"},
        {1, spot | mask, refract, 97, "refract_spotlight_texture_mask"},
        {0, 0, reflect_and_refract, 98, "reflectrefract_texture"},
        {0, flat, bump, 1, "texture"},
        {1, flat | spot | phong, bump, 108, "bump_spotlight_texture"},
    };
    const Owned<J3Context> context = J3_CreateJ3();
    const J3Texture picture = J3_CreateEmptyTexture(*context, "picture");
    for (const auto& c : cases) {
        J3Shader shader;
        for (int i = 0; i < c.lights; ++i) J3_ShaderSetLight(shader, {}, {});
        if (c.traits & spot) J3_ShaderSetSpotLight(shader, fixed(20), {});
        if (c.traits & fog) J3_ShaderSetFog(shader, {}, 0, 0, 0);
        if (c.traits & projector) shader.projector.emplace();
        shader.is_skinning = c.traits & skin;
        picture.base->is_cube_map = !(c.traits & flat);

        const J3Shade shade = {.mode =
                                   c.traits & phong ? J3ShadeMode::phong : J3ShadeMode::gouraud};
        const J3Surface surface = {.texture = &picture,
                                   .mask = c.traits & mask ? &picture : nullptr,
                                   .colour = c.traits & tinted ? VECTOR4{} : kOpaqueWhite,
                                   .shade = c.lights > 0 ? &shade : nullptr,
                                   .effect = c.effect,
                                   .effect_texture = &picture};
        const J3Program program = program_with(features_for(shader, surface));
        EXPECT_EQ(int32_t(program), c.number) << c.name;
        EXPECT_EQ(source_of(program).name, c.name);
    }
}

TEST(Programs, OneThatDoesNotBuildLeavesTheMeshWhite)
{
    Stage3D stage;
    stage.add_plane(stage.material(0x0000FFFF), 80, {0, 0, -5});
    stage.add_plane(stage.material(four_colours()), 40);
    stage.context->shader->programs[1] = make_owned<J3ShaderProgram>();
    stage.draw();
    EXPECT_PRED3(is_near, stage.at(-10, 10), kWhite, 0);
    EXPECT_PRED3(is_near, stage.at(-30, 30), kBlue, 0);
}

}  // namespace
