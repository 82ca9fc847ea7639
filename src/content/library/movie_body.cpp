#include "content/library/movie_body.h"

#include <algorithm>

#include "content/tags/record_readers.h"
#include "content/tags/tag_handlers.h"
#include "kernel/streams/inflate_blocks.h"

namespace {

std::optional<Vector<uint8_t>> inflate_body(std::span<const uint8_t> compressed, uint32_t& length)
{
    constexpr size_t least_room = 4096;
    InflateDecoder decoder;
    for (size_t room = std::max(credible_length(length, compressed.size()), least_room);;) {
        Vector<uint8_t> body(room);
        InflateBlock block = {.input = compressed, .output = body};
        const InflateResult result = q5a_ZLIB_DecodeBlockas(decoder, block);
        if (result == InflateResult::out_of_memory) throw std::bad_alloc();
        if (result == InflateResult::finished) {
            body.resize(block.total_output);
            if (body.size() < room / 2) body.shrink_to_fit();  // it has declared too much
            return body;
        }
        // With room left, it is the input that has ended.
        if (result != InflateResult::call_again || block.total_output < room) return std::nullopt;
        if (room > INT32_MAX / 2) throw std::bad_alloc();
        room *= 2;
        length = uint32_t(room);
    }
}

}  // namespace

FileHeader read_file_header(ContentInputStream& stream)
{
    FileHeader header;
    header.first_letter = char(q5a_cisReadByte(stream));
    header.is_own_variant = q5a_cisReadWord(stream) == ('T' | 'U' << 8);
    header.swf_version = q5a_cisReadByte(stream);
    header.length = q5a_cisReadDWord(stream);
    return header;
}

size_t credible_length(uint32_t declared_length, size_t compressed_size)
{
    constexpr uint64_t most_bytes_from_one = 1032, some_room = 64 * 1024;
    return size_t(std::min<uint64_t>(
        {declared_length, compressed_size * most_bytes_from_one + some_room, INT32_MAX}));
}

Vector<uint8_t> read_whole(ContentInputStream& stream)
{
    if (q5a_cisGetEnd(stream) > INT32_MAX) throw std::bad_alloc();
    Vector<uint8_t> bytes(size_t(q5a_cisGetEnd(stream)));
    q5a_cisSeek(stream, 0);
    q5a_cisRead(stream, bytes.data(), bytes.size());
    return bytes;
}

Shared<SpritePayload> timeline_in_memory(Vector<uint8_t> content, int64_t position)
{
    const auto timeline = make_character<SpritePayload>(ActorTypeCode::sprite);
    timeline->content = make_shared_value<Vector<uint8_t>>(std::move(content));
    timeline->stream = q5a_cisCreateFromMemory(*timeline->content, position);
    return timeline;
}

Shared<SpritePayload> open_body(Vector<uint8_t> file, FileHeader& header)
{
    if (std::ssize(file) < kFileHeaderSize) return nullptr;
    if (header.first_letter != 'C') return timeline_in_memory(std::move(file), kFileHeaderSize);
    auto body = inflate_body(std::span(file).subspan(kFileHeaderSize), header.length);
    return body ? timeline_in_memory(std::move(*body), 0) : nullptr;
}

uint16_t read_movie_header(SpritePayload& timeline, uint8_t swf_version)
{
    timeline.stream->has_utf8 = swf_version > 5;
    vrect frame;
    q5_parserReadRect(*timeline.stream, frame);
    const uint16_t frame_rate = q5a_cisReadWord(*timeline.stream);
    timeline.frame_count = read_frame_count(*timeline.stream);
    return frame_rate;
}

uint32_t read_file_attributes(ContentInputStream& stream, uint8_t swf_version)
{
    constexpr uint16_t file_attributes = 69;
    uint32_t attributes = 0;
    int64_t first_tag = q5a_cisGetCurPos(stream);
    const Tag tag = read_tag_header(stream);
    if (swf_version > 7 && tag.code == file_attributes) {
        if (bytes_left(stream, tag) >= 4) attributes = q5a_cisReadDWord(stream);
        first_tag = tag.end;
    }
    q5a_cisChangeInitPos(stream, stream.base + first_tag);
    q5a_cisSeek(stream, 0);
    return attributes;
}
