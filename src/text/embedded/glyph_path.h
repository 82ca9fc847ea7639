// The outlines of several glyphs as one path, in the space of the text that they belong to.
//
// A field cuts its glyphs off at its edges. That is done to the outlines, once, so that drawing
// needs no mask, however the field is turned.

#pragma once

#include <optional>

#include "content/characters/font_payload.h"
#include "content/shapes/shape_manager.h"

// How often a text is enlarged by two on the screen, from 0 to kMostTextZoom. Its curves get as
// many corners as that needs.
int32_t zoom_under(const vmatrix& world_matrix);

class GlyphPath {
public:
    // Only what lies inside `window` gets into the path.
    explicit GlyphPath(int32_t zoom, std::optional<vsrect> window = std::nullopt)
        : zoom_(zoom), window_(window)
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

    int32_t zoom_;
    std::optional<vsrect> window_;
    VectorPath whole_glyphs_;
    Vector<CurveRecord> cut_lines_;
};

// From the font's outlines to a size in twips.
VFIXED glyph_scale(const FontPayload& font, int32_t size);
