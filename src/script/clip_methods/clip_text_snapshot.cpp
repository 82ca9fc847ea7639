#include "script/clip_methods/clip_text_snapshot.h"

#include <array>
#include <optional>

#include "base/byte_strings.h"
#include "content/characters/font_payload.h"
#include "content/characters/text_payload.h"
#include "display/tree/actor.h"
#include "display/tree/movie_library.h"
#include "script/engine_record.h"
#include "text/code_page.h"

namespace {

void append_characters(String& text, const FontInfo& font, std::span<const TextGlyph> glyphs)
{
    for (const TextGlyph& glyph : glyphs) {
        if (glyph.index >= font.codes.size()) continue;
        const uint16_t code = font.codes[glyph.index];
        std::array<char, 3> bytes = {char(code)};
        text.append(bytes.data(), font.has_wide_codes ? q5_toUTF8(bytes, code) : 1);
    }
}

// Only runs that name their font count.
std::optional<String> text_of(ResourceCache& cache, const Actor& actor)
{
    String text;
    const auto payload = character_of<TextPayload>(cache, *actor.movie, actor.character_id);
    if (!payload) return text;
    for (const TextRecordEntry& record : payload->records) {
        if (!(record.flags & TextRecordEntry::has_font)) continue;
        const auto font = character_of<FontPayload>(cache, *actor.movie, record.font_id);
        if (!font || !font->info) return std::nullopt;
        append_characters(text, *font->info, payload->glyphs_of(record));
    }
    return text;
}

}  // namespace

CallResult get_text_snapshot(ScriptEngine& engine, const ScriptValue& object,
                             std::span<const ScriptValue>, ScriptValue& result)
{
    const Actor* const clip = actor_of(object);
    if (!clip) return CallResult::refused;

    auto snapshot = make_shared_value<TextSnapshot>();
    for (const Actor* child = clip->first_child; child; child = child->next) {
        if (!is_static_text(child->type)) continue;
        const std::optional<String> text = text_of(*engine.vgi.cache, *child);
        if (!text) return CallResult::refused;
        snapshot->text += up_to_nul(std::string_view(*text));
    }
    snapshot->selected.resize(snapshot->text.size());
    result = make_new_script_object(engine, ObjectType::text_snapshot);
    result.object()->native = std::move(snapshot);
    return CallResult::done;
}
