// Paragraphs to lines of glyphs of embedded fonts. Lengths are twips.
//
// Characters become glyphs once; a character without a glyph takes no room, and neither does a
// paragraph without one. Breaking them into lines is then only arithmetic.

#pragma once

#include "text/embedded/font_lookup.h"
#include "text/styled_text.h"

struct RunGlyph {
    uint16_t index = 0;  // in its font
    bool is_space = false;
    int32_t advance = 0;
};

struct GlyphRun {
    Shared<FontPayload> font;
    int32_t size = 0;
    uint32_t colour = 0;  // 0xRRGGBB
    Vector<RunGlyph> glyphs;
};

struct GlyphParagraph {
    Vector<GlyphRun> runs;  // none of them empty
    TextAlign align = TextAlign::left;
    int32_t break_count = 0;
};

struct GlyphText {
    Vector<GlyphParagraph> paragraphs;
    bool lacks_font = false;  // some runs are left out
};

// The characters are UCS-2, or else of the local code page.
GlyphText find_glyphs(const MovieFonts& movie, const Paragraphs& paragraphs, bool ucs2,
                      uint16_t field_font_id, size_t most_glyphs);

// ---- Lines

struct GlyphRules {
    bool word_wrap = false;
    int32_t indent = 0;  // of the first line of a paragraph
    int32_t leading = 0;
    int32_t left_start = 0, right_inset = 0;
    int32_t gutter = 0;  // above and below
};

struct PlacedGlyph {
    const GlyphRun* run;
    uint16_t index;
    int64_t x, y;  // of its origin, on the baseline
};

// For a field of this size.
TextLimits q5_glyphMeasure(const GlyphText& text, const GlyphRules& rules, int32_t width,
                           int32_t height);

// The last line that such a field shows whole from line `scroll` on, or else that line.
int32_t last_glyph_line_of_view(const GlyphText& text, const GlyphRules& rules, int32_t width,
                                int32_t height, int32_t scroll);

// The glyphs from line `scroll` on, seen from the upper left corner of the field.
Vector<PlacedGlyph> q5_glyphOffsets(const GlyphText& text, const GlyphRules& rules, int32_t width,
                                    int32_t scroll, int32_t hscroll);

// ---- One text in one font

// What getTextExtent tells, all in pixels. The text wraps at a positive `width`.
struct GlyphExtent {
    int32_t ascent = 0, descent = 0, width = 0, height = 0;
};
GlyphExtent q5_actorGlyphsMeasureTextForFontMatrix(FontPayload& font, int32_t size,
                                                   std::u16string_view text, int32_t width);

// ---- The player calls none of this

// As a field would measure it that has one more pixel above it and on its right.
TextLimits q5_actorGlyphsMeasureText(const Shared<FontPayload>& font, int32_t size,
                                     std::u16string_view text, GlyphRules rules, int32_t width,
                                     int32_t height);
