// A field in embedded fonts: what it measures, and the shape that shows it.
//
// Both are in the field's own space, so they hold wherever and however large the field stands.

#pragma once

#include "base/color_transform.h"
#include "content/shapes/curve_record.h"
#include "content/shapes/shape_object.h"
#include "text/embedded/glyph_layout.h"
#include "text/embedded/glyph_path.h"

struct GlyphTextObject {
    bool has_font = false;  // else it has no glyphs and no background
    GlyphText text;
    GlyphRules rules;
    vsrect bounds;  // those of the field, or as auto-size makes them
    TextLimits limits;

    Shared<ShapeObject> shape;  // none until it is asked for
    int32_t shape_scroll = 0, shape_hscroll = 0, shape_zoom = 0;
};

GlyphTextObject q5_actorMakeEditTextGlyphObject(const MovieFonts& movie,
                                                const TextFieldState& state, std::string_view text,
                                                uint8_t swf_version);

// The last line that is seen.
int32_t bottom_line_of(const GlyphTextObject& object, const TextFieldState& state);

// The shape for the state's scroll, which stays with the object.
ShapeObject& shape_of_field(GlyphTextObject& object, const TextFieldState& state, int32_t zoom);

// ---- Parts of such a shape

Shared<VectorPath> q5_actorMakeGlyphEditTextBoundVGShape(const vsrect& rectangle);
inline Shared<VectorPath> q5_actorMakeGlyphEditTextBoundBackgroundVGShape(const vsrect& rectangle)
{
    return q5_actorMakeGlyphEditTextBoundVGShape(rectangle);
}

// The four edges of a rectangle that is moved inwards by the four numbers of `insets`.
Vector<CurveRecord> q5_actorGetBorderGlyphShape(const vsrect& rectangle, const vsrect& insets);

// ---- The player calls none of this

// A look for each stretch of one colour, then those of background and border, all with the field's
// alpha and under a colour transform.
Vector<StyleLook> q5_glyphMakeStyleAttr(std::span<const PlacedGlyph> glyphs,
                                        const TextFieldState& state,
                                        const vcolor_transform& transform);
