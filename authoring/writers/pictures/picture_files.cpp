/*
 * Turns pictures held as plain rows of pixels into the bytes of three kinds of file, all in
 * memory. paint_picture makes the input by asking a function for the colour of each pixel, and the
 * other public functions wrap the result in a header. They build their output by appending through
 * the two put overloads, so the order of the calls is the layout of the file. container_file
 * builds its header and payload apart, since both lengths stand before them.
 */
#include "authoring/writers/pictures/picture_files.h"

#include <zlib.h>

#include <algorithm>

namespace {

using Bytes = std::vector<uint8_t>;

// Writes the lowest `size` bytes of the value, lowest first: 0x0102 in two bytes becomes 02 01.
// Higher bytes are dropped, and `size` may be 4 at most, as wide as the value.
void put(Bytes& file, uint32_t value, int size)
{
    for (int i = 0; i < size; ++i) file.push_back(uint8_t(value >> 8 * i));
}

void put(Bytes& file, const Bytes& bytes) { file.insert(file.end(), bytes.begin(), bytes.end()); }

Bytes pixel_of(const PlainPicture& picture, size_t index)
{
    const uint8_t* const first = &picture.bytes[index * picture.pixel_size];
    return {first, first + picture.pixel_size};
}

Bytes deflate_all(const Bytes& bytes)
{
    // compressBound gives the room for the worst case. compress then puts the true length into
    // `size`, which is why the buffer is cut afterwards.
    uLongf size = compressBound(bytes.size());
    Bytes packed(size);
    compress(packed.data(), &size, bytes.data(), bytes.size());
    packed.resize(size);
    return packed;
}

Bytes palette_and_indices(const PlainPicture& picture)
{
    std::vector<Bytes> colours;
    Bytes indices;
    for (size_t i = 0; i < size_t{picture.width} * picture.height; ++i) {
        const Bytes colour = pixel_of(picture, i);
        if (std::ranges::count(colours, colour) == 0) colours.push_back(colour);
        // Colours are numbered as they first appear, so pixels A, B, A give the indices 0, 1, 0.
        // An index is one byte, hence the limit of 256 colours.
        indices.push_back(uint8_t(std::ranges::find(colours, colour) - colours.begin()));
    }
    // The table has a fixed length, with zero bytes after the last colour. For pixels of 3 bytes
    // the indices thus start at byte 768.
    colours.resize(256, Bytes(picture.pixel_size));

    Bytes payload;
    for (const Bytes& colour : colours) put(payload, colour);
    put(payload, indices);
    return payload;
}

Bytes container_header(const PlainPicture& picture, const ContainerOptions& options)
{
    Bytes header;
    const auto field = [&](uint8_t tag, std::initializer_list<uint32_t> values, int size) {
        if (options.unknown_bytes) header.push_back(0x90);
        header.push_back(tag);
        for (const uint32_t value : values) put(header, value, size);
    };
    field(0x83, {0x86868686}, 4);  // unused values that look like tags
    field(0x84, {picture.pixel_size}, 1);
    field(0x85, {0x84}, 1);
    if (const auto& sheet = options.sheet) {
        field(0x87, {sheet->frames, sheet->columns, sheet->rows}, 4);
        if (sheet->has_records) {
            header.push_back(0x89);
            // A record takes 16 bytes per frame, and its filling equals the tag of the pixel size,
            // so only a reader that skips by length gets past it.
            put(header, Bytes(16 * sheet->frames, 0x84));
        }
    }
    field(0x86, {picture.width, picture.height}, 4);
    field(0x88, {options.packing == ContainerOptions::deflated}, 1);
    field(0x8A, {options.packing == ContainerOptions::palette}, 1);
    return header;
}

}  // namespace

PlainPicture paint_picture(uint32_t width, uint32_t height, uint32_t pixel_size,
                           const std::function<uint32_t(uint32_t x, uint32_t y)>& colour_at)
{
    PlainPicture picture = {width, height, pixel_size};
    for (uint32_t i = 0; i < width * height; ++i) {
        const uint32_t colour = colour_at(i % width, i / width);
        if (pixel_size == 1) {
            put(picture.bytes, colour, 1);
        } else if (pixel_size == 2) {
            // Keeps the top 5, 6 and 5 bits of red, green and blue: 0xFF8000FF becomes 0xFC00,
            // stored as 00 FC.
            put(picture.bytes,
                (colour >> 16 & 0xF800) | (colour >> 13 & 0x7E0) | (colour >> 11 & 0x1F), 2);
        } else {
            for (uint32_t k = 0; k < pixel_size; ++k) put(picture.bytes, colour >> (24 - 8 * k), 1);
        }
    }
    return picture;
}

std::vector<uint8_t> tga_file(const PlainPicture& picture)
{
    Bytes file = {0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    put(file, picture.width, 2);
    put(file, picture.height, 2);
    // The second byte of this number is the TGA descriptor. Its zero says that the bottom row
    // comes first, so the loop below runs upwards through the picture.
    put(file, 8 * picture.pixel_size, 2);
    for (size_t y = picture.height; y-- > 0;) {
        for (size_t x = 0; x < picture.width; ++x) {
            Bytes pixel = pixel_of(picture, y * picture.width + x);
            // TGA wants blue first. Pixels of two bytes already have their order.
            if (pixel.size() >= 3) std::swap(pixel[0], pixel[2]);
            put(file, pixel);
        }
    }
    return file;
}

std::vector<uint8_t> raw_picture_file(const PlainPicture& picture)
{
    constexpr uint8_t kKindOfPixelSize[] = {0, 0, 1, 4, 3};
    Bytes file = {'W', 'R', kKindOfPixelSize[picture.pixel_size]};
    put(file, picture.width, 2);
    put(file, picture.height, 2);
    put(file, 0, 1);
    put(file, picture.bytes);
    return file;
}

std::vector<uint8_t> container_file(const PlainPicture& picture, const ContainerOptions& options)
{
    const Bytes header = container_header(picture, options);
    Bytes payload = picture.bytes;
    if (options.packing == ContainerOptions::deflated) payload = deflate_all(picture.bytes);
    if (options.packing == ContainerOptions::palette) payload = palette_and_indices(picture);

    Bytes file = {'J', '3', 'I', ' '};
    put(file, uint32_t(header.size()), 4);
    put(file, uint32_t(payload.size()), 4);
    put(file, header);
    put(file, payload);
    return file;
}
