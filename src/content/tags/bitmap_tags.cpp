// The five tags that define a picture, and JPEGTables, which the oldest of them shares.
//
// A picture is decoded when somebody asks for it, straight from the movie into the pixels that go
// to the vector library.

#include "content/images/picture_upload.h"
#include "content/images/pixel_conversion.h"
#include "content/inflate/zlib_stream.h"
#include "content/library/resource_cache.h"
#include "content/tags/tag_handlers.h"

namespace {

using Bytes = std::span<const uint8_t>;

// Fills in size and pixels from the tag behind the id; kSuccess, or a negative code.
using Decoder = int32_t (*)(const TagParser&, ContentInputStream&, const Tag&, DecodedImage&);

// Data may end before the target is full, but not before its own last block.
bool inflate_rest(ContentInputStream& stream, const Tag& tag, std::span<uint8_t> target)
{
    const TagBytes data(stream, bytes_left(stream, tag));
    return inflate_whole(data.span(), target).result == ZlibResult::finished;
}

// ---- JPEG

int32_t decode_jpeg2(const TagParser&, ContentInputStream& stream, const Tag& tag,
                     DecodedImage& image)
{
    return decode_jpeg(TagBytes(stream, bytes_left(stream, tag)).span(), image);
}

int32_t decode_behind_tables(const TagParser& parser, ContentInputStream& stream, const Tag& tag,
                             DecodedImage& image)
{
    const Bytes tables = q5_cacheGetJpegTableInfo(parser.cache, parser.pool_index);
    const TagBytes own(stream, bytes_left(stream, tag));
    Vector<uint8_t> data(tables.size() + own.span().size());
    std::ranges::copy(own.span(), std::ranges::copy(tables, data.begin()).out);
    return decode_jpeg(data, image);
}

int32_t decode_jpeg3(const TagParser&, ContentInputStream& stream, const Tag& tag,
                     DecodedImage& image)
{
    const int64_t size = q5a_cisReadDWord(stream);
    if (size > bytes_left(stream, tag)) return kMalformedData;
    const int32_t result = decode_jpeg(TagBytes(stream, size).span(), image);
    if (result < 0 || !is_drawable(image)) return result;

    Vector<uint8_t> alpha(size_t{image.width} * image.height);
    if (!inflate_rest(stream, tag, alpha)) return kMalformedData;
    q5_RGBXaddAlphaChannel(alpha, image.pixels);
    return kSuccess;
}

// ---- Lossless

enum LosslessFormat : uint8_t { kIndexed = 3, kRgb15 = 4, kFourBytes = 5 };

size_t padded_row(size_t bytes) { return (bytes + 3) / 4 * 4; }

int32_t decode_indexed(ContentInputStream& stream, const Tag& tag, DecodedImage& image)
{
    const bool has_alpha = image.type == ActorTypeCode::lossless2;
    const size_t table_size = (q5a_cisReadByte(stream) + size_t{1}) * (has_alpha ? 4 : 3);
    Vector<uint8_t> stored(table_size + padded_row(image.width) * image.height);
    if (!inflate_rest(stream, tag, stored)) return kMalformedData;

    make_room_for_pixels(image);
    const auto convert = has_alpha ? q5_256colormapToARGB : q5_256colormapToRGB;
    convert(Bytes(stored).first(table_size), Bytes(stored).subspan(table_size), image.width,
            image.pixels);
    return kSuccess;
}

int32_t decode_rgb15(ContentInputStream& stream, const Tag& tag, DecodedImage& image)
{
    Vector<uint8_t> stored(padded_row(image.width * 2) * image.height);
    if (!inflate_rest(stream, tag, stored)) return kMalformedData;
    make_room_for_pixels(image);
    q5_RGB15ToRaw(stored, image.width, image.pixels);
    return kSuccess;
}

int32_t decode_four_bytes(ContentInputStream& stream, const Tag& tag, DecodedImage& image)
{
    Vector<uint8_t> stored(size_t{image.width} * image.height * 4);
    if (!inflate_rest(stream, tag, stored)) return kMalformedData;
    if (image.type == ActorTypeCode::lossless2) {
        image.pixels = std::move(stored);
    } else {
        make_room_for_pixels(image);
        q5_0RGBToRGB(stored, image.pixels);
    }
    return kSuccess;
}

int32_t decode_lossless(const TagParser&, ContentInputStream& stream, const Tag& tag,
                        DecodedImage& image)
{
    const uint8_t format = q5a_cisReadByte(stream);
    image.width = q5a_cisReadWord(stream);
    image.height = q5a_cisReadWord(stream);
    if (format < kIndexed || format > kFourBytes) return kMalformedData;
    if (!is_drawable(image)) return kSuccess;
    if (format == kIndexed) return decode_indexed(stream, tag, image);
    if (format == kFourBytes) return decode_four_bytes(stream, tag, image);
    return image.type == ActorTypeCode::lossless1 ? decode_rgb15(stream, tag, image) : kFailure;
}

int32_t decode_lossless2(const TagParser& parser, ContentInputStream& stream, const Tag& tag,
                         DecodedImage& image)
{
    const int32_t result = decode_lossless(parser, stream, tag, image);
    move_alpha_to_end(image.pixels);
    return result;
}

// ---- What all share

struct BitmapKind {
    ActorTypeCode type;
    VGImageFormat format;
    Decoder decode;
};

int32_t define_bitmap(TagParser& parser, ContentInputStream& stream, const Tag& tag,
                      const BitmapKind& kind)
{
    const uint16_t id = q5a_cisReadWord(stream);
    if (q5_parserResource(parser, tag, id, kind.type)) return kSuccess;

    DecodedImage image;
    image.type = kind.type;
    image.format = kind.format;
    const int32_t result = kind.decode(parser, stream, tag, image);
    if (result < 0) return result;
    return enter_definition(parser, stream, tag, id,
                            as_character(q5_vgPatchResourceImage(parser.cache, image)));
}

}  // namespace

int32_t q5_parserJpegTable(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    constexpr uint8_t end_of_image[] = {0xFF, 0xD9};
    if (!q5_cacheGetJpegTableInfo(parser.cache, parser.pool_index).empty()) return kSuccess;

    Vector<uint8_t> tables = read_rest(stream, tag);
    if (tables.size() >= 2 && std::ranges::equal(Bytes(tables).last(2), end_of_image)) {
        tables.resize(tables.size() - 2);
    }
    q5_cacheSetJpegTableInfo(parser.cache, parser.pool_index, std::move(tables));
    return kSuccess;
}

int32_t q5_parserResBits(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    return define_bitmap(parser, stream, tag,
                         {ActorTypeCode::bits, VG_sRGB_888_ZKI, decode_behind_tables});
}

int32_t q5_parserResJpeg2(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    return define_bitmap(parser, stream, tag,
                         {ActorTypeCode::jpeg2, VG_sRGB_888_ZKI, decode_jpeg2});
}

int32_t q5_parserResJpeg3(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    return define_bitmap(parser, stream, tag,
                         {ActorTypeCode::jpeg3, VG_sRGBA_8888_PRE, decode_jpeg3});
}

int32_t q5_parserResLossless(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    return define_bitmap(parser, stream, tag,
                         {ActorTypeCode::lossless1, VG_sRGB_888_ZKI, decode_lossless});
}

int32_t q5_parserResLossless2(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    return define_bitmap(parser, stream, tag,
                         {ActorTypeCode::lossless2, VG_sRGBA_8888_PRE, decode_lossless2});
}
