/*
 * Reads an image file made of a short head, tagged header fields and a payload. J3t_GetInfo gives
 * the size and format; its result then goes into J3t_Decode, which reads the header anew to find
 * the payload and expands a palette, inflates or passes the bytes through. Fields that run out of
 * bytes set a mark, which is tested once the header has been read.
 */
#include "j3/files/texture_container.h"

#include <algorithm>

#include "base/byte_order.h"
#include "content/inflate/zlib_stream.h"

namespace {

using Bytes = std::span<const uint8_t>;

// A tag is one byte; how many bytes follow it is settled by its case in read_field.
enum Tag : uint8_t {
    kUnusedWord = 0x83,
    kPixelSize = 0x84,
    kUnusedByte = 0x85,
    kSize = 0x86,
    kSpriteSheet = 0x87,
    kIsDeflated = 0x88,
    kFrameRecords = 0x89,  // only right behind a sprite sheet
    kHasPalette = 0x8A,
};

constexpr size_t kSignatureSize = 4;
// Has 64 bits so that the product with a 32-bit frame count cannot wrap: 268435456 frames would
// give 0 in 32 bits.
constexpr uint64_t kFrameRecordSize = 16;
constexpr size_t kPaletteEntries = 256;

// Gives zeros behind the end, and remembers that it has.
struct Fields {
    Bytes rest;
    bool is_cut = false;

    Bytes take(uint64_t size)
    {
        // Asking for 4 bytes with 3 left gives those 3 and sets the mark, which then stays set.
        if (size > rest.size()) is_cut = true;
        const Bytes taken = rest.first(size_t(std::min<uint64_t>(size, rest.size())));
        rest = rest.subspan(taken.size());
        return taken;
    }

    uint32_t number(size_t size) { return read_little_endian(take(size)); }
};

struct J3ImageHeader {
    J3ImageInfo info = {J3ImageKind::container};
    bool is_deflated = false;
    Bytes payload;  // all that follows the header
};

J3SpriteSheet read_sprite_sheet(Fields& fields)
{
    const uint32_t frame_count = fields.number(4), columns = fields.number(4),
                   rows = fields.number(4);
    // Looks at the next byte without taking it, since it may be the tag of another field. The
    // records are passed over: 3 frames skip 49 bytes, with the tag.
    if (!fields.rest.empty() && fields.rest[0] == kFrameRecords) {
        fields.take(1 + frame_count * kFrameRecordSize);
    }
    const auto at_least_one = [](uint32_t n) { return std::max(saturate<int32_t>(n), 1); };
    return {at_least_one(frame_count), at_least_one(columns), at_least_one(rows)};
}

void read_field(Fields& fields, J3ImageHeader& header)
{
    J3ImageInfo& info = header.info;
    // An unknown tag takes just its own byte, and the next byte is read as a tag. As each call
    // takes at least one, the loop over the header ends.
    switch (fields.number(1)) {
        case kUnusedWord:
            fields.take(4);
            break;
        case kUnusedByte:
            fields.take(1);
            break;
        case kPixelSize:
            info.format = format_of_pixel_size(int32_t(fields.number(1)));
            break;
        case kSpriteSheet:
            info.sheet = read_sprite_sheet(fields);
            break;
        case kIsDeflated:
            header.is_deflated = fields.number(1) != 0;
            break;
        case kHasPalette:
            info.has_palette = fields.number(1) != 0;
            break;
        case kSize:
            info.width = saturate<int32_t>(fields.number(4));
            info.height = saturate<int32_t>(fields.number(4));
            break;
    }
}

std::optional<J3ImageHeader> J3t_DecodeHeader(Bytes file)
{
    Fields whole = {file};
    whole.take(kSignatureSize);
    const uint32_t header_size = whole.number(4);
    whole.take(4);  // the payload's own length: its pixels tell how many bytes they need
    Fields fields = {whole.take(header_size)};

    J3ImageHeader header;
    while (!fields.rest.empty()) read_field(fields, header);
    // `whole` is cut if the file ends before the header does, `fields` if a value crosses the
    // header's end.
    if (whole.is_cut || fields.is_cut) return {};
    if (header.info.has_palette && header.info.format == J3PixelFormat::alpha) return {};
    header.payload = whole.rest;
    return header;
}

Bytes expand_palette(Bytes payload, const J3ImageInfo& info, Vector<uint8_t>& room)
{
    const size_t pixel_size = size_t(bytes_per_pixel(info.format));
    const size_t palette_size = kPaletteEntries * pixel_size;
    const size_t count = size_t(info.width) * size_t(info.height);
    // With 4 bytes a pixel, 64 x 32 pixels need 1024 bytes of palette and 2048 of entries. An
    // entry is one byte and so stays within the 256 colours.
    if (payload.size() < palette_size + count) return {};

    room.resize(info.size_in_bytes());
    for (size_t i = 0; i < count; ++i) {
        const uint8_t entry = payload[palette_size + i];
        std::copy_n(&payload[entry * pixel_size], pixel_size, &room[i * pixel_size]);
    }
    return room;
}

Bytes J3t_Uncompress(Bytes payload, const J3ImageInfo& info, Vector<uint8_t>& room)
{
    // Zeros stand where a stream that ends early has written nothing.
    room.assign(info.size_in_bytes(), 0);
    return inflate_whole(payload, room).size > 0 ? Bytes(room) : Bytes();
}

}  // namespace

std::optional<J3ImageInfo> J3t_GetInfo(std::span<const uint8_t> file)
{
    const std::optional<J3ImageHeader> header = J3t_DecodeHeader(file);
    if (!header) return {};
    return header->info;
}

std::span<const uint8_t> J3t_Decode(std::span<const uint8_t> file, const J3ImageInfo& info,
                                    Vector<uint8_t>& room)
{
    const std::optional<J3ImageHeader> header = J3t_DecodeHeader(file);
    if (!header) return {};
    if (info.has_palette) return expand_palette(header->payload, info, room);
    // Without deflation the result is a view into `file`, else into `room`, so both must live as
    // long as the pixels are used.
    return header->is_deflated ? J3t_Uncompress(header->payload, info, room) : header->payload;
}
