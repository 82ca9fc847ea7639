#include "text/embedded/font_lookup.h"

#include <algorithm>

#include "content/library/resource_cache.h"

namespace {

int32_t at_size(const FontPayload& font, int16_t measure, int32_t size)
{
    return int32_t(int64_t{measure} * size >> 10) / fineness_of(font);
}

}  // namespace

Shared<FontPayload> font_with_codes(const MovieFonts& movie, uint16_t id)
{
    auto font = q5_cacheGetResource<FontPayload>(movie.cache, id, movie.pool_index);
    return font && font->info ? font : nullptr;
}

Shared<FontPayload> font_for_fields(const MovieFonts& movie, uint16_t id)
{
    auto font = font_with_codes(movie, id);
    return font && font->type != ActorTypeCode::font1 ? font : nullptr;
}

uint16_t q5_glyphResolveFont(const MovieFonts& movie, const FontName& name, bool bold, bool italic)
{
    ResourceIndexPool* const pool = q5_cacheGetResourceIndexPool(movie.cache, movie.pool_index);
    if (!pool) return 0;
    const String wanted = name.encoded(pool->swf_version > 5);
    // By place, because a font that is read now enters itself.
    for (size_t i = 0; i < pool->font_ids.size(); ++i) {
        const uint16_t id = pool->font_ids[i];
        const auto font = font_with_codes(movie, id);
        if (font && font->info->name == wanted && font->info->is_bold == bold &&
            font->info->is_italic == italic) {
            return id;
        }
    }
    return 0;
}

Shared<FontPayload> q5_glyphResolveFontContext(const MovieFonts& movie, const TextFormat& format,
                                               uint16_t field_font_id)
{
    if (!format.font) return font_for_fields(movie, field_font_id);
    if (auto font = font_with_codes(movie, format.font_id)) return font;
    return font_with_codes(movie, q5_glyphResolveFont(movie, *format.font, format.bold == true,
                                                      format.italic == true));
}

std::optional<uint16_t> q5_glyphCodeIndex(FontPayload& font, char16_t character)
{
    FontInfo& info = *font.info;
    if (info.glyph_of_code.empty()) {
        HashMap<uint16_t, uint16_t> glyphs(info.codes.size());
        for (size_t i = 0; i < info.codes.size(); ++i) glyphs.emplace(info.codes[i], uint16_t(i));
        info.glyph_of_code = std::move(glyphs);
    }
    const auto found = info.glyph_of_code.find(info.has_wide_codes ? character : character & 0xFF);
    if (found == info.glyph_of_code.end()) return std::nullopt;
    return found->second;
}

int32_t q5_glyphGetAdv(const FontPayload& font, uint16_t glyph, int32_t size)
{
    const FontInfo& info = *font.info;
    return info.has_layout ? at_size(font, info.advances[glyph], size) : size / fineness_of(font);
}

int32_t ascent_of(const FontPayload& font, int32_t size)
{
    const FontInfo& info = *font.info;
    return info.has_layout ? at_size(font, info.ascent, size) : size / 2 / fineness_of(font);
}

int32_t descent_of(const FontPayload& font, int32_t size)
{
    const FontInfo& info = *font.info;
    return info.has_layout ? at_size(font, info.descent, size) : size / 2 / fineness_of(font);
}
