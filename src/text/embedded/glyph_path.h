// The outlines of several glyphs as one path, in the space of the text that they belong to.
//
// A field cuts its glyphs off at its edges. That is done to the outlines, once, so that drawing
// needs no mask, however the field is turned.
//
// Drawing costs by the corner. In the units of its font a small letter gets several times the
// corners that it can show, so that is done only for texts that are seen enlarged.

#pragma once

#include <optional>

#include "content/characters/font_payload.h"
#include "content/shapes/shape_manager.h"

// At which size curves become lines.
enum class GlyphDetail { own_size, font_size };

GlyphDetail detail_under(const vmatrix& world_matrix);

class GlyphPath {
public:
    // Only what lies inside `window` gets into the path.
    explicit GlyphPath(GlyphDetail detail, std::optional<vsrect> window = std::nullopt)
        : detail_(detail), window_(window)
    {
    }

    // A glyph that the font does not have adds nothing.
    void add(FontPayload& font, uint32_t index, const vmatrix& matrix);

    // The glyphs since the last call; none when there is nothing to draw, or the vector library
    // refuses.
    Shared<VectorPath> take();

private:
    void add_cut(const CurveRecord& curve);
    void add_cut_line(vspoint from, vspoint to);
    bool open();

    GlyphDetail detail_;
    std::optional<vsrect> window_;
    Vector<CurveRecord> curves_;  // still to be flattened
    VectorPath flattened_;
};

// From the font's outlines to a size in twips.
VFIXED glyph_scale(const FontPayload& font, int32_t size);
