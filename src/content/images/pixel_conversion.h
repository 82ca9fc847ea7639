// Turns the pixels of lossless bitmaps and of raw pictures into those that the vector library
// takes.
//
// The source holds rows of `width` pixels, padded where its format says so; the target gets them
// packed. Conversion ends where either ends, and only whole pixels count. What the source does not
// reach stays as it was.

#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

// Two bytes, the lower one first: 5 bits of red at the top, 6 of green, 5 of blue.
inline void store_565(uint8_t* target, uint8_t red, uint8_t green, uint8_t blue)
{
    target[0] = uint8_t((green >> 2) << 5 | blue >> 3);
    target[1] = uint8_t((red >> 3) << 3 | green >> 5);
}

// Lossless bitmaps.

// Indexes of one byte, rows padded to 4 of them, into a table of R, G, B. An index beyond the table
// is black.
void q5_256colormapToRGB(std::span<const uint8_t> table, std::span<const uint8_t> indexes,
                         size_t width, std::span<uint8_t> target);

// The same with a table of R, G, B, A, to A, R, G, B. An index beyond the table is transparent.
void q5_256colormapToARGB(std::span<const uint8_t> table, std::span<const uint8_t> indexes,
                          size_t width, std::span<uint8_t> target);

// 16 bits, the higher byte first, 5 for each colour below an unused one; rows padded to 2 pixels.
// To R, G, B.
void q5_RGB15ToRaw(std::span<const uint8_t> source, size_t width, std::span<uint8_t> target);

// An unused byte, R, G, B. To R, G, B.
void q5_0RGBToRGB(std::span<const uint8_t> source, std::span<uint8_t> target);

// A, R, G, B become R, G, B, A in their own place.
void move_alpha_to_end(std::span<uint8_t> pixels);

// One byte of alpha for each pixel, which becomes the last of its 4 bytes.
void q5_RGBXaddAlphaChannel(std::span<const uint8_t> alpha, std::span<uint8_t> target);

// No premultiplied colour is above its alpha, which is the last of 4 bytes. Those that are would
// shine where their picture is transparent.
void limit_colours_to_alpha(std::span<uint8_t> pixels);

// Pictures that are too large.

// Colours that stand as they are become those that are premultiplied with their alpha, the last of
// 4 bytes.
void premultiply_colours(std::span<uint8_t> pixels);

// Makes one row of several, and of `width` pixels as many as the target has room for. Each is the
// mean of those whose place it takes. The target may begin where the rows do, or before.
void average_rows(std::span<const uint8_t> rows, size_t width, size_t pixel_size,
                  std::span<uint8_t> target);

// Raw pictures. The target has 4 bytes for each pixel, the last of them alpha.

// 16 bits, the lower byte first, rows padded to 2 pixels. They come out as B, G, R.
void q5_OglRGB15ToRaw(std::span<const uint8_t> source, size_t width, std::span<uint8_t> target);
void q5_OglRGB16ToRaw(std::span<const uint8_t> source, size_t width, std::span<uint8_t> target);

// 4 bytes, of which the last does not count.
void q5_Ogl0RGBToRGB(std::span<const uint8_t> source, std::span<uint8_t> target);

// 4 bytes as they are.
void q5_OglconvertARGB(std::span<const uint8_t> source, std::span<uint8_t> target);

// 3 bytes.
void q5_Ogl0RGB24ToRGB(std::span<const uint8_t> source, std::span<uint8_t> target);

// ---- The player calls none of this

// 4 bytes in reverse order.
void q5_convertARGB(std::span<const uint8_t> source, std::span<uint8_t> target);

// 16 bits, the higher byte first, 6 of them for green; rows padded to 2 pixels. To B, G, R and an
// untouched byte.
void q5_RGB16ToRaw(std::span<const uint8_t> source, size_t width, std::span<uint8_t> target);

// R, G, B, and one byte of alpha for each pixel from a place of its own.
void q5_RGBToARGB(std::span<const uint8_t> source, std::span<const uint8_t> alpha,
                  std::span<uint8_t> target);
