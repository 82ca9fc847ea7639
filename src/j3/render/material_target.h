// Materials outside a world: drawn alone, and drawn into.

#pragma once

#include "j3/surface/material.h"

// Fills the viewport with the material, unlit, and with this picture (picture_of_side) or none. The
// first row of the picture comes out at the bottom.
void J3_RenderMaterial(J3Material& material, const J3Texture* texture);

// Sends all drawing into the material's texture, until J3_EndMaterialDraw. Unless the texture is a
// target of this size already, a transparent one takes its place. False, and the material without
// a texture, when GL has no such target.
bool J3_BeginMaterialDraw(J3Material& material, int32_t width, int32_t height, bool tests_depth);
void J3_EndMaterialDraw(J3Material& material);
