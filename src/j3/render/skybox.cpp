/*
 * Draws the surroundings as a cube of twelve triangles, with culling on and blending off. The
 * first drawing makes the three GL buffers and later ones reuse them. Each drawing hands the sky's
 * texture to the shader, picks the program that fits that texture, and uses the box's scale as the
 * model matrix.
 */
#include "j3/render/skybox.h"

#include <GLES2/gl2.h>

#include "j3/engine/gl_state.h"
#include "j3/mesh/mesh_buffers.h"
#include "j3/surface/shader.h"

namespace {

// Counter-clockwise for somebody inside.
constexpr uint16_t kTriangles[] = {0, 1, 3, 0, 3, 2, 2, 3, 7, 2, 7, 6, 4, 6, 7, 4, 7, 5,
                                   0, 4, 5, 0, 5, 1, 0, 6, 4, 0, 2, 6, 1, 5, 7, 1, 7, 3};

// The length counts, because the matrix of the texture may move the directions.
constexpr VFIXED kDirectionSize = 0x5555;

GLName make_cube_corners(VFIXED half_size)
{
    // A set bit in the index means the negative side: 4 for x, 2 for y, 1 for z. Corner 5 is
    // therefore (-h, h, -h). kTriangles counts on this order.
    std::array<VECTOR3, 8> corners;
    for (size_t i = 0; i < corners.size(); ++i) {
        const auto side = [&](size_t bit) { return i & bit ? -half_size : half_size; };
        corners[i] = {side(4), side(2), side(1)};
    }
    return make_vertex_buffer(std::as_bytes(std::span(corners)));
}

bool J3_ApplyMaterialForSkybox(J3Shader& shader, const J3Texture& texture)
{
    if (!J3_SetShader(shader,
                      texture.base->is_cube_map ? J3Program::skybox : J3Program::skybox2d)) {
        return false;
    }
    J3_ApplyTextureN(texture, kSurfaceUnit);
    set_uniform(shader, uTexCubeMatrix, drawn_matrix(texture));
    J3_ShaderApplyTransformMatrix(shader);
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CCW);
    glDisable(GL_BLEND);
    return true;
}

}  // namespace

Shared<J3Skybox> J3_CreateSkybox(VFIXED width, VFIXED height, VFIXED depth)
{
    Shared<J3Skybox> skybox = make_shared_value<J3Skybox>();
    // Halved because the cube already runs from -1 to 1: a width of 10.0 gives a scale of 5.0.
    j3_OP_SetScale(skybox->scale, width >> 1, height >> 1, depth >> 1);
    return skybox;
}

void J3_SetSkyboxMaterial(J3Skybox& skybox, J3Material* material)
{
    if (material && !material->texture) return;
    if (material) material->is_one_sided = false;
    skybox.material = Shared<J3Material>::of(material);
}

void J3_RenderSkybox(J3Context& context, J3Skybox& skybox)
{
    J3Shader& shader = *context.shader;
    const J3Texture* const texture =
        skybox.material ? J3_GetMaterialTexture(*skybox.material, J3Side::front) : nullptr;
    // Set before the early return, so a hidden skybox still gives the shader its texture; one
    // without a material gives null.
    shader.setting.has_sky = true;
    shader.setting.sky = texture;
    if (!texture || !skybox.is_visible) return;

    context.applied = {};
    shader.placement = {.model = &skybox.scale};
    if (!J3_ApplyMaterialForSkybox(shader, *texture)) return;

    if (!skybox.corners) {
        skybox.corners = make_cube_corners(kFixedOne);
        skybox.directions = make_cube_corners(kDirectionSize);
        skybox.indices = make_index_buffer(kTriangles);
    }
    J3VertexArrays arrays;
    arrays[aVertex] = {.components = 3, .buffer = skybox.corners.get()};
    arrays[aTexCoord] = {.components = 3, .buffer = skybox.directions.get()};
    J3_ShaderPointerEnable(shader, arrays);

    // With the depth test off GL writes no depth either, so the box hides nothing that is drawn
    // later.
    const DepthTestScope without_depth(false);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, skybox.indices.get());
    glDrawElements(GL_TRIANGLES, GLsizei(std::size(kTriangles)), GL_UNSIGNED_SHORT, nullptr);
}
