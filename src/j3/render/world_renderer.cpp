/*
 * Draws a prepared world in one pass, straight into the framebuffer or by way of a chain of
 * effectors. The shadow depth comes first because it changes the shader's camera; the world's own
 * camera and lights follow. Without effectors the scene goes directly to the viewport. With them
 * it is drawn into the target of the first, and the last one draws the result into the viewport.
 * Scope objects hold the GL and context state for the length of the pass, so they also end when
 * memory runs out halfway.
 */
#include "j3/render/world_renderer.h"

#include <GLES2/gl2.h>

#include "base/results.h"
#include "j3/engine/gl_state.h"
#include "j3/mesh/mesh_draw.h"
#include "j3/render/draw_list.h"
#include "j3/render/effector_chain.h"
#include "j3/render/frame_placement.h"
#include "j3/render/full_screen_quad.h"
#include "j3/render/particle_system.h"
#include "j3/render/shadow_map.h"
#include "j3/render/skybox.h"
#include "j3/surface/render_target.h"

namespace {

void J3_ApplyLight(J3Light& light)
{
    // Intensity scales only the first three components of a colour; the fourth is dropped.
    const auto at_intensity = [&](const VECTOR4& colour) {
        VECTOR3 result;
        J3_VECTOR3_ScalarProduct(result, {colour.x, colour.y, colour.z}, light.intensity);
        return result;
    };
    J3Shader& shader = *light.context.shader;
    J3_ShaderSetLight(
        shader, J3_GetLightPos(light),
        {at_intensity(light.ambient), at_intensity(light.diffuse), at_intensity(light.specular)});
    if (!light.is_spot) return;
    // The target has to be updated before the direction is read. The shader takes half the opening
    // angle, so a cutoff of 60.0 is passed on as 30.0.
    J3_UpdateLightTargetPos(light);
    J3_ShaderSetSpotLight(shader, light.cutoff >> 1, light.direction);
}

void apply_lights(const J3World& world)
{
    if (!J3_GetLightEnabled(world.context)) return;
    const J3ShaderLights& applied = world.context.shader->setting.lights;
    for (const Shared<J3Light>& light : world.lights) {
        // Activated lights are taken in the order of the world, and those beyond kMaxLights have
        // no effect.
        if (light->is_activated && applied.count < kMaxLights) J3_ApplyLight(*light);
    }
}

void J3_ApplyFog(J3Context& context, const J3Fog& fog)
{
    J3Shader& shader = *context.shader;
    J3_ShaderSetFog(shader, fog.colour, fog.mode, fog.start, fog.end);
    // The fog for the meshes is set by now. Only the background is left out when it is not wanted
    // or its program is missing.
    if (!fog.full_update || !J3_SetShader(shader, J3Program::bg_fog)) return;

    set_uniform(shader, uColor, VECTOR4{fog.colour.x, fog.colour.y, fog.colour.z, fog.divisor});
    glEnable(GL_BLEND);
    draw_full_screen_quad(context);
}

// Frames that follow each other mostly name the same camera, or none; `name` is the last one.
void apply_projector(J3World& world, const J3Frame& frame, std::string_view& name)
{
    const std::string_view wanted = frame.camera_map ? *frame.camera_map : std::string_view();
    // Compares the text, not the address. The view points into the frame's own string, so the
    // frames must outlive the loop that keeps `name`.
    if (std::exchange(name, wanted) == wanted) return;

    J3Camera* const camera = wanted.empty() ? nullptr : J3_FindObject(world.cameras, wanted);
    // An unknown camera name is treated like none: both matrices go in as null and end the
    // projector of the frame before.
    J3_ShaderSetProjMatrix(world.context, camera ? &camera->frustum.projection : nullptr,
                           camera ? &J3_GetCameraMatrix(*camera) : nullptr);
}

bool wants_depth_test(const J3Frame& frame)
{
    return frame.wants_depth_test || (frame.model && frame.model->wants_depth_test);
}

void J3_RenderOneFrame(J3World& world, J3Frame& frame, std::string_view& projector)
{
    if (!J3_IsRanderableFrame(world.context, frame)) return;
    apply_projector(world, frame, projector);

    // Switches the test on for this frame alone, and only if the world has not done so; it ends
    // when the function returns.
    std::optional<DepthTestScope> with_depth;
    if (!world.depth_test && wants_depth_test(frame)) with_depth.emplace(true);

    // Set before the meshes, which are all drawn with this one placement.
    world.context.shader->placement = placement_of(frame, world);
    for (J3Mesh& mesh : frame.meshes) J3_RenderMesh(world.context, mesh);
}

// `target` is where the target that is drawn into will lie in the framebuffer.
void j3_RenderObjectLists(J3World& world, const WindowRect& target)
{
    J3Context& context = world.context;
    if (world.depth_test) J3_EnableDepthTest();
    if (world.skybox) J3_RenderSkybox(context, *world.skybox);
    if (world.fog) J3_ApplyFog(context, *world.fog);

    std::string_view projector;
    for (const J3RenderFrame& entry : world.draw_list) {
        if (J3Frame* const frame = visible_frame(entry))
            J3_RenderOneFrame(world, *frame, projector);
    }
    // Here, where the scene has left its depth: after an effector they would cover their casters.
    if (const J3Light* const light = light_with_shadows(world)) {
        J3_RenderShadow(*light->shadow_map, world);
    }
    // After the shadows, into which the depth of their clear corners would cut squares.
    for (const Shared<J3ParticleSys>& system : world.particle_systems) {
        J3_RenderParticleSys(*system, target.x, target.y);
    }
}

// A single visible frame that tests depth is enough to need a cleared depth buffer, even if the
// world itself does not test.
bool tests_depth(const J3World& world)
{
    return world.depth_test || std::ranges::any_of(world.draw_list, [](const J3RenderFrame& entry) {
               const J3Frame* const frame = visible_frame(entry);
               return frame && wants_depth_test(*frame);
           });
}

// From here on, drawing goes to the world's place in the framebuffer.
void enter_view(const J3World& world, bool clears_depth)
{
    const WindowRect& view = world.viewport;
    glViewport(view.x, view.y, view.width, view.height);
    // Set before clearing, because glClear heeds the scissor but not the viewport. A pass over a
    // part thus leaves the depth outside it alone.
    const WindowRect area = world.scissor.value_or(view);
    set_scissor(area.x, area.y, area.width, area.height);
    if (clears_depth) clear_buffers(GL_DEPTH_BUFFER_BIT);
}

void draw_into_effector(J3World& world, J3Effector& effector)
{
    const bool is_cache = effector.type == J3EffectorType::cache;
    // A cache that is running already holds the scene, so repeated passes reuse its picture.
    if (is_cache && effector.is_running) return;

    const ActiveTarget target(*effector.target->base);
    J3_ClearTextureFBO(false);
    j3_RenderObjectLists(world, world.viewport);
    // Marked only after the drawing, so a pass that throws leaves the cache to be filled next
    // time.
    if (is_cache) effector.is_running = true;
}

void draw_world(J3World& world)
{
    J3Context& context = world.context;
    const CurrentWorldScope current(context, world, true);
    const TargetScope target;
    const ShaderScope shader(context);

    J3Light* const shadow_light = light_with_shadows(world);
    if (shadow_light) J3_RenderDepth(*shadow_light, world);

    // A mirrored screen turns every triangle over.
    glCullFace(context.orientation >= J3Orientation::mirrored_in_x ? GL_FRONT : GL_BACK);
    // Has to follow the depth pass, which leaves the light's camera in the shader.
    J3_Begin(*world.active_camera);
    apply_lights(world);

    if (J3Effector* const first = J3_EffectorBegin(world.effectors)) {
        draw_into_effector(world, *first);
        J3Effector& last = *J3_EffectorEnd(world.effectors);
        // The viewport is entered only now, since the scene went into a target of its own. The
        // framebuffer receives just the finished picture, so its depth is not cleared.
        enter_view(world, false);
        J3_RenderEffector(last);
    } else {
        enter_view(world, shadow_light || tests_depth(world));
        j3_RenderObjectLists(world, {});
    }
}

}  // namespace

