/*
 * Turns a scene's setting and a surface into a GL program with its uniforms, textures and arrays.
 * The setters only store values and raise setting_number; J3_ApplyShader picks the program through
 * features_for and uploads what that program has not yet seen. The placement and the arrays
 * follow, since both go to whichever program is current. Everything but the built programs is
 * forgotten when the ShaderScope ends.
 */
#include "j3/surface/shader.h"

#include <GLES2/gl2.h>

#include <algorithm>

#include "j3/engine/gl_state.h"

namespace {

constexpr float kSoftEdge = 0.01f;  // of a spot, as a difference of cosines
constexpr float kLeastShininess = 3;

// From clip coordinates to those of a picture whose first row is the top one.
constexpr MATRIX4f kClipToPicture = {
    {0.5f, 0, 0, 0, 0, -0.5f, 0, 0, 0, 0, 0.5f, 0, 0.5f, 0.5f, 0.5f, 1}};

// In the order of the attributes: position, normal, texture coordinates, colour, tangent,
// binormal, and the bones' indices and weights. White leaves a colour unchanged when multiplied.
constexpr VECTOR4f kAttributeConstants[kJ3AttributeCount] = {
    {0, 0, 0, 1}, {0, 0, 1, 0}, {0, 0, 0, 1}, {1, 1, 1, 1},
    {1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 0, 0}, {0, 0, 0, 0}};

VECTOR3f to_float(const VECTOR3& v)
{
    VECTOR3f result;
    J3_VECTOR3_CopyToFloat(result, v);
    return result;
}

VECTOR4f to_float(const VECTOR4& v)
{
    VECTOR4f result;
    J3_VECTOR4_CopyToFloat(result, v);
    return result;
}

MATRIX4f to_float(const MATRIX4& m)
{
    MATRIX4f result;
    j3_MATRIX4_CopyToFloat(result, m);
    return result;
}

// Files may hold anything in the bottom row of a texture's matrix.
MATRIX4f texture_matrix_of(const J3Texture& texture)
{
    MATRIX4f result;
    j3_MATRIX4_CopyToFloat4x3(result, drawn_matrix(texture));
    return result;
}

// Needs a current program. A uniform which that program lacks has place -1, where GL ignores
// uploads, so callers need not ask first.
GLint place_of(const J3Shader& shader, J3Uniform uniform)
{
    return shader.current->places[uniform];
}

void set_matrix(const J3Shader& shader, J3Uniform uniform, const MATRIX4f& matrix)
{
    glUniformMatrix4fv(place_of(shader, uniform), 1, GL_FALSE, matrix.m);
}

// The programs outlive the scope and remember the number of the setting they hold. The number
// therefore goes up here too and never back to 1, or a program could take a new setting for one it
// already has.
void J3_EndShader(J3Context& context)
{
    J3Shader& shader = *context.shader;
    shader.current = nullptr;
    shader.enabled_arrays = 0;
    shader.setting = {};
    ++shader.setting_number;
    shader.placement = {};
    shader.projector.reset();
    shader.is_skinning = false;
    context.applied = {};
    reset_gl_state();
}

J3ProgramFamily family_for(const J3Shader& shader, const J3Surface& surface, bool is_lit)
{
    // No program has both an effect and bones, and the shape counts for more.
    if (shader.is_skinning) return J3ProgramFamily::skin;

    const bool has_several_lights = is_lit && shader.setting.lights.count > 1;
    // With more than one light a lit surface loses its effect, and is drawn as if it had none.
    if (surface.effect == J3EffectKind::none || has_several_lights) {
        if (shader.projector) return J3ProgramFamily::projector;
        return shader.setting.fog ? J3ProgramFamily::fog : J3ProgramFamily::plain;
    }
    switch (surface.effect) {
        case J3EffectKind::reflect:
            return surface.effect_texture->base->is_cube_map ? J3ProgramFamily::reflect
                                                             : J3ProgramFamily::reflect_2d;
        case J3EffectKind::refract:
            return J3ProgramFamily::refract;
        case J3EffectKind::reflect_and_refract:
            return J3ProgramFamily::reflect_and_refract;
        case J3EffectKind::bump:
            // Bumps show only through light, so an unlit surface falls back to the plain family.
            return is_lit ? J3ProgramFamily::bump : J3ProgramFamily::plain;
        default:
            return J3ProgramFamily::plain;
    }
}

// Rests on the order of the enumeration: the families with an effect must stay together at its
// end, from reflect on.
bool shows_effect(J3ProgramFamily family) { return family >= J3ProgramFamily::reflect; }

// Rounds the number of lights up to the next size there is: 5 lights take the program for eight.
// With no light at all, the first slot still has its cut-off of 2, counts as a spot and lets
// nothing through. Per-pixel light exists for a single light only.
J3Lighting lighting_for(const J3ShaderLights& lights, bool per_pixel)
{
    if (lights.count > 8) return J3Lighting::sixteen_lights;
    if (lights.count > 4) return J3Lighting::eight_lights;
    if (lights.count > 1) return J3Lighting::four_lights;
    if (lights.is_spot(0)) return per_pixel ? J3Lighting::spot_per_pixel : J3Lighting::spot;
    return per_pixel ? J3Lighting::one_light_per_pixel : J3Lighting::one_light;
}

VECTOR4f diffuse_of(const J3Surface& surface)
{
    VECTOR4f diffuse = to_float(surface.shade->diffuse);
    diffuse.w *= fixed_to_float(surface.shade_alpha);
    return diffuse;
}

void J3_ShaderApplyMaterial(const J3Shader& shader, const J3Surface& surface)
{
    const J3Shade& shade = *surface.shade;
    const VECTOR4f emission = to_float(shade.emission), ambient = to_float(shade.ambient),
                   specular = to_float(shade.specular);
    const float level = fixed_to_float(shade.specular_level);

    set_uniform(shader, uNormalDir, 1);
    glUniform3f(place_of(shader, uEmissionColor), emission.x, emission.y, emission.z);
    glUniform3f(place_of(shader, uAmbientColor), ambient.x, ambient.y, ambient.z);
    set_uniform(shader, uDiffuseColor, diffuse_of(surface));
    // The fourth component carries the shininess, not an alpha: the first glossiness of 10 gives 3
    // + 10 = 13.
    set_uniform(shader, uSpecularColor,
                VECTOR4f{specular.x * level, specular.y * level, specular.z * level,
                         kLeastShininess + fixed_to_float(shade.glossiness)});
}

}  // namespace

