// The outlines of the glyphs of embedded fonts. Each is read and flattened when a text first draws
// it, and then stays with its font.

#pragma once

#include "base/affine_matrix.h"
#include "content/characters/font_payload.h"
#include "vg/vector_graphics.h"

// Null for an index that the font does not have, and for a glyph that is damaged or has no edges.
// The stream of the font's movie stays where it is.
GlyphOutline* glyph_outline(FontPayload& font, uint32_t index);

// Appends the outline, mapped by the matrix, to a path that make_vector_path has made. False when
// the vector library refuses; lack of memory is thrown. Leaves the library's path matrix changed.
bool q5_vgPathAppendTransformedShape(VGHandle path, GlyphOutline& outline, const vmatrix& matrix);
