// The packed records that many tags share. Each ends on a whole byte.
//
// Here twips become the engine's 1/32 pixel.

#pragma once

#include "base/affine_matrix.h"
#include "base/color_transform.h"
#include "base/rectangles.h"
#include "kernel/actor_type.h"
#include "kernel/streams/content_stream.h"

// Twips to 1/32 pixel, without the fraction.
constexpr int32_t twips_to_units(int64_t twips) { return int32_t(twips * kUnitsPerPixel / 20); }

// A tag's code, and its length if that is below 63; else the length follows in 32 bits.
uint16_t q5_parserGetRecHeader(ContentInputStream& stream, uint8_t& short_length);

// Return how many bits the record had. The first rounds to whole pixels.
uint32_t q5_parserReadRect(ContentInputStream& stream, vrect& rectangle);
uint32_t q5_parserReadVsRect(ContentInputStream& stream, vsrect& rectangle);
uint32_t q5_parserReadMatrix(ContentInputStream& stream, vmatrix& matrix);

// The bounds with which a shape begins, in 1/32 pixel; the stream stays where it is.
// Other kinds of characters leave the rectangle as it is.
void q5_parserGetResVsRect(ContentInputStream& stream, ActorTypeCode type, vsrect& rectangle);

// Red, green and blue as 0xRRGGBB.
uint32_t read_colour(ContentInputStream& stream);

// Without and with the part for alpha.
void q5_parserReadCxForm(ContentInputStream& stream, vcolor_transform& transform);
void q5_parserReadCxFormAlpha(ContentInputStream& stream, vcolor_transform& transform);

// Passes over the filters of a placement or a button.
void q5_parserSkipFilterList(ContentInputStream& stream, uint32_t filter_count);

// ---- The player calls none of this

// The same as q5_parserGetResVsRect, in pixels.
void q5_parserGetResRect(ContentInputStream& stream, ActorTypeCode type, vrect& rectangle);
