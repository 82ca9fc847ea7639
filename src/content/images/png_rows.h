// The rows of a PNG, from filtered bytes to pixels.
//
// Rows come in the order of the file, each behind the number of its filter: those of the picture,
// or those of seven smaller pictures whose pixels are spread over it (interlacing). They are taken
// while the data inflates. Samples of 16 bits count with their higher byte only.

#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "base/memory.h"
#include "content/inflate/ring_buffer.h"

enum class PngColour : uint8_t { grey = 0, rgb = 2, palette = 3, grey_alpha = 4, rgba = 6 };

struct PngHeader {
    uint32_t width = 0;  // 1 to 65535, like the height
    uint32_t height = 0;
    uint8_t bit_depth = 8;  // of a sample
    PngColour colour = PngColour::grey;
    bool is_interlaced = false;
};

// Whether the format knows this colour type, and with this depth.
bool q5_png_checkImageType(uint8_t colour_type, uint8_t bit_depth);

struct PngPixel {
    uint8_t red = 0;
    uint8_t green = 0;
    uint8_t blue = 0;
    uint8_t alpha = 255;
};

using PngPalette = std::array<PngPixel, 256>;

// The bytes of a decoded pixel; 0 when there is no such output depth.
//
//  depth   grey, rgb, palette   with alpha
//  16      565                  A, 565
//  24      R, G, B              A, R, G, B
//  32      R, G, B, A           R, G, B, A
size_t png_pixel_size(PngColour colour, int output_depth);

// Where the picture stands.
struct PngRows {
    // The target has room for the whole picture. It is cleared, for the rows that do not come.
    PngRows(const PngHeader& header, int output_depth, std::span<uint8_t> target);

    PngHeader header;
    PngPalette palette;  // black where the file has no entry
    int output_depth;
    uint8_t* target;

    size_t pass = 0;  // of those in q5_g_pass
    uint32_t pass_width = 0;
    uint32_t pass_height = 0;
    uint32_t next_row = 0;  // of the pass
    size_t row_bytes = 0;   // without the number of the filter
    bool is_finished = false;

    // Both begin with the zeros that stand left of a row.
    Vector<uint8_t> row;
    Vector<uint8_t> row_above;
    Vector<uint8_t> samples;  // the row with one byte for each

    Vector<uint8_t> clear_pixel;  // of set_clear_colour, as it stands in `row` or in `samples`
};

// Pictures without alpha can have one colour that is transparent. It shows at a depth of 32 bits.
bool can_have_clear_colour(PngColour colour);
// From two bytes for each sample. With fewer there is no such colour.
void set_clear_colour(PngRows& rows, std::span<const uint8_t> colour);

// The longest row of the picture, with the number of its filter.
size_t png_longest_row(const PngHeader& header);

// Takes all whole rows from the ring. Behind the last row of the picture, and from a row with an
// unknown filter on, it takes everything and drops it.
void q5_PNG_recover(PngRows& rows, RingBuffer& filtered);

// ---- The player calls none of this

// The bytes of all pixels as the file holds them, without any padding.
size_t q5_PNG_imageSize(const PngHeader& header);
