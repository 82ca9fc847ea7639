// A static text as a shape: one path for each of its records, in the text's own space.

#pragma once

#include "content/characters/text_payload.h"
#include "content/shapes/shape_object.h"
#include "text/embedded/font_lookup.h"
#include "text/embedded/glyph_path.h"

// The shape stays with the text, for all that show it at that zoom. While a font is missing its
// records stay empty, and each call makes the shape anew.
Shared<ShapeObject> shape_of_text(const MovieFonts& movie, TextPayload& text, int32_t zoom);
