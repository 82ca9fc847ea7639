/*
 * Recognises a picture file by its first bytes and turns it into pixels that GL can take. Callers
 * first get a J3ImageInfo from J3a_GetImageSize, then pass it with the same file to
 * J3a_DecodeImage. Both go through kReaders, which pairs a signature with one function for the
 * facts and one for the pixels. The pixel functions rely on checks made by the info functions,
 * such as that the file holds a whole header. The result may point into the file or into `room`,
 * so both must stay unchanged while it is in use.
 */
#include "j3/files/encoded_image.h"

#include <algorithm>
#include <string_view>

#include "base/byte_order.h"
#include "content/images/jpeg_decoder.h"
#include "content/images/png_decoder.h"
#include "content/images/raw_image.h"
#include "j3/files/texture_container.h"

namespace {

using Bytes = std::span<const uint8_t>;
using Info = std::optional<J3ImageInfo>;

// Uncompressed true colour, without a colour map, an identifier or an origin.
constexpr std::string_view kTgaSignature("\0\0\2\0\0\0\0\0\0\0\0\0", 12);
constexpr size_t kTgaHeaderSize = 18;
constexpr size_t kRawHeaderSize = 8;

int32_t depth_of(const J3ImageInfo& info) { return 8 * bytes_per_pixel(info.format); }

Info jpeg_info(Bytes file)
{
    const std::optional<QjvSize> size = q5a_getQjvSize(file, 24);
    if (!size) return {};
    return {{J3ImageKind::jpeg, J3PixelFormat::rgb, saturate<int32_t>(size->width),
             saturate<int32_t>(size->height)}};
}

Bytes jpeg_pixels(Bytes file, const J3ImageInfo& info, Vector<uint8_t>& room)
{
    room.resize(info.size_in_bytes());
    // No bytes are fewer than the size asked for, so J3a_DecodeImage then gives none.
    return q5a_decodeQjv(file, depth_of(info), room) ? Bytes(room) : Bytes();
}

Info png_info(Bytes file)
{
    const std::optional<ImageInfo> png = q5a_getPNGInfo(file);
    if (!png) return {};
    return {{J3ImageKind::png, png->has_alpha ? J3PixelFormat::rgba : J3PixelFormat::rgb,
             png->width, png->height}};
}

Bytes png_pixels(Bytes file, const J3ImageInfo& info, Vector<uint8_t>& room)
{
    room.resize(info.size_in_bytes());
    q5a_decodePNG(file, depth_of(info), room);
    // Full size however many rows were decoded, so a picture cut short passes the length check in
    // J3a_DecodeImage.
    return room;
}

Info tga_info(Bytes file)
{
    // Byte 16 is the number of bits per pixel. 16, 24 and 32 lead to a format; 40 passes here but
    // gets the format none, which J3a_GetImageSize refuses.
    if (file.size() < kTgaHeaderSize || file[16] % 8 != 0 || file[16] < 16) return {};
    const auto width = int32_t(read_little_endian(file.subspan(12, 2)));
    const auto height = int32_t(read_little_endian(file.subspan(14, 2)));
    return {{J3ImageKind::tga, format_of_pixel_size(file[16] / 8), width, height}};
}

// The file has the bottom row first, and blue before red.
Bytes tga_pixels(Bytes file, const J3ImageInfo& info, Vector<uint8_t>& room)
{
    const Bytes stored = file.subspan(kTgaHeaderSize);
    // Data that is too short goes back as it is for J3a_DecodeImage to refuse; the copying below
    // would read past its end.
    if (info.format == J3PixelFormat::rgb565 || stored.size() < info.size_in_bytes()) return stored;

    const size_t pixel_size = size_t(bytes_per_pixel(info.format));
    const size_t row_size = size_t(info.width) * pixel_size;
    room.resize(info.size_in_bytes());
    for (size_t row = 0; row < room.size(); row += row_size) {
        // Turns the rows over. With 3 rows of 6 bytes, room.size() is 18, and the rows at 0, 6 and
        // 12 come from 12, 6 and 0.
        std::copy_n(&stored[room.size() - row_size - row], row_size, &room[row]);
    }
    // Swaps the first and third byte of a pixel; the alpha of a 4-byte pixel stays in place. Only
    // 3 and 4 byte pixels get here, so i + 2 is in range.
    for (size_t i = 0; i < room.size(); i += pixel_size) std::swap(room[i], room[i + 2]);
    return room;
}

Info raw_info(Bytes file)
{
    constexpr J3PixelFormat kFormats[] = {J3PixelFormat::none, J3PixelFormat::rgb565,
                                          J3PixelFormat::none, J3PixelFormat::rgba,
                                          J3PixelFormat::rgb};
    const std::optional<RawImageHeader> header = read_raw_header(file);
    if (!header) return {};
    // Raw pictures with alpha are taken as already multiplied by it.
    return {{.kind = J3ImageKind::raw,
             .format = kFormats[header->format],
             .width = header->width,
             .height = header->height,
             .is_premultiplied = header->has_alpha}};
}

Bytes raw_pixels(Bytes file, const J3ImageInfo&, Vector<uint8_t>&)
{
    return file.subspan(kRawHeaderSize);
}

struct ImageReader {
    J3ImageKind kind;
    std::string_view signature;
    Info (*info)(Bytes file);
    Bytes (*pixels)(Bytes file, const J3ImageInfo& info, Vector<uint8_t>& room);  // may be too few
};

// The signatures differ in their first byte, so the order does not matter. J3a_DecodeImage looks a
// reader up by kind and does not check that it found one, so a kind that an info function can
// return needs an entry here.
constexpr ImageReader kReaders[] = {
    {J3ImageKind::jpeg, "\xFF\xD8", jpeg_info, jpeg_pixels},
    {J3ImageKind::png, "\x89P", png_info, png_pixels},
    {J3ImageKind::tga, kTgaSignature, tga_info, tga_pixels},
    {J3ImageKind::raw, "WR", raw_info, raw_pixels},
    {J3ImageKind::container, "J3I ", J3t_GetInfo, J3t_Decode},
};

}  // namespace

