// A static text: runs of glyphs of embedded fonts. Distances are in 1/32 pixel.

#pragma once

#include <array>
#include <span>

#include "base/affine_matrix.h"
#include "content/characters/character.h"

struct ShapeObject;

// A text that is enlarged more often than this by two keeps the corners that it has then.
inline constexpr int32_t kMostTextZoom = 5;

struct TextGlyph {
    uint32_t index = 0;  // in the font
    int32_t advance = 0;
};

// What a run of glyphs changes. A field is 0 when its flag is not set.
struct TextRecordEntry {
    enum Flags : uint8_t { has_x_offset = 1, has_y_offset = 2, has_colour = 4, has_font = 8 };

    uint8_t flags = 0;
    uint16_t font_id = 0;
    uint16_t font_height = 0;  // twips
    uint32_t colour = 0;       // 0xRRGGBB
    uint8_t alpha = 0;         // 255 for a colour without one
    int32_t x_offset = 0;
    int32_t y_offset = 0;
    uint32_t first_glyph = 0;
    uint32_t glyph_count = 0;
};

struct TextPayload : Character {
    static constexpr bool is_kind(ActorTypeCode type) { return is_static_text(type); }

    vsrect bounds;
    vmatrix matrix;
    Vector<TextRecordEntry> records;
    Vector<TextGlyph> glyphs;  // of all records, in their order

    // For its own size, twice that, four times and so on. Made when an actor first shows it so.
    std::array<Shared<ShapeObject>, kMostTextZoom + 1> shapes;
    bool has_lacked_font = false;

    std::span<const TextGlyph> glyphs_of(const TextRecordEntry& record) const
    {
        return std::span(glyphs).subspan(record.first_glyph, record.glyph_count);
    }
};