ShaderScope::ShaderScope(J3Context& context) : context_(context) { reset_gl_state(); }

ShaderScope::~ShaderScope()
{
    J3_EndShader(context_);
    glUseProgram(0);  // GL would keep the one in use beyond the end of the context
}

void J3_ShaderSetEye(J3Shader& shader, const VECTOR3& eye)
{
    shader.setting.eye = to_float(eye);
    ++shader.setting_number;
}

void J3_ShaderSetLight(J3Shader& shader, const VECTOR3& position, const J3LightColours& colours)
{
    J3ShaderLights& lights = shader.setting.lights;
    const auto light = size_t(lights.count++);
    lights.position[light] = to_float(position);
    lights.ambient[light] = to_float(colours.ambient);
    lights.diffuse[light] = to_float(colours.diffuse);
    lights.specular[light] = to_float(colours.specular);
    // An outer cosine of -1 covers all directions, and is_spot takes exactly that value for a
    // light without a cone.
    lights.cut_off[light] = {-1, -1};
    ++shader.setting_number;
}

// Works on the light added last, so it has to follow its J3_ShaderSetLight directly. A half angle
// of 60 degrees gives an outer cosine of 0.5 and an inner one of 0.51; the minimum keeps the inner
// one reachable for very narrow cones. The direction is turned round because the programs want it
// towards the light.
void J3_ShaderSetSpotLight(J3Shader& shader, VFIXED half_angle, const VECTOR3& direction)
{
    J3ShaderLights& lights = shader.setting.lights;
    const auto light = size_t(lights.count - 1);
    const float cosine = fixed_to_float(sine_and_cosine(half_angle).cosine);
    lights.cut_off[light] = {cosine, std::min(cosine + kSoftEdge, 1.0f)};
    lights.spot_direction[light] = to_float(VECTOR3{-direction.x, -direction.y, -direction.z});
    ++shader.setting_number;
}

