#include "content/images/picture_movie.h"

#include "content/images/picture_upload.h"
#include "content/images/png_decoder.h"
#include "content/images/raw_image.h"
#include "content/library/resource_cache.h"
#include "content/shapes/curve_shapes.h"
#include "content/tags/tag_handlers.h"
#include "kernel/services.h"

namespace {

using Bytes = std::span<const uint8_t>;

bool load_jpeg(Bytes file, DecodedImage& image)
{
    image.type = ActorTypeCode::jpeg2;
    image.format = VG_sRGB_888_ZKI;
    return decode_jpeg(file, image) == 1;
}

bool q5_parserLoadImage(Bytes png, DecodedImage& image)
{
    const auto info = q5a_getPNGInfo(png);
    if (!info) return false;
    image = {ActorTypeCode::bits, info->width, info->height, VG_sRGBA_8888, {}};
    if (!is_drawable(image)) return true;
    make_room_for_pixels(image);
    return q5a_decodePNG(png, 32, image.pixels);
}

bool q5_parserResRawData(Bytes file, DecodedImage& image)
{
    const auto header = read_raw_header(file);
    if (!header) return false;
    image = {header->has_alpha ? ActorTypeCode::jpeg3 : ActorTypeCode::bits,
             header->width,
             header->height,
             header->has_alpha ? VG_sRGBA_8888_PRE : VG_sRGBA_8888,
             {}};
    if (!is_drawable(image)) return true;
    make_room_for_pixels(image);
    return decode_raw_image(file, image.pixels);
}

// None for a file that cannot be decoded.
Shared<ImagePayload> read_picture(ResourceCache& cache, ContentType kind,
                                  ContentInputStream& stream)
{
    const auto decode = kind == ContentType::jpeg  ? load_jpeg
                        : kind == ContentType::png ? q5_parserLoadImage
                                                   : q5_parserResRawData;
    q5a_cisSeek(stream, 0);
    DecodedImage image;
    if (!decode(TagBytes(stream, q5a_cisGetEnd(stream)).span(), image)) return nullptr;
    return q5_vgPatchResourceImage(cache, image);
}

}  // namespace

void q5_parserSetImage(TagParser& parser, ContentInputStream& stream)
{
    ResourceCache& cache = parser.cache;
    const uint8_t pool = parser.pool_index;
    if (!q5_cacheCheckResource(cache, kPictureId, pool)) {
        const auto picture = read_picture(cache, cache.pools[pool]->kind, stream);
        if (!picture) {
            q5a_knlReportError(ErrorCode::malformed_data, "Image Parsing Error");
            return;
        }
        enter_character(cache, kPictureId, pool, as_character(picture), 0);
    }
    if (q5_cacheCheckResource(cache, kPictureShapeId, pool)) return;

    const auto picture = q5_cacheGetResource<ImagePayload>(cache, kPictureId, pool);
    const BitmapFill fill = {.picture = picture, .matrix = {}, .is_clipped = true};
    q5_vgPatchResourceShape(cache, describe_rectangle(fill, picture->width, picture->height),
                            kPictureShapeId, pool);
}