int32_t J3_RenderWorld(J3World& world)
{
    if (!world.active_camera) return 0;
    // An empty viewport shows nothing, which counts as success.
    if (world.viewport.width < 1 || world.viewport.height < 1) return kSuccess;
    try {
        draw_world(world);
        return kSuccess;
    } catch (const std::bad_alloc&) {
        return kOutOfMemory;
    }
}

void J3_Begin(J3Camera& camera)
{
    J3_ApplyFrustum(camera);
    J3_ApplyCameraMatrix(camera);
}

void J3_SetClearColorf(float red, float green, float blue, float alpha)
{
    glClearColor(red, green, blue, alpha);
}

void J3_Clear(const J3World& world)
{
    // GL would otherwise clear only the scissor's area. The scissor test stays off until a pass
    // sets it again.
    glDisable(GL_SCISSOR_TEST);
    clear_buffers(GL_COLOR_BUFFER_BIT | (world.depth_test ? GL_DEPTH_BUFFER_BIT : 0));
}

void J3_RenderFrame(J3World& world, J3Frame& tree)
{
    std::string_view projector;
    // apply_projector starts from an empty name and does nothing for a frame without a camera. A
    // projector left from earlier drawing would therefore stay in force without this.
    J3_ShaderSetProjMatrix(world.context, nullptr, nullptr);
    for_each_frame(tree, [&](J3Frame& frame) { J3_RenderOneFrame(world, frame, projector); });
}

void J3_RenderModel(J3World& world, J3Model& model)
{
    if (model.root && model.is_visible) J3_RenderFrame(world, *model.root);
}