void J3_ShaderSetFog(J3Shader& shader, const VECTOR4& colour, VFIXED thickest, VFIXED start,
                     VFIXED end)
{
    shader.setting.fog = {to_float(colour), to_float(VECTOR3{thickest, start, end})};
    ++shader.setting_number;
}

MATRIX4f upright_place(J3Orientation orientation)
{
    // Where the two axes go, by orientation.
    static constexpr float kAxes[][4] = {{1, 0, 0, 1},  {0, 1, -1, 0}, {-1, 0, 0, -1},
                                         {0, -1, 1, 0}, {-1, 0, 0, 1}, {1, 0, 0, -1}};
    const auto& [ax, ay, bx, by] = kAxes[size_t(orientation)];
    // For the second orientation the axes give left = (1 - 0 + 1) / 2 = 1 and top = (1 - 1 - 0) /
    // 2 = 0, so (x, y) goes to (1 - y, x) and (0.5, 0.5) stays in place.
    const float left = (1 - ax - bx) / 2, top = (1 - ay - by) / 2;  // the middle stays
    return {{ax, ay, 0, 0, bx, by, 0, 0, 0, 0, 1, 0, left, top, 0, 1}};
}

void J3_ShaderSetProjMatrix(J3Context& context, const MATRIX4* projection, const MATRIX4* view)
{
    std::optional<MATRIX4f>& projector = context.shader->projector;
    // Only the coming or going of a projector changes the choice of program. New matrices alone
    // need no new material, as they are uploaded with each placement.
    if (projector.has_value() != (projection != nullptr)) context.applied = {};
    projector.reset();
    if (!projection) return;
    // The product is built from right to left: world to clip coordinates, then to the picture, and
    // the turn of the screen last.
    j3_MATRIX4f_Multiply(projector.emplace(), to_float(*projection), to_float(*view));
    j3_MATRIX4f_Multiply(*projector, kClipToPicture, *projector);
    j3_MATRIX4f_Multiply(*projector, upright_place(context.orientation), *projector);
}

void J3_ShaderSetSkinning(J3Context& context, bool is_skinning)
{
    if (std::exchange(context.shader->is_skinning, is_skinning) != is_skinning)
        context.applied = {};
}

// Builds a program on its first use and keeps the result even when that failed, so a broken one is
// not tried again at each draw.
bool J3_SetShader(J3Shader& shader, J3Program program)
{
    shader.is_projecting = false;
    Owned<J3ShaderProgram>& built = shader.programs[size_t(program)];
    if (!built) {
        // build_program puts its own program in use, so what was current no longer is; the null
        // makes the exchange below call glUseProgram.
        shader.current = nullptr;
        built = make_owned<J3ShaderProgram>(build_program(program));
    }
    // The second condition ends the recursion: when `color` itself has failed, control falls
    // through and returns false.
    if (!built->name && program != J3Program::color) {
        if (!J3_SetShader(shader, J3Program::color)) return false;
        set_uniform(shader, uColor, kOpaqueWhite);
        return true;
    }
    if (std::exchange(shader.current, built.get()) != built.get()) glUseProgram(built->name.get());
    return bool(built->name);
}

