// DefineButton in its two forms, and the tags that bring a button its colours and sounds.

#include "content/characters/button_payload.h"
#include "content/library/resource_cache.h"
#include "content/tags/record_readers.h"
#include "content/tags/sound_tags.h"
#include "content/upward_calls.h"

namespace {

// A record byte of 49 is 32 + 16 + 1: state bit 1, filters and a blend mode.
enum RecordFlags : uint8_t { kStates = 15, kHasFilters = 16, kHasBlendMode = 32 };

// The button keeps none of this data, but it must be consumed, filters before blend mode, or the
// next record would start at the wrong byte.
void skip_effects(ContentInputStream& stream, uint8_t flags)
{
    if (flags & kHasFilters) q5_parserSkipFilterList(stream, q5a_cisReadByte(stream));
    if (flags & kHasBlendMode) q5a_cisReadByte(stream);
}

// False when the tag ends before the records do.
bool read_records(const TagParser& parser, ContentInputStream& stream, const Tag& tag,
                  ButtonPayload& button)
{
    constexpr uint8_t first_with_effects = 8;
    const bool is_second_form = button.type == ActorTypeCode::button2;
    const uint8_t version = q5_cacheGetSWFVersion(parser.cache, parser.pool_index);
    while (bytes_left(stream, tag) > 0) {
        const uint8_t flags = q5a_cisReadByte(stream);
        if (flags == 0) return true;

        ButtonRecord& record = button.records.emplace_back();
        record.states = flags & kStates;
        if (is_second_form && record.states == 0) continue;
        record.character_id = q5a_cisReadWord(stream);
        record.depth = q5a_cisReadWord(stream);
        q5_parserReadMatrix(stream, record.matrix);
        // Only the second form has a colour transform inside the record. A button of the first
        // form can get its transforms later, through q5_parserResButtonCxform.
        if (is_second_form) q5_parserReadCxFormAlpha(stream, record.color_transform);
        // For the second form the two effect bits count only from version 8 on; in an older movie
        // nothing is skipped for them. The first form goes by the bits alone.
        if (!is_second_form || version >= first_with_effects) skip_effects(stream, flags);
    }
    return false;
}

// `code` has its end byte still.
void add_action(ClipActionBlock& actions, uint32_t events, uint8_t key_code,
                std::span<const uint8_t> code, bool has_utf8)
{
    // The span must hold at least one byte, since the size less one would wrap round for an empty
    // span. Both callers test for that first.
    actions.entries.push_back(
        {events, key_code, make_code_block(code.first(code.size() - 1), has_utf8)});
    actions.all_event_flags |= events;
}

// Each condition begins with its size, the last one with 0. False when they do not fit the tag.
bool read_conditions(ContentInputStream& stream, const Tag& tag, ClipActionBlock& actions)
{
    constexpr int64_t head_size = 4;
    constexpr int key_shift = 9;
    while (bytes_left(stream, tag) > 0) {
        const uint16_t size = q5a_cisReadWord(stream);
        const uint16_t condition = q5a_cisReadWord(stream);
        // The size counts its own two bytes and the two of the condition, so 10 leaves 6 bytes of
        // code. With 0 the code takes all that remains in the tag. Sizes from 1 to 4 leave nothing
        // for the end byte, and the next test refuses them.
        const int64_t code_size = size == 0 ? bytes_left(stream, tag) : size - head_size;
        if (code_size < 1 || code_size > bytes_left(stream, tag)) return false;
        // The key sits in the upper seven bits, above nine bits of events: a condition of 6657,
        // which is 13 * 512 + 1, gives key 13 and event bit 1.
        add_action(actions, q5_eventProcess_Util_ConvertEventFlag(condition),
                   uint8_t(condition >> key_shift), TagBytes(stream, code_size).span(),
                   stream.has_utf8);
        if (size == 0) break;
    }
    return true;
}

}  // namespace

int32_t q5_parserResButton(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const uint16_t id = q5a_cisReadWord(stream);
    if (q5_parserResource(parser, tag, id, ActorTypeCode::button1)) return kSuccess;

    const auto button = make_character<ButtonPayload>(ActorTypeCode::button1);
    if (!read_records(parser, stream, tag, *button)) return kMalformedData;
    const TagBytes code(stream, bytes_left(stream, tag));
    // Code that starts with its end byte does nothing, so it gets no entry. Other code becomes the
    // single entry of the button and runs on release.
    if (!code.span().empty() && code.span().front() != 0) {
        add_action(button->actions, ClipEventFlags::release, 0, code.span(), stream.has_utf8);
    }
    return enter_definition(parser, stream, tag, id, as_character(button));
}

int32_t q5_parserResButton2(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const uint16_t id = q5a_cisReadWord(stream);
    if (q5_parserResource(parser, tag, id, ActorTypeCode::button2)) return kSuccess;

    const auto button = make_character<ButtonPayload>(ActorTypeCode::button2);
    button->track_as_menu = q5a_cisReadByte(stream) & 1;
    // This word only tells whether conditions follow. It is not used for seeking: they are read
    // from where read_records stops.
    const bool has_actions = q5a_cisReadWord(stream) != 0;
    if (!read_records(parser, stream, tag, *button)) return kMalformedData;
    if (has_actions && !read_conditions(stream, tag, button->actions)) return kMalformedData;
    return enter_definition(parser, stream, tag, id, as_character(button));
}

int32_t q5_parserResButtonCxform(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const uint16_t id = q5a_cisReadWord(stream);
    const auto button = q5_cacheGetResource<ButtonPayload>(parser.cache, id, parser.pool_index);
    if (!button) return kFailure;
    if (button->color_transforms) return kSuccess;

    // Many movies give a single transform for all records: the last one serves those that are left.
    auto transforms = make_shared_value<Vector<vcolor_transform>>(button->records.size());
    vcolor_transform last;
    for (vcolor_transform& transform : *transforms) {
        if (bytes_left(stream, tag) > 0) q5_parserReadCxForm(stream, last);
        transform = last;
    }
    // The reads above are not checked one by one. Going past the tag shows here as a negative
    // rest, before the button or its index entry is changed.
    if (bytes_left(stream, tag) < 0) return kMalformedData;

    ResourceIndex& entry = *q5_cacheGetResourceIndex(parser.cache, id, parser.pool_index);
    button->color_transforms = entry.button_color_transforms = transforms;
    return kSuccess;
}

int32_t q5_parserResButtonSound(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const uint16_t id = q5a_cisReadWord(stream);
    const auto button = q5_cacheGetResource<ButtonPayload>(parser.cache, id, parser.pool_index);
    if (!button) return kFailure;
    if (button->sounds) return kSuccess;

    auto sounds = make_shared_value<ButtonSounds>();
    for (ButtonSound& sound : sounds->transitions) {
        sound.sound_id = q5a_cisReadWord(stream);
        // An id of 0 has no sound info behind it; reading one would eat the id of the next
        // transition.
        if (sound.sound_id != 0) sound.info = q5_parserSoundInfo(stream, q5a_cisReadByte(stream));
    }
    if (bytes_left(stream, tag) < 0) return kMalformedData;

    ResourceIndex& entry = *q5_cacheGetResourceIndex(parser.cache, id, parser.pool_index);
    button->sounds = entry.button_sounds = sounds;
    return kSuccess;
}
