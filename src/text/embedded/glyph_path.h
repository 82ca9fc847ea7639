// The outlines of several glyphs as one path, in the space of the text that they belong to.
//
// A field cuts its glyphs off at its edges. That is done to the outlines, once, so that drawing
// needs no mask, however the field is turned.

#pragma once

#include <optional>

#include "content/characters/font_payload.h"
#include "content/shapes/shape_manager.h"

class GlyphPath {
public:
    // Only what lies inside `window` gets into the path.
    explicit GlyphPath(std::optional<vsrect> window = std::nullopt) : window_(window) {}

    // A glyph that the font does not have adds nothing.
    void add(FontPayload& font, uint32_t index, const vmatrix& matrix);

    // The glyphs since the last call; none when there is nothing to draw, or the vector library
    // refuses.
    Shared<VectorPath> take();

private:
    void add_cut(const GlyphOutline& outline, const vmatrix& matrix);
    void cut_line_to(vspoint from, vspoint to);
    bool open();

    std::optional<vsrect> window_;
    VectorPath path_;
    PathBuilder cut_outlines_;
    bool has_cut_outlines_ = false;
};

// From the font's outlines to a size in twips.
VFIXED glyph_scale(const FontPayload& font, int32_t size);
