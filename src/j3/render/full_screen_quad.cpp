/*
 * Draws two triangles as a fan over the whole of clip space, from constant arrays in client
 * memory; J3_RenderTextureFromID first sets program, texture and blending for it, and draws
 * nothing when the program cannot be set.
 */
#include "j3/render/full_screen_quad.h"

#include <GLES2/gl2.h>

#include "j3/engine/gl_state.h"
#include "j3/surface/shader.h"

void draw_full_screen_quad(J3Context& context)
{
    constexpr VFIXED kOne = kFixedOne;
    static constexpr VFIXED kCorners[] = {-kOne, -kOne, -kOne, kOne, kOne, kOne, kOne, -kOne};
    static constexpr VFIXED kTextureCoordinates[] = {0, 0, 0, kOne, kOne, kOne, kOne, 0};

    J3VertexArrays arrays;
    arrays[aVertex] = {.components = 2, .memory = kCorners};
    arrays[aTexCoord] = {.components = 2, .memory = kTextureCoordinates};
    J3_ShaderPointerEnable(*context.shader, arrays);

    const DepthTestScope without_depth(false);
    glDisable(GL_CULL_FACE);
    glDrawArrays(GL_TRIANGLE_FAN, 0, 4);
    // Culling was switched by hand, so what is remembered as applied no longer holds.
    context.applied = {};
}

void J3_RenderTextureFromID(J3Context& context, uint32_t gl_texture)
{
    if (!J3_SetShader(*context.shader, J3Program::effector_none)) return;
    glBindTexture(GL_TEXTURE_2D, gl_texture);
    glEnable(GL_BLEND);
    draw_full_screen_quad(context);
}
