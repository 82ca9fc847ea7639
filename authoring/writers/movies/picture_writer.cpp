/*
 * Turns pixels or ready JPEG data into the picture tags of a movie. A picture's body is built
 * without its number; define() takes the next character number, puts it in front and hands the tag
 * to the movie, so numbers follow the order of calls. The shared JPEG tables take no number, and
 * raw_picture_file needs no movie at all.
 */
#include "authoring/writers/movies/picture_writer.h"

#include <algorithm>

#include "authoring/writers/movies/byte_writer.h"

namespace {

enum Tag {
    kDefineBits = 6,
    kJpegTables = 8,
    kDefineBitsLossless = 20,
    kDefineBitsJpeg2 = 21,
    kDefineBitsJpeg3 = 35,
    kDefineBitsLossless2 = 36,
};

int define(MovieWriter& movie, int code, const std::vector<uint8_t>& body)
{
    const int character = movie.next_character();
    ByteWriter out;
    out.word(character);
    out.append(body);
    movie.tag(code, out.bytes);
    return character;
}

// The place of the colour, which is added if it is new.
uint32_t index_in(std::vector<uint32_t>& palette, uint32_t color)
{
    // Whole 32-bit values are compared, so colours that differ only in alpha take two places.
    const auto index = size_t(std::ranges::find(palette, color) - palette.begin());
    if (index == palette.size()) palette.push_back(color);
    return uint32_t(index);
}

void write_pixel(ByteWriter& out, uint32_t color, LosslessForm form, std::vector<uint32_t>& palette)
{
    // One unused bit and three times five bits make 16. The shifts bring the top five bits of red,
    // green and blue to the bottom: 0xFF8040 gives 31, 16 and 8.
    if (form == LosslessForm::rgb15) {
        out.bits(0, 1);
        for (const int shift : {19, 11, 3}) out.bits(color >> shift, 5);
    } else if (form == LosslessForm::rgb || form == LosslessForm::argb) {
        out.number(color >> 24, 1);
        out.rgb(color);
    } else {
        out.number(index_in(palette, color), 1);
    }
}

}  // namespace

PictureSource plain_picture(int width, int height, uint32_t color)
{
    return {width, height, std::vector<uint32_t>(size_t(width * height), color)};
}

int define_picture(MovieWriter& movie, const PictureSource& picture, LosslessForm form)
{
    const bool has_alpha = form == LosslessForm::indexed_with_alpha || form == LosslessForm::argb;
    std::vector<uint32_t> palette;
    ByteWriter rows;
    for (size_t i = 0; i < picture.pixels.size(); ++i) {
        write_pixel(rows, picture.pixels[i], form, palette);
        // Rows are padded to a multiple of 4 bytes. Testing the size of the whole buffer is
        // enough, as the rows before are padded too: three indexed pixels get one zero byte.
        const bool ends_row = (i + 1) % size_t(picture.width) == 0;
        while (ends_row && rows.bytes.size() % 4 != 0) rows.number(0, 1);
    }
    // The palette is complete only after the last pixel but is stored before the rows, hence the
    // two buffers.
    ByteWriter stored;
    for (const uint32_t color : palette) {
        stored.rgb(color);
        if (has_alpha) stored.number(color >> 24, 1);
    }
    stored.append(rows.bytes);

    ByteWriter out;
    out.number(!palette.empty() ? 3 : form == LosslessForm::rgb15 ? 4 : 5, 1);
    out.word(picture.width);
    out.word(picture.height);
    // Stored as one less, so that 256 colours fit the byte as 255.
    if (!palette.empty()) out.number(uint32_t(palette.size() - 1), 1);
    out.append(compressed(stored.bytes));
    return define(movie, has_alpha ? kDefineBitsLossless2 : kDefineBitsLossless, out.bytes);
}

int define_jpeg(MovieWriter& movie, const std::vector<uint8_t>& data)
{
    return define(movie, kDefineBitsJpeg2, data);
}

void define_jpeg_tables(MovieWriter& movie, const std::vector<uint8_t>& tables)
{
    movie.tag(kJpegTables, tables);
}

int define_jpeg_behind_tables(MovieWriter& movie, const std::vector<uint8_t>& data)
{
    return define(movie, kDefineBits, data);
}

int define_jpeg_with_alpha(MovieWriter& movie, const std::vector<uint8_t>& data,
                           const std::vector<uint8_t>& alpha)
{
    ByteWriter out;
    // The length of the JPEG data tells a reader where the compressed alpha begins.
    out.number(uint32_t(data.size()), 4);
    out.append(data);
    out.append(compressed(alpha));
    return define(movie, kDefineBitsJpeg3, out.bytes);
}

std::vector<uint8_t> raw_picture_file(const PictureSource& picture)
{
    constexpr uint8_t as_stored = 3, has_alpha = 1;
    ByteWriter out;
    out.append({'W', 'R', as_stored});
    out.word(picture.width);
    out.word(picture.height);
    out.number(has_alpha, 1);
    for (const uint32_t color : picture.pixels) out.rgba(color, int(color >> 24));
    return out.bytes;
}
