// The drawing methods of clips. A pen moves over the clip, and its way is filled and stroked with
// the styles that were given last. A fill lies over what was drawn before it began, but under the
// line that it goes on from.
//
// Lengths are in 1/32 pixel of the clip, colours are 0xRRGGBB and alphas per cent. A removed clip
// draws nothing.

#pragma once

#include <cstdint>

#include "base/affine_matrix.h"
#include "content/shapes/style_record.h"

struct Actor;
struct BitmapDataRecord;
struct VgI;

// ---- Styles. A fill ends the one before it without closing it.

void q5_vgRenderBeginFill(VgI& vgi, Actor& clip, uint32_t colour, uint8_t alpha);

// Only the first stops count.
inline constexpr uint32_t kMostDrawnStops = 8;
void q5_vgRenderBeginGradientFill(VgI& vgi, Actor& clip, GradientFill gradient);

void q5_vgRenderBeginBitmapFill(VgI& vgi, Actor& clip, BitmapDataRecord& bitmap,
                                const vmatrix& matrix, bool repeats);

// A width of 0 is one pixel of the screen.
void q5_vgRenderLineStyle(VgI& vgi, Actor& clip, int32_t width, uint32_t colour, uint8_t alpha);

// What follows has no line until the next line style.
void end_line(Actor& clip);

// Closes the fill and the line around it. Then the line ends too, until the next line style. The
// pen stays.
void q5_vgRenderEndFill(VgI& vgi, Actor& clip);

// ---- The pen, which starts at the origin

void q5_vgRenderMoveTo(VgI& vgi, Actor& clip, vspoint point);
void q5_vgRenderLineTo(VgI& vgi, Actor& clip, vspoint point);
void q5_vgRenderCurveTo(VgI& vgi, Actor& clip, vspoint control, vspoint anchor);

// Takes away the drawing with its styles.
void q5_vgRenderClear(VgI& vgi, Actor& clip);
