// An embedded font. Its glyphs stay in the content: the font knows where each begins, and an
// outline is read when a text first draws it (shapes/glyph_outlines.h).

#pragma once

#include <array>

#include "content/characters/character.h"
#include "content/shapes/curve_record.h"
#include "content/shapes/vector_objects.h"

struct SpritePayload;

// Name, characters and measures. A font of the oldest kind has them only when a tag of its own
// brings them.
struct FontInfo {
    String name;  // UTF-8 in content from SWF 6 on, else the local code page
    bool is_bold = false;
    bool is_italic = false;
    bool has_wide_codes = false;  // else only the low byte of a character is looked up
    bool has_layout = false;      // the measures below are set
    uint8_t language = 0;
    Vector<uint16_t> codes;                     // the character of each glyph
    HashMap<uint16_t, uint16_t> glyph_of_code;  // filled when a text first needs it

    // In 1/1024 of the font size; for the type code font3 in 1/20480.
    int16_t ascent = 0;
    int16_t descent = 0;
    int16_t leading = 0;
    Vector<int16_t> advances;  // of each glyph
};

struct GlyphOutline {
    Vector<CurveRecord> curves;    // none of a damaged glyph
    vsrect bounds = kEmptyBounds;  // around all their points

    // At full size, at half of it, at a quarter and so on. None before it is first drawn so.
    std::array<Shared<VectorPath>, 9> flattened;
};

struct FontGlyph {
    int64_t position = 0;         // of its outline, in the font's movie
    Owned<GlyphOutline> outline;  // none until somebody asks
};

struct FontPayload : Character {
    static constexpr bool is_kind(ActorTypeCode type) { return is_font(type); }

    Vector<FontGlyph> glyphs;
    Shared<FontInfo> info;  // may be none

    Shared<SpritePayload> movie;  // the main timeline in which the definition stands
    int64_t glyphs_end = 0;       // no outline reaches beyond
};
