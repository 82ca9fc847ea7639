/*
 * Turns the event code of a placement into one block, which holds a mask of events and an entry
 * for each piece of code. The mask comes from the head of the list, not from the entries. A zero
 * event word ends the list, and its width depends on the movie's version, as for the other event
 * words.
 */
#include "content/tags/clip_action_reader.h"

#include "content/library/resource_cache.h"
#include "content/upward_calls.h"

namespace {

// The events have 32 bits from SWF 6 on, and 16 before.
uint32_t q5_parserReadClipEventFlags(const TagParser& parser, ContentInputStream& stream)
{
    constexpr uint8_t first_with_wide_flags = 6;
    const bool is_wide =
        q5_cacheGetSWFVersion(parser.cache, parser.pool_index) >= first_with_wide_flags;
    return is_wide ? q5a_cisReadDWord(stream) : q5a_cisReadWord(stream);
}

}  // namespace

Shared<ClipActionBlock> q5_parserReadClipActions(TagParser& parser, ContentInputStream& stream,
                                                 const Tag& tag)
{
    auto actions = make_shared_value<ClipActionBlock>();
    q5a_cisReadWord(stream);  // reserved
    actions->all_event_flags = q5_parserReadClipEventFlags(parser, stream);

    while (const uint32_t events = q5_parserReadClipEventFlags(parser, stream)) {
        const int64_t size = q5a_cisReadDWord(stream);
        if (size > bytes_left(stream, tag)) return nullptr;

        ClipActionEntry& entry = actions->entries.emplace_back();
        entry.event_flags = events;
        const bool has_key = (events & ClipEventFlags::key_press) && size > 0;
        if (has_key) entry.key_code = q5a_cisReadByte(stream);
        // The key code counts in the size: an entry of 10 bytes with a key has 9 of code.
        entry.code = make_code_block(TagBytes(stream, size - has_key).span(), stream.has_utf8);
    }
    return bytes_left(stream, tag) < 0 ? nullptr : actions;
}
