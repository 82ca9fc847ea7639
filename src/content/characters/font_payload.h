// An embedded font. Its glyphs stay in the content: the font knows where each begins, and a text
// reads the outlines that it draws.

#pragma once

#include "content/characters/character.h"
#include "kernel/streams/content_stream.h"

// Name, characters and measures. A font of the oldest kind has them only when a tag of its own
// brings them.
struct FontInfo {
    String name;  // UTF-8 in content from SWF 6 on, else the local code page
    bool is_bold = false;
    bool is_italic = false;
    bool has_wide_codes = false;  // else only the low byte of a character is looked up
    bool has_layout = false;      // the measures below are set
    uint8_t language = 0;
    Vector<uint16_t> codes;  // the character of each glyph

    // In 1/1024 of the font size; for the type code font3 in 1/20480.
    int16_t ascent = 0;
    int16_t descent = 0;
    int16_t leading = 0;
    Vector<int16_t> advances;  // of each glyph
};

struct FontGlyph {
    int64_t position = 0;  // of its outline, in the stream that the glyphs are read from
    uint32_t edge_count = 0;
    uint32_t style_change_count = 0;
};

// The movie that a font was imported from. It stays as long as a font reads its glyphs there.
struct ImportedMovie {
    Vector<uint8_t> content;
    Owned<ContentInputStream> stream;
};

struct FontPayload : Character {
    static constexpr bool is_kind(ActorTypeCode type) { return is_font(type); }

    Vector<FontGlyph> glyphs;
    Shared<FontInfo> info;         // may be none
    Shared<ImportedMovie> source;  // none: the movie that the font belongs to
};
