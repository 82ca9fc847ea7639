/*
 * Draws the shadows of one spot light in two passes. J3_RenderDepth draws the casting meshes into
 * the light's map as the light sees them; J3_RenderShadow then draws the receiving meshes again
 * from the camera, blended over the scene, and looks them up with the view and projection that the
 * first pass left in the map. The map is kept from frame to frame: it is drawn anew only when the
 * world calls it stale or it was last drawn for another world.
 */
#include "j3/render/shadow_map.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <cmath>

#include "j3/engine/gl_state.h"
#include "j3/mesh/mesh_draw.h"
#include "j3/render/draw_list.h"
#include "j3/render/frame_placement.h"
#include "j3/surface/render_target.h"

namespace {

constexpr VFIXED kNarrowestView = kFixedOne, kWidestView = 170 * kFixedOne;

std::optional<J3Texture> make_map_target(J3Context& context, int32_t size)
{
    auto target =
        make_target_texture(context, size, size, {J3PixelFormat::rgb, J3TargetDepth::tested});
    if (target) target->is_smooth = false;
    return target;
}

// The map sees the square around the light's cone.
void J3_SetLightView(J3ShadowMap& map, J3Light& light)
{
    J3_UpdateLightTargetPos(light);
    const VECTOR3 back = {-light.direction.x, -light.direction.y, -light.direction.z};
    // The helper axis must not be parallel to the direction, or the cross product vanishes. A
    // light that shines straight down has back = (0, 1, 0), so z takes the place of y.
    const bool is_upright = std::abs(int64_t{back.y}) > kFixedOne / 2;
    VECTOR3 right, up = is_upright ? VECTOR3{0, 0, kFixedOne} : VECTOR3{0, kFixedOne, 0};
    J3_VECTOR3_CrossProduct(right, up, back);
    J3_VECTOR3_Normalize(right);
    J3_VECTOR3_CrossProduct(up, back, right);
    j3_MATRIX4_LookAtRHExt(map.view, J3_GetLightPos(light), back, right, up);

    // The cutoff is the whole angle of the cone: 90 degrees give the slope tan 45 = 1, and an edge
    // as long as near. The upper limit keeps the tangent finite, at about 11.4 for 170 degrees.
    const VFIXED angle = std::clamp(light.cutoff, kNarrowestView, kWidestView);
    const VFIXED slope = float_to_fixed(std::tan(degrees_to_radians(angle >> 1)));
    const VFIXED edge = j3_multiply(slope, map.settings.near);
    j3_MATRIX4_Frustum(map.projection, -edge, edge, -edge, edge, map.settings.near,
                       map.settings.far);
}

const J3Shade* shade_of(const J3Mesh& mesh)
{
    return mesh.material && mesh.material->shade ? &*mesh.material->shade : nullptr;
}

J3Program program_for(const J3ShadowSettings& settings, const J3Shade& shade)
{
    const bool per_pixel = shade.mode == J3ShadeMode::phong;
    if (settings.is_exponential) {
        return per_pixel ? J3Program::shadow_esm_spot_phong : J3Program::shadow_esm_spot;
    }
    const VECTOR4 colour = colour_of_argb(settings.colour);
    // For a grey such as 0xFF404040 one program serves both shading modes.
    if (colour.x == colour.y && colour.y == colour.z) return J3Program::shadow;
    return per_pixel ? J3Program::shadow_spot_phong : J3Program::shadow_spot;
}

// GL keeps uniforms for each program, so this must follow every change to another shadow program.
void J3_ShaderApplyShadowMatrix(J3Shader& shader, const J3ShadowMap& map)
{
    const J3ShadowSettings& settings = map.settings;
    J3_ShaderApplySetting(shader, 1);
    set_uniform(shader, uLPMatrix, map.projection);
    set_uniform(shader, uLVMatrix, map.view);
    set_uniform(shader, uShadowColor, colour_of_argb(settings.colour));
    set_uniform(shader, uDepthBias,
                fixed_to_float(settings.bias) * (settings.is_exponential ? 2 : 1));
    set_uniform(shader, uDarkening, fixed_to_float(settings.darkening));
    set_uniform(shader, uPixelSize, 1 / float(settings.size));
}

void draw_shadow_on(J3Shader& shader, J3Mesh& mesh)
{
    // The vertices that GL has bent for the scene lie a hair's breadth from those that we bend.
    const bool needs_offset = bool(mesh.base->gpu_skin);
    if (needs_offset) {
        glEnable(GL_POLYGON_OFFSET_FILL);
        // Negative values bring the shadow nearer to the eye, so that it passes GL_LEQUAL against
        // the depths of the scene.
        glPolygonOffset(-1, -4);
    }
    J3_ShaderApplyTransformMatrix(shader);
    draw_mesh_positions(shader, mesh);
    if (needs_offset) glDisable(GL_POLYGON_OFFSET_FILL);
}

}  // namespace

