// The fonts that a movie embeds: the font of a run, and the glyph of a character.

#pragma once

#include <optional>

#include "content/characters/font_payload.h"
#include "content/library/pool_lists.h"
#include "text/text_format.h"

struct ResourceCache;

// Where fonts are looked for.
struct MovieFonts {
    ResourceCache& cache;
    uint8_t pool_index;
};

// A font that tells its characters; none for any other character.
Shared<FontPayload> font_with_codes(const MovieFonts& movie, uint16_t id);

// The same, but not of the oldest kind, which fields cannot be set in.
Shared<FontPayload> font_for_fields(const MovieFonts& movie, uint16_t id);

// The font that is exported under this name, else the one of this name that comes closest to the
// style, the `preferred` one among equals; 0 for none.
uint16_t q5_glyphResolveFont(const MovieFonts& movie, const FontName& name, FontStyle style,
                             uint16_t preferred = 0);

// That of a format. Where its name leads nowhere, it is the font that the field was defined with.
Shared<FontPayload> q5_glyphResolveFontContext(const MovieFonts& movie, const TextFormat& format,
                                               uint16_t field_font_id);

// ---- Of a font with codes. Measures are in the unit of `size`.

// Of equal codes the first holds.
std::optional<uint16_t> q5_glyphCodeIndex(FontPayload& font, char16_t character);

int32_t q5_glyphGetAdv(const FontPayload& font, uint16_t glyph, int32_t size);
int32_t ascent_of(const FontPayload& font, int32_t size);
int32_t descent_of(const FontPayload& font, int32_t size);

// How many times finer than 1/1024 of its size the font counts.
inline int32_t fineness_of(const FontPayload& font)
{
    return font.type == ActorTypeCode::font3 ? 20 : 1;
}
