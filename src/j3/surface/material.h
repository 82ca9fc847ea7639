// How a surface is drawn: its pictures, its colour, and what light and surroundings do to it.
//
// Meshes, particle systems, skies, effectors and scripts share materials. Fields are set directly;
// whoever does so calls mark_changed. Colours are red, green, blue and alpha, from 0 to 1.0.

#pragma once

#include <optional>

#include "j3/engine/engine_object.h"
#include "j3/surface/text_material.h"
#include "j3/surface/texture.h"

inline constexpr VECTOR4 kOpaqueWhite = {kFixedOne, kFixedOne, kFixedOne, kFixedOne};

// Between colours and numbers of the form 0xAARRGGBB.
VECTOR4 colour_of_argb(uint32_t argb);
uint32_t argb_of_colour(const VECTOR4& colour);

// Files and scripts may set other numbers, which are drawn as gouraud.
enum class J3ShadeMode : int32_t { unlit = 0, gouraud = 2, phong = 3 };

// What light does to a surface.
struct J3Shade {
    J3ShadeMode mode = J3ShadeMode::gouraud;
    VECTOR4 emission = {0, 0, 0, kFixedOne};
    VECTOR4 ambient = {13107, 13107, 13107, kFixedOne};  // 0.2
    VECTOR4 diffuse = {52428, 52428, 52428, kFixedOne};  // 0.8
    VECTOR4 specular = {0, 0, 0, kFixedOne};
    VFIXED specular_level = kFixedOne;
    VFIXED glossiness = 10 * kFixedOne;
    bool casts_shadows = true;
    bool receives_shadows = true;
};

enum class J3EffectKind : uint32_t {
    none = 0,
    reflect = 0x20000,
    refract = 0x40000,
    reflect_and_refract = 0x60000,
    bump = 0x80000,
};

struct J3SurfaceEffect {
    J3EffectKind kind = J3EffectKind::none;
    std::optional<J3Texture> texture = {};  // the bumps, or the surroundings of a world without sky
    float strength = 0;                     // 0 to 1
    float refraction_ratio = 0;
};

enum class J3Side { back = 0, front = 1 };

struct J3Material : J3ObjectHeader {
    using J3ObjectHeader::J3ObjectHeader;

    std::optional<J3Texture> texture, mask_texture, backside_texture;
    VECTOR4 colour = kOpaqueWhite;       // of a surface with neither texture nor light
    VECTOR4 multipliers = kOpaqueWhite;  // with an alpha of 0 nothing is drawn
    bool is_one_sided = true;
    bool is_load_event_pending = false;

    std::optional<J3Shade> shade;  // without one, lights do nothing
    std::optional<J3SurfaceEffect> effect;
    std::optional<J3TextProperty> text;  // takes the place of the textures
};

Shared<J3Material> J3_CreateMaterial(J3Context& context);

// Gives the material a shade with the first values, in place of the one it has.
inline J3Shade& J3_CreateShade(J3Material& material) { return material.shade.emplace(); }

// A material of its own that looks the same, with the name of the original unless one is given.
Shared<J3Material> J3_CopyMaterial(const J3Material& original,
                                   const std::optional<J3Name>& name = {});

// The copy takes the text of the original, if that has one, and will draw its own picture of it.
void J3_CopyMaterialTextProperty(J3Material& copy, const J3Material& original);

// What meshes without a material are drawn with, and its picture of one white pixel; null when GL
// does not take that.
J3Material& J3_GetDefaultMaterial(J3Context& context);
const J3Texture* J3_GetDefaultTexture(J3Context& context);

// The texture of a side, or null; the back shows that of the front unless it has its own. A picture
// that waits is loaded now. If that fails, the material loses the texture.
J3Texture* J3_GetMaterialTexture(J3Material& material, J3Side side);

// What a side shows: its texture, or for a text material what J3_GetMaterialText gives.
J3Texture* picture_of_side(J3Material& material, J3Side side);

// The colour times the multipliers.
VECTOR4 multiplied_colour(const J3Material& material);

// Whether what lies behind the surface can show through. It is worked out at each use, so no setter
// has to remember it.
bool needs_blending(const J3Material& material);

// Whether a mesh is drawn a second time, for its back.
bool J3_IsBacksideRender(const J3Material& material);

// ---- The player calls none of this

Shared<J3Material> J3_CreateTextMaterial(J3Context& context);

// The texture that this second drawing is there for, or null.
const J3Texture* J3_GetMaterialBacksideTexture(const J3Material& material);
