// The lines of a field as pixels: background, border, the runs as the host draws them, and the
// selection in white on black.

#pragma once

#include <span>

#include "text/device/field_layout.h"

// How a field is to be drawn now. Coverage is enough for text of one colour and nothing else.
TextLooks looks_of(const TextFieldState& state, const DeviceTextObject& object,
                   bool shows_selection);

// Paints a part of the picture. `pixels` are zeros, as many as the area has, the top row first.
void q5a_TextField_Render_make_DeviceTextRenderingBuffer(VmBlock& vm, DeviceTextObject& object,
                                                         const TextLooks& looks,
                                                         const TextArea& area,
                                                         std::span<uint8_t> pixels);

// ---- The player calls none of this

// The 3D engine makes its textures of such pixels itself, which leaves nothing to do here.
inline void q5a_TextField_Render_make_J3TextureImage() {}