bool J3_SetShadowMap(J3Light& light, const J3ShadowSettings& settings)
{
    // An existing map stays as it is, and the new settings are ignored.
    if (light.shadow_map) return true;
    std::optional<J3Texture> target = make_map_target(light.context, settings.size);
    if (!target) return false;
    light.shadow_map = make_shared_value<J3ShadowMap>(settings, std::move(*target));
    return true;
}

bool J3_RemoveShadowMap(J3Light& light) { return bool(std::exchange(light.shadow_map, nullptr)); }

// Only the first activated light is asked; a spot light with a map in a later place gets no
// shadows.
J3Light* light_with_shadows(const J3World& world)
{
    J3Light* const light =
        J3_GetLightEnabled(world.context) ? J3_GetActivatedLight(world, 0) : nullptr;
    return light && light->shadow_map && light->is_spot ? light : nullptr;
}

void J3_RenderDepth(J3Light& light, J3World& world)
{
    J3ShadowMap& map = *light.shadow_map;
    J3Shader& shader = *world.context.shader;
    // The flag belongs to the world and the map to the light, so both must agree before the
    // drawing can be spared.
    if (!world.shadow_map_is_stale && map.drawn_for == &world) return;

    const ActiveTarget target(*map.target.base);
    J3_ClearTextureFBO(true);
    if (!J3_SetShader(shader, J3Program::depth)) return;
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    J3_SetLightView(map, light);
    J3_ShaderSetPMatrix(shader, map.projection);
    J3_ShaderSetVMatrix(shader, map.view);

    for (const J3RenderFrame& entry : world.draw_list) {
        J3Frame* const frame = visible_frame(entry);
        if (!frame) continue;
        // A billboard stays turned to the active camera, and casts the shadow of the shape it has
        // there.
        shader.placement = placement_of(*frame, world);
        shader.placement.whole = nullptr;  // that one is seen from the world's camera
        J3_ShaderApplyTransformMatrix(shader);
        for (J3Mesh& mesh : frame->meshes) {
            const J3Shade* const shade = shade_of(mesh);
            if (shade && shade->casts_shadows) draw_mesh_positions(shader, mesh);
        }
    }
    // Noted only at the end, so that a pass given up for want of its program is tried again.
    map.drawn_for = &world;
    world.shadow_map_is_stale = false;
}

void J3_RenderShadow(const J3ShadowMap& map, J3World& world)
{
    J3Shader& shader = *world.context.shader;
    if (!shader.setting.lights.is_spot(0)) return;

    const DepthTestScope with_depth(true);
    glDepthMask(GL_FALSE);
    // The receivers have the same depths as in the scene, which GL_LESS would reject. They write
    // none, since the depths are there already.
    glDepthFunc(GL_LEQUAL);
    glEnable(GL_BLEND);
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CCW);
    J3_ApplyTextureN(map.target, kShadowUnit);
    world.context.applied = {};

    std::optional<J3Program> program;
    for (const J3RenderFrame& entry : world.draw_list) {
        J3Frame* const frame = visible_frame(entry);
        // J3_RenderDepth does not ask J3_IsRanderableFrame, so a frame passed over here can still
        // cast a shadow.
        if (!frame || !J3_IsRanderableFrame(world.context, *frame)) continue;
        shader.placement = placement_of(*frame, world);
        for (J3Mesh& mesh : frame->meshes) {
            const J3Shade* const shade = shade_of(mesh);
            if (!shade || !shade->receives_shadows) continue;
            // The program starts out empty, so the first receiver sets one in any case; later ones
            // do so only on a change.
            if (const J3Program wanted = program_for(map.settings, *shade); program != wanted) {
                if (!J3_SetShader(shader, wanted)) continue;
                J3_ShaderApplyShadowMatrix(shader, map);
                program = wanted;
            }
            draw_shadow_on(shader, mesh);
        }
    }
    glDepthFunc(GL_LESS);
}

void J3_SetShadowMapSize(J3ShadowMap& map, int32_t size)
{
    if (size == map.settings.size) return;
    std::optional<J3Texture> target = make_map_target(map.target.base->context, size);
    // The old map and its size remain in use when there is no new target.
    if (!target) return;
    map.target = std::move(*target);
    map.settings.size = size;
    // The new target is still without depths; this makes J3_RenderDepth fill it even if the world
    // is not stale.
    map.drawn_for = nullptr;
}

bool J3_SetShaderDepth(const J3Camera& camera)
{
    J3_ApplyFrustum(camera);
    return J3_SetShader(*camera.context.shader, J3Program::depth);
}
