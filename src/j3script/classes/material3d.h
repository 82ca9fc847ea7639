// What the files of Material3D and TextMaterial3D share.

#pragma once

#include "j3/surface/material.h"
#include "j3script/objects/class_parts.h"

// A material without a shade, named by the first argument.
Shared<J3Material> J3i_Material3D_Create(CallArguments& arguments);

// The methods of both classes: colours, how textures are laid on, copies and names.
extern const ClassMethod surface_methods[13];

// Those of Material3D that load, attach, draw and read pictures.
extern const ClassMethod picture_methods[11];

// Takes a BitmapData, and gives a texture with its pixels; none for any other value. `kind` is a
// word for the name of the texture.
std::optional<J3Texture> texture_of_bitmap(CallArguments& arguments, const char* kind);

// ---- The player calls none of this

// Give a side, or the background of a text, a GL texture that stays its owner's. No method does.
void J3i_Material3D_AttachTextureID(J3Material& material, J3Side side, uint32_t gl_texture,
                                    int32_t width, int32_t height);
bool J3i_Material3D_TextProperty_AttachBgImageID(J3Material& material, uint32_t gl_texture,
                                                 int32_t width, int32_t height);