J3ProgramFeatures features_for(const J3Shader& shader, const J3Surface& surface)
{
    J3ProgramFeatures features = {.family = family_for(shader, surface, surface.shade),
                                  .has_mask = surface.mask != nullptr};
    if (surface.shade) {
        // Programs with an effect have no per-pixel light, so phong is drawn there like gouraud.
        const bool per_pixel =
            surface.shade->mode == J3ShadeMode::phong && !shows_effect(features.family);
        features.lighting = lighting_for(shader.setting.lights, per_pixel);
    } else if (surface.colour != kOpaqueWhite) {
        features.lighting = J3Lighting::flat_colour;
    }
    return features;
}

bool J3_ApplyShader(J3Shader& shader, const J3Surface& surface)
{
    // Without a picture the surface gets one flat colour, even when it is lit: its diffuse colour
    // then stands for all the light. Mask and effect are left out as well.
    if (!surface.texture) {
        if (!J3_SetShader(shader, J3Program::color)) return false;
        set_uniform(shader, uColor, surface.shade ? diffuse_of(surface) : to_float(surface.colour));
        return true;
    }

    const J3ProgramFeatures features = features_for(shader, surface);
    if (!J3_SetShader(shader, program_with(features))) return false;
    // Has to come after J3_SetShader, which resets the flag.
    shader.is_projecting = features.family == J3ProgramFamily::projector;
    J3_ShaderApplySetting(shader, light_slots_of(features.lighting));

    J3_ApplyTexture0(shader, *surface.texture);
    if (surface.mask) J3_ApplyTextureN(*surface.mask, kMaskUnit);
    // Asks the family, not the surface, because family_for may have dropped the effect for bones
    // or several lights.
    if (shows_effect(features.family)) {
        J3_ApplyTextureN(*surface.effect_texture, kEffectUnit);
        set_matrix(shader, uTexCubeMatrix, texture_matrix_of(*surface.effect_texture));
        set_uniform(shader, uOffset, surface.effect_strength, surface.refraction_ratio);
    }
    if (surface.shade) {
        J3_ShaderApplyMaterial(shader, surface);
    } else {
        set_uniform(shader, uColor, surface.colour);
    }
    return true;
}

void J3_ShaderApplyTransformMatrix(J3Shader& shader)
{
    const J3ShaderPlacement& placement = shader.placement;
    const MATRIX4& model = placement.model ? *placement.model : j3_MATRIX4_GetIdentity();
    if (placement.whole) {
        set_uniform(shader, uMVPMatrix, *placement.whole);
    } else {
        MATRIX4 whole;
        j3_MATRIX4_Multiply4x3(whole, shader.setting.view, model);
        j3_MATRIX4_MultiplyPxM(whole, shader.setting.projection, whole);
        // Multiplied in last, on the right, so the billboard acts on the vertices before the
        // model's matrix does.
        if (placement.billboard) j3_MATRIX4_Multiply(whole, whole, *placement.billboard);
        set_uniform(shader, uMVPMatrix, whole);
    }

    // Not every program needs the world matrix; a projecting one does, if only as a step towards
    // the picture.
    if (place_of(shader, uMMatrix) < 0 && !shader.is_projecting) return;
    MATRIX4f to_world;
    j3_MATRIX4_CopyToFloat4x3(to_world, model);
    set_matrix(shader, uMMatrix, to_world);
    if (shader.is_projecting) {
        // The result leads from the mesh's own coordinates straight to the picture, and goes into
        // the uniform that otherwise holds the matrix of the effect's texture.
        j3_MATRIX4f_Multiply(to_world, *shader.projector, to_world);
        set_matrix(shader, uTexCubeMatrix, to_world);
    }
}

