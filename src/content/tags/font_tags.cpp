// DefineFont in its three forms, and DefineFontInfo, which names a font of the first.
//
// Only the places of the glyphs are noted here. Whether an outline is sound shows when a text asks
// for it.

#include "content/characters/font_payload.h"
#include "content/library/resource_cache.h"
#include "content/tags/shape_records.h"
#include "content/tags/tag_handlers.h"

namespace {

// Of DefineFont2 and DefineFont3.
enum FontFlags : uint8_t {
    kIsBold = 1,
    kIsItalic = 2,
    kHasWideCodes = 4,
    kHasWideOffsets = 8,
    kHasLayout = 128,
};

Shared<FontPayload> make_font(const TagParser& parser, const Tag& tag, ActorTypeCode type)
{
    const auto font = make_character<FontPayload>(type);
    font->movie = movie_being_read(parser);
    font->glyphs_end = tag.end;
    return font;
}

// A name stands behind its length, which may count a closing NUL.
String read_name(ContentInputStream& stream)
{
    const uint8_t length = q5a_cisReadByte(stream);
    const int64_t end = q5a_cisGetCurPos(stream) + length;
    String name = q5a_cisReadString(stream, end);
    q5a_cisSeek(stream, end);
    return name;
}

uint32_t read_offset(ContentInputStream& stream, bool is_wide)
{
    return is_wide ? q5a_cisReadDWord(stream) : q5a_cisReadWord(stream);
}

// False when the table does not fit into the tag.
bool read_glyph_places(ContentInputStream& stream, const Tag& tag, FontPayload& font,
                       uint16_t count, bool is_wide)
{
    if (count * (is_wide ? 4 : 2) > bytes_left(stream, tag)) return false;
    const int64_t table = q5a_cisGetCurPos(stream);
    font.glyphs.resize(count);
    for (FontGlyph& glyph : font.glyphs) glyph.position = table + read_offset(stream, is_wide);
    return true;
}

// False when the tag ends in one of them.
bool skip_glyphs(ContentInputStream& stream, const Tag& tag, size_t count)
{
    for (; count > 0; --count) {
        ShapeRecords records(stream, tag.end);
        for (auto step = records.next(); step != ShapeRecords::Step::end; step = records.next()) {
            if (step == ShapeRecords::Step::cut) return false;
        }
    }
    return true;
}

// The stream stands at the first glyph. The codes are where the tag says, if that can be so; else
// the glyphs are walked through. False when they have no end.
bool go_to_codes(ContentInputStream& stream, const Tag& tag, const FontPayload& font,
                 int64_t declared_position)
{
    const bool is_credible = !font.glyphs.empty() &&
                             declared_position > font.glyphs.back().position &&
                             declared_position < tag.end;
    if (!is_credible) return skip_glyphs(stream, tag, font.glyphs.size());
    q5a_cisSeek(stream, declared_position);
    return true;
}

void read_codes(ContentInputStream& stream, FontInfo& info)
{
    for (uint16_t& code : info.codes) {
        code = info.has_wide_codes ? q5a_cisReadWord(stream) : q5a_cisReadByte(stream);
    }
}

// Bounds and kerning follow, which the engine does not use.
void read_layout(ContentInputStream& stream, FontInfo& info)
{
    info.has_layout = true;
    info.ascent = int16_t(q5a_cisReadWord(stream));
    info.descent = int16_t(q5a_cisReadWord(stream));
    info.leading = int16_t(q5a_cisReadWord(stream));
    info.advances.resize(info.codes.size());
    for (int16_t& advance : info.advances) advance = int16_t(q5a_cisReadWord(stream));
}

// All behind the id of a DefineFont2 or DefineFont3. False when the tag ends in its offsets.
bool read_named_font(ContentInputStream& stream, const Tag& tag, FontPayload& font)
{
    font.info = make_shared_value<FontInfo>();
    FontInfo& info = *font.info;
    const uint8_t flags = q5a_cisReadByte(stream);
    info.is_bold = flags & kIsBold;
    info.is_italic = flags & kIsItalic;
    info.has_wide_codes = flags & kHasWideCodes;
    info.language = q5a_cisReadByte(stream);
    info.name = read_name(stream);
    const uint16_t count = q5a_cisReadWord(stream);
    const bool is_device_font = bytes_left(stream, tag) == 0;
    if (is_device_font) return true;

    const int64_t table = q5a_cisGetCurPos(stream);
    if (!read_glyph_places(stream, tag, font, count, flags & kHasWideOffsets)) return false;
    info.codes.resize(count);
    if (!go_to_codes(stream, tag, font, table + read_offset(stream, flags & kHasWideOffsets))) {
        // Static texts can still use the glyphs that are whole.
        q5a_cisSeek(stream, tag.end);
        return true;
    }
    read_codes(stream, info);
    if (flags & kHasLayout) read_layout(stream, info);
    return true;
}

int32_t define_named_font(TagParser& parser, ContentInputStream& stream, const Tag& tag,
                          ActorTypeCode type)
{
    const uint16_t id = read_character_id(parser, stream);
    const bool is_listed = q5_cacheGetResourceType(parser.cache, id, parser.pool_index) == type;
    if (!q5_parserResource(parser, tag, id, type)) {
        const auto font = make_font(parser, tag, type);
        if (!read_named_font(stream, tag, *font)) return kMalformedData;
        const int32_t result = enter_definition(parser, stream, tag, id, as_character(font));
        if (result < 0) return result;
    }
    if (!is_listed) q5_cacheAddDefineFontList(parser.cache, id, parser.pool_index);
    return kSuccess;
}

}  // namespace

int32_t q5_parserResFont(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const uint16_t id = read_character_id(parser, stream);
    if (q5_parserResource(parser, tag, id, ActorTypeCode::font1)) return kSuccess;

    const auto font = make_font(parser, tag, ActorTypeCode::font1);
    if (bytes_left(stream, tag) > 0) {
        // The first glyph stands right behind the offsets, which tells their number.
        const int64_t table = q5a_cisGetCurPos(stream);
        const uint16_t count = q5a_cisReadWord(stream) / 2;
        q5a_cisSeek(stream, table);
        if (!read_glyph_places(stream, tag, *font, count, false)) return kMalformedData;
    }
    return enter_definition(parser, stream, tag, id, as_character(font));
}

int32_t q5_parserResFont2(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    return define_named_font(parser, stream, tag, ActorTypeCode::font2);
}

int32_t q5_parserResFont3(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    return define_named_font(parser, stream, tag, ActorTypeCode::font3);
}

int32_t q5_parserResFontInfo(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    enum : uint8_t { has_wide_codes = 1, is_bold = 2, is_italic = 4 };
    const uint16_t id = q5a_cisReadWord(stream);
    const auto font = q5_cacheGetResource<FontPayload>(parser.cache, id, parser.pool_index);
    if (!font || font->info) return kSuccess;

    auto info = make_shared_value<FontInfo>();
    info->name = read_name(stream);
    const uint8_t flags = q5a_cisReadByte(stream);
    info->has_wide_codes = flags & has_wide_codes;
    info->is_bold = flags & is_bold;
    info->is_italic = flags & is_italic;
    if (tag.code == kDefineFontInfo2Tag) info->language = q5a_cisReadByte(stream);
    info->codes.resize(font->glyphs.size());
    read_codes(stream, *info);
    if (bytes_left(stream, tag) < 0) return kMalformedData;

    font->info = q5_cacheGetResourceIndex(parser.cache, id, parser.pool_index)->font_info = info;
    return kSuccess;
}
