// The colours of a gradient as a texture of 64 x 1 texels: texel j stands for the offset j / 63.
//
// Between two stops each channel rises or falls on a straight line; texels are not premultiplied.

#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "vg/paint/paint.h"

inline constexpr int32_t kRampTexels = 64;

using RampTexel = std::array<uint8_t, 4>;  // red, green, blue, alpha
using ColorRamp = std::array<RampTexel, kRampTexels>;

// Takes over the stops that were set: those from 0 to 1, with one added at each end where it is
// missing. Black to white when there are none, or when they are out of order.
void zvgValidateInputStops(ZVGPaint& paint);

// `stops` reach from 0 to 1.
ColorRamp make_color_ramp(std::span<const ZVGByteStop> stops);

// Binds the ramp of the paint, after making it anew when stops were set since the last gradient.
void zvgSetGradientTexGLState(ZVGPaint& paint);

// ---- The player calls none of this

// Appends the stops in use as the spread mode continues them, from the start of the repetition in
// which `from` lies to the first stop that reaches `to`. Padding holds the colours of both ends.
void zvgGenerateStops(const ZVGPaint& paint, float from, float to, Vector<ZVGByteStop>& output);