void J3_ShaderApplySetting(J3Shader& shader, int32_t light_slots)
{
    uint64_t& known = shader.current->setting_number;
    // GL keeps uniforms per program, so each one notes the number it was last given. If the
    // setting is at 7 and the program at 5, it uploads and notes 7; the next draw with it returns
    // here. Whoever changes the eye, lights or fog without raising the number leaves old values in
    // use.
    if (std::exchange(known, shader.setting_number) == shader.setting_number) return;

    const J3ShaderSetting& setting = shader.setting;
    const J3ShaderLights& lights = setting.lights;
    glUniform3fv(place_of(shader, uEyePos), 1, &setting.eye.x);
    if (setting.fog) {
        set_uniform(shader, uFogColor, setting.fog->colour);
        glUniform3fv(place_of(shader, uFogValues), 1, &setting.fog->values.x);
    }
    // All slots of the program are filled, also those beyond the count; their cut-off of 2 keeps
    // them dark.
    glUniform3fv(place_of(shader, uLightPos), light_slots, &lights.position[0].x);
    glUniform3fv(place_of(shader, uAmbientLight), light_slots, &lights.ambient[0].x);
    glUniform3fv(place_of(shader, uDiffuseLight), light_slots, &lights.diffuse[0].x);
    glUniform3fv(place_of(shader, uSpecularLight), light_slots, &lights.specular[0].x);
    glUniform2fv(place_of(shader, uSpotCutOff), light_slots, &lights.cut_off[0].outer);
    glUniform3fv(place_of(shader, uSpotDirection), light_slots, &lights.spot_direction[0].x);
}

void J3_ApplyTexture0(J3Shader& shader, const J3Texture& texture)
{
    J3_ApplyTextureN(texture, kSurfaceUnit);
    set_matrix(shader, uTexMatrix, texture_matrix_of(texture));
    set_uniform(shader, uPremultiplied, float(texture.base->is_premultiplied));
}

void set_uniform(const J3Shader& shader, J3Uniform uniform, float value)
{
    glUniform1f(place_of(shader, uniform), value);
}

void set_uniform(const J3Shader& shader, J3Uniform uniform, float x, float y)
{
    glUniform2f(place_of(shader, uniform), x, y);
}

void set_uniform(const J3Shader& shader, J3Uniform uniform, const VECTOR4f& value)
{
    glUniform4f(place_of(shader, uniform), value.x, value.y, value.z, value.w);
}

void set_uniform(const J3Shader& shader, J3Uniform uniform, const VECTOR4& value)
{
    set_uniform(shader, uniform, to_float(value));
}

void set_uniform(const J3Shader& shader, J3Uniform uniform, const MATRIX4& value)
{
    set_matrix(shader, uniform, to_float(value));
}

void set_uniform(const J3Shader& shader, J3Uniform uniform, std::span<const MATRIX4f> values)
{
    // The first element is read below, and an empty span has none.
    if (values.empty()) return;
    glUniformMatrix4fv(place_of(shader, uniform), GLsizei(values.size()), GL_FALSE, values[0].m);
}

// Compares with the arrays left on by the previous draw, and switches only the differences: going
// from bits 0111 to 0101 turns off attribute 1 and touches no other switch.
void J3_ShaderPointerEnable(J3Shader& shader, const J3VertexArrays& arrays)
{
    uint32_t enabled = 0;
    for (GLuint attribute = 0; attribute < kJ3AttributeCount; ++attribute) {
        const uint32_t bit = 1u << attribute;
        const J3VertexArray& array = arrays[attribute];
        const bool is_read = shader.current->attributes & bit;
        if (is_read && (array.buffer != 0 || array.memory)) {
            // GL ties the attribute to the buffer bound at this moment, so the binding comes
            // first. With a buffer the last argument is an offset, hence null for its start; with
            // buffer 0 it is an address in memory.
            glBindBuffer(GL_ARRAY_BUFFER, array.buffer);
            glVertexAttribPointer(attribute, array.components, GL_FIXED, GL_FALSE, 0,
                                  array.buffer != 0 ? nullptr : array.memory);
            if (!(shader.enabled_arrays & bit)) glEnableVertexAttribArray(attribute);
            enabled |= bit;
            continue;
        }
        if (shader.enabled_arrays & bit) glDisableVertexAttribArray(attribute);
        if (is_read) glVertexAttrib4fv(attribute, &kAttributeConstants[attribute].x);
    }
    shader.enabled_arrays = enabled;
}
