#include "text/embedded/font_lookup.h"

#include "base/byte_strings.h"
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

uint16_t q5_glyphResolveFont(const MovieFonts& movie, const FontName& name, FontStyle style,
                             uint16_t preferred)
{
    const auto& [cache, pool] = movie;
    const String wanted = name.encoded(q5_cacheGetSWFVersion(cache, pool) > 5);
    const uint16_t exported = q5_cacheFindAsset(cache, wanted, pool);
    if (const auto font = font_for_fields(movie, exported)) {
        // A name of its own means this very font, whatever its style.
        if (!str_equal_loose(font->info->name, wanted)) return exported;
        preferred = exported;
    }
    return q5_cacheFindDefineFontList(cache, wanted, pool, style, preferred);
}

Shared<FontPayload> q5_glyphResolveFontContext(const MovieFonts& movie, const TextFormat& format,
                                               uint16_t field_font_id)
{
    const FontStyle style = {format.bold == true, format.italic == true};
    const uint16_t named =
        format.font ? q5_glyphResolveFont(movie, *format.font, style, field_font_id) : 0;
    return font_for_fields(movie, named != 0 ? named : field_font_id);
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
