#include "j3/surface/shader_sources.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "j3/surface/shader_texts.h"

namespace {

// Switches are separated by commas.
struct LightingRow {
    const char* name;
    const char* switches;
    int32_t slots;
};

constexpr LightingRow kLightings[] = {
    {"", "", 0},
    {"color_", "COLOUR", 0},
    {"light_", "LIGHTS 1", 1},
    {"light_phong_", "LIGHTS 1,PER_PIXEL", 1},
    {"spotlight_", "LIGHTS 1,SPOT", 1},
    {"spotlight_phong_", "LIGHTS 1,SPOT,PER_PIXEL", 1},
    {"multilight4_", "LIGHTS 4,SPOT", 4},
    {"multilight8_", "LIGHTS 8,SPOT", 8},
    {"multilight16_", "LIGHTS 16,SPOT", 16},
};

using enum J3Lighting;
constexpr J3Lighting kEveryLighting[] = {
    none,           flat_colour, one_light,    one_light_per_pixel, spot,
    spot_per_pixel, four_lights, eight_lights, sixteen_lights};
constexpr J3Lighting kLightingsOfSurroundings[] = {none, flat_colour, one_light, spot};
constexpr J3Lighting kLightingsOfBumps[] = {one_light, spot};

struct FamilyRow {
    int32_t first_program;
    const char* name;
    const char* switches;
    std::span<const J3Lighting> lightings;
};

constexpr FamilyRow kFamilies[] = {
    {1, "", "", kEveryLighting},
    {19, "proj_", "PROJECTOR", kEveryLighting},
    {37, "fog_", "FOG", kEveryLighting},
    {55, "skin_", "SKIN", kEveryLighting},
    {74, "reflect_", "REFLECT", kLightingsOfSurroundings},
    {82, "reflect2d_", "REFLECT,FLAT_SURROUNDINGS", kLightingsOfSurroundings},
    {90, "refract_", "REFRACT", kLightingsOfSurroundings},
    {98, "reflectrefract_", "REFLECT,REFRACT", kLightingsOfSurroundings},
    {106, "bump_", "BUMP,PER_PIXEL", kLightingsOfBumps},
};

struct LoneProgram {
    J3Program program;
    const char* name;
    const J3ShaderText& text;
    const char* switches;
};

constexpr LoneProgram kLonePrograms[] = {
    {J3Program::color, "color", kColourText, ""},
    {J3Program::bg_fog, "bg_fog", kColourText, "FULL_SCREEN"},
    {J3Program::skybox, "skybox", kSkyText, ""},
    {J3Program::skybox2d, "skybox2d", kSkyText, "FLAT_SURROUNDINGS"},
    {J3Program::depth, "depth", kDepthText, ""},
    {J3Program::shadow, "shadow", kShadowText, ""},
    {J3Program::shadow_spot, "shadow_spot", kShadowText, "SPOT"},
    {J3Program::shadow_spot_phong, "shadow_spot_phong", kShadowText, "SPOT,PER_PIXEL"},
    {J3Program::shadow_esm, "shadow_esm", kShadowText, "EXPONENTIAL"},
    {J3Program::shadow_esm_spot, "shadow_esm_spot", kShadowText, "EXPONENTIAL,SPOT"},
    {J3Program::shadow_esm_spot_phong, "shadow_esm_spot_phong", kShadowText,
     "EXPONENTIAL,SPOT,PER_PIXEL"},
    {J3Program::particle, "particle", kParticleText, ""},
    {J3Program::effector_none, "effector_none", kEffectorText, ""},
    {J3Program::effector_color, "effector_color", kEffectorText, "COLOUR"},
    {J3Program::effector_water, "effector_water", kEffectorText, "WATER"},
    {J3Program::effector_blur, "effector_blur", kEffectorText, "BLUR"},
    {J3Program::effector_motion_blur, "effector_motion_blur", kEffectorText, "MOTION_BLUR"},
    {J3Program::effector_direction_blur, "effector_direction_blur", kEffectorText,
     "DIRECTION_BLUR"},
    {J3Program::effector_ripple, "effector_ripple", kEffectorText, "RIPPLE"},
};

String definitions_of(std::string_view switches)
{
    String lines;
    while (!switches.empty()) {
        const std::string_view first = switches.substr(0, switches.find(','));
        lines.append("#define ").append(first).append("\n");
        switches.remove_prefix(std::min(first.size() + 1, switches.size()));
    }
    return lines;
}

J3ProgramSource assemble(String name, const String& definitions, const J3ShaderText& text)
{
    return {std::move(name), definitions + kVertexPrelude + text.shared + text.vertex_stage,
            definitions + kFragmentPrelude + text.shared + text.fragment_stage};
}

J3ProgramSource surface_source(int32_t program)
{
    const FamilyRow& family =
        *(std::ranges::upper_bound(kFamilies, program, {}, &FamilyRow::first_program) - 1);
    const auto place = size_t(program - family.first_program);
    const LightingRow& lighting = kLightings[size_t(family.lightings[place >> 1])];
    const bool has_mask = place & 1;

    return assemble(String(family.name) + lighting.name + (has_mask ? "texture_mask" : "texture"),
                    definitions_of(family.switches) + definitions_of(lighting.switches) +
                        definitions_of(has_mask ? "MASK" : ""),
                    kSurfaceText);
}

}  // namespace

J3Program program_with(const J3ProgramFeatures& features)
{
    const FamilyRow& family = kFamilies[size_t(features.family)];
    const auto place =
        std::ranges::find(family.lightings, features.lighting) - family.lightings.begin();
    return J3Program(family.first_program + 2 * place + features.has_mask);
}

int32_t light_slots_of(J3Lighting lighting) { return kLightings[size_t(lighting)].slots; }

J3ProgramSource source_of(J3Program program)
{
    const auto lone = std::ranges::find(kLonePrograms, program, &LoneProgram::program);
    if (lone == std::end(kLonePrograms)) return surface_source(int32_t(program));
    return assemble(lone->name, definitions_of(lone->switches), lone->text);
}
