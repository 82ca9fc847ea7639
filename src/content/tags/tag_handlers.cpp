/*
 * Finds the bounds of each tag and settles what becomes of a definition. A handler reads an id,
 * asks q5_parserResource whether to go on, builds its character and hands it to enter_definition.
 * What is left of a tag is measured against the end that read_tag_header computed.
 */
#include "content/tags/tag_handlers.h"

#include "content/library/resource_cache.h"
#include "content/tags/record_readers.h"

Tag read_tag_header(ContentInputStream& stream)
{
    constexpr uint8_t long_length_follows = 63;
    Tag tag;
    tag.position = q5a_cisGetCurPos(stream);
    uint8_t short_length = 0;
    tag.code = q5_parserGetRecHeader(stream, short_length);
    const bool is_long = short_length == long_length_follows && tag.code != kEndTag;
    const int64_t length = is_long ? q5a_cisReadDWord(stream) : short_length;
    // A length that leads beyond the stream is cut here, which keeps the end a position that can
    // be sought.
    tag.end = std::min(q5a_cisGetCurPos(stream) + length, q5a_cisGetEnd(stream));
    return tag;
}

Tag read_next_header(ContentInputStream& stream, const Tag& tag)
{
    q5a_cisSeek(stream, tag.end);
    return read_tag_header(stream);
}

Vector<uint8_t> read_rest(ContentInputStream& stream, const Tag& tag)
{
    // Without the lower bound, a tag that was read too far would give a huge size_t.
    Vector<uint8_t> bytes(size_t(std::max<int64_t>(bytes_left(stream, tag), 0)));
    q5a_cisRead(stream, bytes.data(), bytes.size());
    return bytes;
}

TagBytes::TagBytes(ContentInputStream& stream, int64_t size)
{
    if (size <= 0) return;
    const std::span<const uint8_t> memory = q5a_cisGetCurrentPointer(stream);
    if (size <= std::ssize(memory)) {
        bytes_ = memory.first(size_t(size));
        q5a_cisSeek(stream, size, SeekOrigin::current);
    } else {
        copy_.resize(size_t(size));
        q5a_cisRead(stream, copy_.data(), copy_.size());
        // Points into the member copy_, so a copied object would look into the bytes of another.
        bytes_ = copy_;
    }
}

// ---- What definitions share

Shared<SpritePayload> movie_being_read(const TagParser& parser)
{
    if (parser.imported_movie) return parser.imported_movie;
    return q5_cacheGetResourceIndexPool(parser.cache, parser.pool_index)->main_timeline;
}

uint16_t read_character_id(const TagParser& parser, ContentInputStream& stream)
{
    // Read in either case, so that the stream moves behind it.
    const uint16_t id_in_tag = q5a_cisReadWord(stream);
    return parser.imported_movie ? parser.id_override : id_in_tag;
}

bool q5_parserResource(TagParser& parser, const Tag& tag, uint16_t id, ActorTypeCode type)
{
    if (q5_cacheCheckResource(parser.cache, id, parser.pool_index)) return true;
    const bool is_read_when_needed = is_shape(type) || is_bitmap(type);
    // Shapes and bitmaps are only noted unless load_now is set; other kinds are noted only when
    // is_replay_elsewhere is set too.
    if (parser.load_now || !(is_read_when_needed || parser.is_replay_elsewhere)) return false;
    q5_cacheSetResourceIdxOnly(parser.cache, id, parser.pool_index, type, tag.position);
    return true;
}

int32_t enter_definition(TagParser& parser, const ContentInputStream& stream, const Tag& tag,
                         uint16_t id, Shared<Character> character)
{
    // Checked first, so a character read from beyond its tag does not get into the cache.
    if (bytes_left(stream, tag) < 0) return kMalformedData;
    enter_character(parser.cache, id, parser.pool_index, std::move(character), tag.position);
    return kSuccess;
}
