// What the next draw is made with: the programs of a context, built on first use, and the values
// that go into their uniforms.
//
// All drawing happens inside a ShaderScope. Within it, the setting is told once, and then for each
// draw: the matrices, a program (J3_ApplyShader chooses one for a surface), the arrays.

#pragma once

#include <array>
#include <optional>
#include <span>

#include "j3/math/float_matrix.h"
#include "j3/surface/material.h"
#include "j3/surface/shader_program.h"

inline constexpr int32_t kMaxLights = 16;

// Cosines: a spot begins at the first and is full at the second.
struct J3SpotCutOff {
    float outer = 2, inner = 2;  // lets nothing through
};

// As GL takes them, an array for each property.
struct J3ShaderLights {
    int32_t count = 0;
    std::array<VECTOR3f, kMaxLights> position, ambient, diffuse, specular;
    std::array<J3SpotCutOff, kMaxLights> cut_off;
    std::array<VECTOR3f, kMaxLights> spot_direction;  // towards the light

    bool is_spot(size_t light) const { return cut_off[light].outer > -1; }
};

struct J3ShaderFog {
    VECTOR4f colour;
    VECTOR3f values;  // the thickest fog, where it begins, where it is thickest
};

// What holds for a whole scene. The setters below keep the programs up to date with it.
struct J3ShaderSetting {
    MATRIX4 projection, view;
    VECTOR3f eye;
    J3ShaderLights lights;
    std::optional<J3ShaderFog> fog;

    // A sky stands in for the surroundings of all materials, even when it has no picture.
    bool has_sky = false;
    const J3Texture* sky = nullptr;
};

// What holds for the meshes of a frame. The matrices are somebody else's.
struct J3ShaderPlacement {
    const MATRIX4* model = nullptr;      // null for the identity
    const MATRIX4* billboard = nullptr;  // applied before the model's
    const MATRIX4* whole = nullptr;      // projection x view x model x billboard, where it is known
};

struct J3Shader {
    std::array<Owned<J3ShaderProgram>, kJ3ProgramCount> programs;

    // The rest counts inside a ShaderScope only.
    J3ShaderProgram* current = nullptr;
    uint32_t enabled_arrays = 0;  // a bit for each attribute
    J3ShaderSetting setting;
    uint64_t setting_number = 1;  // goes up with each change
    J3ShaderPlacement placement;
    std::optional<MATRIX4f> projector;  // from the world to the surface's picture
    bool is_skinning = false;
    bool is_projecting = false;  // the current program does
};

// Takes GL over, and leaves it with no arrays, buffers, tests or culling.
class [[nodiscard]] ShaderScope {
public:
    explicit ShaderScope(J3Context& context);
    ~ShaderScope();
    ShaderScope(const ShaderScope&) = delete;
    ShaderScope& operator=(const ShaderScope&) = delete;

private:
    J3Context& context_;
};

// ---- The setting

// The two matrices are uploaded with each placement.
inline void J3_ShaderSetPMatrix(J3Shader& shader, const MATRIX4& m)
{
    shader.setting.projection = m;
}
inline void J3_ShaderSetVMatrix(J3Shader& shader, const MATRIX4& m) { shader.setting.view = m; }
void J3_ShaderSetEye(J3Shader& shader, const VECTOR3& eye);

struct J3LightColours {
    VECTOR3 ambient, diffuse, specular;
};

// Adds a light that shines in all directions. There is room for kMaxLights.
void J3_ShaderSetLight(J3Shader& shader, const VECTOR3& position, const J3LightColours& colours);

// Narrows the latest light to a cone; the angle is in degrees.
void J3_ShaderSetSpotLight(J3Shader& shader, VFIXED half_angle, const VECTOR3& direction);

void J3_ShaderSetFog(J3Shader& shader, const VECTOR4& colour, VFIXED thickest, VFIXED start,
                     VFIXED end);

// From a place on the screen to where it would lie on one that neither turns nor mirrors the view.
// Both count from 0 to 1, from the upper left corner.
MATRIX4f upright_place(J3Orientation orientation);

// ---- The frame and the mesh. Both choose the program, so a change ends the applied material.

// Throws the surface's picture onto it from a camera with these matrices; nulls end that.
void J3_ShaderSetProjMatrix(J3Context& context, const MATRIX4* projection, const MATRIX4* view);

void J3_ShaderSetSkinning(J3Context& context, bool is_skinning);

// ---- The program

// Makes a program current. In place of one that does not build, `color` draws in white; false when
// that does not build either.
bool J3_SetShader(J3Shader& shader, J3Program program);

struct J3Surface {
    const J3Texture* texture = nullptr;  // without one, the surface has one colour
    const J3Texture* mask = nullptr;
    VECTOR4 colour = kOpaqueWhite;   // unless it is lit
    const J3Shade* shade = nullptr;  // null when it is not lit
    VFIXED shade_alpha = kFixedOne;

    J3EffectKind effect = J3EffectKind::none;
    const J3Texture* effect_texture = nullptr;  // there is one with every effect
    float effect_strength = 0, refraction_ratio = 0;
};

J3ProgramFeatures features_for(const J3Shader& shader, const J3Surface& surface);

// Chooses the program for a surface, binds the textures and uploads all but the placement.
bool J3_ApplyShader(J3Shader& shader, const J3Surface& surface);

// ---- Uploads to the current program

void J3_ShaderApplyTransformMatrix(J3Shader& shader);

// The lights, in arrays of this many entries, the eye and the fog; unless the program has them.
void J3_ShaderApplySetting(J3Shader& shader, int32_t light_slots);

// Binds the surface's picture, with its matrix.
void J3_ApplyTexture0(J3Shader& shader, const J3Texture& texture);

void set_uniform(const J3Shader& shader, J3Uniform uniform, float value);
void set_uniform(const J3Shader& shader, J3Uniform uniform, float x, float y);
void set_uniform(const J3Shader& shader, J3Uniform uniform, const VECTOR4f& value);
void set_uniform(const J3Shader& shader, J3Uniform uniform, const VECTOR4& value);
void set_uniform(const J3Shader& shader, J3Uniform uniform, const MATRIX4& value);
void set_uniform(const J3Shader& shader, J3Uniform uniform, std::span<const MATRIX4f> values);

// 16.16 numbers without gaps, in a GL buffer or in memory. Neither: the attribute has no data.
struct J3VertexArray {
    int32_t components = 0;
    uint32_t buffer = 0;
    const void* memory = nullptr;
};

using J3VertexArrays = std::array<J3VertexArray, kJ3AttributeCount>;

// Points the attributes that the program reads at their data. Those without get a constant: a
// surface that lies in x and y and looks along z.
void J3_ShaderPointerEnable(J3Shader& shader, const J3VertexArrays& arrays);
