/*
 * Draws a material as a flat picture, and turns a material's own texture into the target of other
 * drawing. J3_BeginMaterialDraw and J3_EndMaterialDraw are a pair and both find the target through
 * material.texture, so that texture must not be exchanged between them.
 */
#include "j3/render/material_target.h"

#include <GLES2/gl2.h>

#include "j3/engine/gl_state.h"
#include "j3/render/full_screen_quad.h"
#include "j3/surface/render_target.h"
#include "j3/surface/shader.h"
#include "j3/surface/surface_state.h"

void J3_RenderMaterial(J3Material& material, const J3Texture* texture)
{
    J3Context& context = material.context;
    const ShaderScope scope(context);
    if (!J3_ApplyMaterialWithoutLight(material, texture)) return;
    J3_ShaderApplyTransformMatrix(*context.shader);  // all are the identity
    switch_gl(GL_BLEND, needs_blending(material));
    draw_full_screen_quad(context);
}

bool J3_BeginMaterialDraw(J3Material& material, int32_t width, int32_t height, bool tests_depth)
{
    // A texture that is no target is replaced, not converted.
    if (!material.texture || !material.texture->base->target) {
        material.texture = J3_CreateFBOTexture(material.context);
    }
    const J3TargetKind kind = {.depth =
                                   tests_depth ? J3TargetDepth::tested : J3TargetDepth::unused};
    if (!J3_BindTextureFBO(*material.texture->base, width, height, kind)) {
        // Without a texture, a following J3_EndMaterialDraw does nothing.
        material.texture.reset();
        return false;
    }
    material.texture->base->is_premultiplied = true;  // as all is that was blended
    return J3_ActivateTextureFBO(*material.texture->base);
}

void J3_EndMaterialDraw(J3Material& material)
{
    if (material.texture) J3_DeactivateTextureFBO(*material.texture->base);
}