J3PixelFormat format_of_pixel_size(int32_t bytes)
{
    constexpr J3PixelFormat kFormats[] = {J3PixelFormat::alpha, J3PixelFormat::rgb565,
                                          J3PixelFormat::rgb, J3PixelFormat::rgba};
    // 3 bytes give kFormats[2], which is rgb.
    return 1 <= bytes && bytes <= 4 ? kFormats[bytes - 1] : J3PixelFormat::none;
}

std::optional<J3ImageInfo> J3a_GetImageSize(std::span<const uint8_t> file)
{
    const std::string_view start(reinterpret_cast<const char*>(file.data()), file.size());
    for (const ImageReader& reader : kReaders) {
        if (!start.starts_with(reader.signature)) continue;
        const Info info = reader.info(file);
        const bool can_be_shown = info && info->format != J3PixelFormat::none &&
                                  is_texture_size(info->width, info->height);
        // The first signature that fits decides; no other reader is tried when its info is missing
        // or unusable.
        return can_be_shown ? info : std::nullopt;
    }
    return {};
}

std::optional<J3Pixels> J3a_DecodeImage(std::span<const uint8_t> file, const J3ImageInfo& info,
                                        Vector<uint8_t>& room)
{
    Bytes bytes =
        std::ranges::find(kReaders, info.kind, &ImageReader::kind)->pixels(file, info, room);
    if (bytes.size() < info.size_in_bytes()) return {};
    // Drops what follows the pixels, such as data at the end of a TGA file.
    bytes = bytes.first(info.size_in_bytes());

    // GL reads 565 pixels as 16-bit numbers.
    if (info.format == J3PixelFormat::rgb565 &&
        reinterpret_cast<uintptr_t>(bytes.data()) % 2 != 0) {
        // The copy is complete before it replaces `room`, which matters because `bytes` may point
        // into the old contents.
        room = Vector<uint8_t>(bytes.begin(), bytes.end());
        bytes = room;
    }
    return J3Pixels{info.format, info.width, info.height, bytes, info.is_premultiplied};
}
