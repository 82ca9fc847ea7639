// The 127 programs of the 3D engine and their GLSL texts.
//
// 108 of them draw the surfaces of meshes. They are one text, in which three features choose what
// is compiled: the family, the lighting, and whether there is a mask. The other 19 have one job
// each. Within a family the programs are numbered by lighting, each followed by its twin with a
// mask.

#pragma once

#include <cstdint>

#include "base/memory.h"

inline constexpr int32_t kJ3ProgramCount = 127;

// Those that are asked for by name.
enum class J3Program : int32_t {
    color = 0,
    bg_fog = 73,
    skybox = 110,
    skybox2d = 111,
    depth = 112,
    shadow = 113,
    shadow_spot = 114,
    shadow_spot_phong = 115,
    shadow_esm = 116,
    shadow_esm_spot = 117,
    shadow_esm_spot_phong = 118,
    particle = 119,
    effector_none = 120,
    effector_color = 121,
    effector_water = 122,
    effector_blur = 123,
    effector_motion_blur = 124,
    effector_direction_blur = 125,
    effector_ripple = 126,
};

enum class J3ProgramFamily {
    plain,
    projector,
    fog,
    skin,
    reflect,  // this and the next three are not lit for each pixel, nor by several lights
    reflect_2d,
    refract,
    reflect_and_refract,
    bump,  // one light or one spot, which it works out for each pixel
};

enum class J3Lighting {
    none,
    flat_colour,
    one_light,
    one_light_per_pixel,
    spot,
    spot_per_pixel,
    four_lights,
    eight_lights,
    sixteen_lights,
};

struct J3ProgramFeatures {
    J3ProgramFamily family = J3ProgramFamily::plain;
    J3Lighting lighting = J3Lighting::none;  // one that the family has
    bool has_mask = false;
};

J3Program program_with(const J3ProgramFeatures& features);

// How many entries the light arrays of such a program have.
int32_t light_slots_of(J3Lighting lighting);

struct J3ProgramSource {
    String name;
    String vertex_stage, fragment_stage;
};

J3ProgramSource source_of(J3Program program);
