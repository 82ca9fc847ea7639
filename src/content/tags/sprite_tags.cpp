// DefineSprite, and DefineVideoStream: a video can be placed, and shows nothing.

#include "content/library/resource_cache.h"
#include "content/tags/tag_handlers.h"

namespace {

// A stream over the next `size` bytes of the movie. A movie in memory is read in place; of one in a
// file the sprite keeps its own copy, so that it plays on when the file is closed.
void open_sprite_stream(SpritePayload& sprite, const TagParser& parser, ContentInputStream& stream,
                        const Tag& tag)
{
    std::span<const uint8_t> tags = q5a_cisGetCurrentPointer(stream);
    if (stream.file) {
        sprite.content = make_shared_value<Vector<uint8_t>>(read_rest(stream, tag));
        tags = *sprite.content;
    } else {
        sprite.content = movie_being_read(parser)->content;
        tags = tags.first(size_t(bytes_left(stream, tag)));
    }
    sprite.stream = q5a_cisCreateFromMemory(tags, 0);
    sprite.stream->is_loaded_movie = stream.is_loaded_movie;
    sprite.stream->has_utf8 = stream.has_utf8;
}

}  // namespace

int32_t q5_parserResMovieClip(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const uint16_t id = read_character_id(parser, stream);
    if (q5_parserResource(parser, tag, id, ActorTypeCode::sprite)) return kSuccess;

    const auto sprite = make_character<SpritePayload>(ActorTypeCode::sprite);
    sprite->frame_count = read_frame_count(stream);
    if (bytes_left(stream, tag) < 0) return kMalformedData;
    open_sprite_stream(*sprite, parser, stream, tag);
    return enter_definition(parser, stream, tag, id, as_character(sprite));
}

int32_t q5_parserResVideoStream(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const uint16_t id = q5a_cisReadWord(stream);
    if (q5_parserResource(parser, tag, id, ActorTypeCode::video)) return kSuccess;
    return enter_definition(parser, stream, tag, id,
                            make_character<Character>(ActorTypeCode::video));
}
