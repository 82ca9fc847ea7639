// The one quad with which fog, effects and lone materials fill the viewport.

#pragma once

#include "j3/surface/texture.h"

// Draws it with the current program, inside a ShaderScope. Its corners are clip coordinates, and
// its texture coordinates begin at the lower left. It neither tests nor writes depth.
void draw_full_screen_quad(J3Context& context);

// Blends a picture over the viewport with it.
void J3_RenderTextureFromID(J3Context& context, uint32_t gl_texture);

// ---- The player calls none of this

// Blends the picture of a texture over the viewport.
inline void J3_RenderTexture(const J3TextureBase& base)
{
    J3_RenderTextureFromID(base.context, base.gl_texture);
}
