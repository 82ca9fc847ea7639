// From a material to the state of the next draw: program, textures, colours, culling and blending.
// All of this happens inside a ShaderScope.

#pragma once

#include "j3/surface/material.h"

// For the front of a mesh, with the placement that the shader has. The material that was applied
// last is not applied again. False when nothing is to be drawn.
bool J3_ApplyMaterial(J3Material& material);

// Turns the applied material to one of its sides.
void J3_ApplyMaterialSide(J3Material& material, J3Side side);

// Program, textures and colours alone, with this picture or with none. False when there is no
// program.
bool J3_ApplyMaterialWithoutLight(J3Material& material, const J3Texture* texture);
