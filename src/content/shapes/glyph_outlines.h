// The outlines of the glyphs of embedded fonts. Each is read and flattened when a text first draws
// it, and then stays with its font.
//
// Drawing costs by the corner, and in the units of its font a small letter would get many times the
// corners that it can show. So an outline is flattened at about the size that it has on the screen,
// once for each power of two.

#pragma once

#include "base/affine_matrix.h"
#include "content/characters/font_payload.h"
#include "vg/vector_graphics.h"

// Null for an index that the font does not have, and for a glyph that is damaged or has no edges.
// The stream of the font's movie stays where it is.
GlyphOutline* glyph_outline(FontPayload& font, uint32_t index);

// The power of two that is nearest to what the matrix does to lengths: 1 for twice as long, -1 for
// half.
int32_t doublings_of(const vmatrix& matrix);

// Appends the outline, mapped by the matrix, to a path that make_vector_path has made and that will
// be seen with `zoom` more doublings. False when the vector library refuses; lack of memory is
// thrown. Leaves the library's path matrix changed.
bool q5_vgPathAppendTransformedShape(VGHandle path, GlyphOutline& outline, const vmatrix& matrix,
                                     int32_t zoom = 0);
