// Writes PNG files of every type from plain samples, with all filters in turn.

#pragma once

#include <zlib.h>

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <initializer_list>
#include <string_view>
#include <vector>

using Bytes = std::vector<uint8_t>;

// A picture before it is encoded. `samples` needs width x height x channels entries. At depths
// below 8, a sample too big for its bits would spill into its neighbours in packed_row.
struct PngSource {
    uint32_t width = 1;
    uint32_t height = 1;
    uint8_t colour_type = 0;
    uint8_t bit_depth = 8;
    std::vector<uint16_t> samples = {};  // rows from the top, each pixel's samples side by side
    Bytes palette = {};
    Bytes alphas = {};  // of the palette; else the clear colour, in two bytes for each sample
};

// Indexed by the PNG colour type: 0 grey, 2 RGB, 3 palette, 4 grey with alpha, 6 RGB with alpha.
// Types 1 and 5 do not exist and give 0; anything above 6 is outside the table.
inline size_t channels_of(uint8_t colour_type)
{
    constexpr uint8_t channels[] = {1, 0, 3, 1, 2, 0, 4};
    return channels[colour_type];
}

inline void append(Bytes& target, const Bytes& bytes)
{
    target.insert(target.end(), bytes.begin(), bytes.end());
}

inline Bytes big_endian(uint32_t value)
{
    return {uint8_t(value >> 24), uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)};
}

// The length counts the data alone, while the checksum covers type and data but not the length.
// Without data the chunk still takes 12 bytes.
inline Bytes png_chunk(std::string_view type, const Bytes& data)
{
    Bytes chunk(type.begin(), type.end());
    append(chunk, data);
    const uint32_t checksum = uint32_t(crc32(0, chunk.data(), uInt(chunk.size())));
    Bytes result = big_endian(uint32_t(data.size()));
    append(result, chunk);
    append(result, big_endian(checksum));
    return result;
}

inline Bytes png_signature() { return {137, 'P', 'N', 'G', 13, 10, 26, 10}; }

inline Bytes png_header(const PngSource& source, bool interlaced = false)
{
    Bytes data = big_endian(source.width);
    append(data, big_endian(source.height));
    append(data, {source.bit_depth, source.colour_type, 0, 0, interlaced});
    return png_chunk("IHDR", data);
}

inline Bytes deflated(const Bytes& data, int level = 6)
{
    uLongf size = compressBound(uLong(data.size()));
    Bytes stream(size);
    compress2(stream.data(), &size, data.data(), uLong(data.size()), level);
    stream.resize(size);
    return stream;
}

// The samples of a row, packed as their depth says.
inline Bytes packed_row(const std::vector<uint16_t>& samples, int bit_depth)
{
    // Rounds up to whole bytes, as a PNG row starts on a byte: five samples of 2 bits need 10 bits
    // and so 2 bytes. The bytes start as zero, which the |= below relies on.
    Bytes row((samples.size() * size_t(bit_depth) + 7) / 8);
    for (size_t i = 0; i < samples.size(); ++i) {
        if (bit_depth == 16) {
            row[2 * i] = uint8_t(samples[i] >> 8);
            row[2 * i + 1] = uint8_t(samples[i]);
        } else {
            const size_t bit = i * size_t(bit_depth);
            // The first sample takes the highest bits. At depth 2, sample 1 starts at bit 2 and is
            // shifted by 8 - 2 - 2 = 4.
            row[bit / 8] |= uint8_t(samples[i] << (8 - size_t(bit_depth) - bit % 8));
        }
    }
    return row;
}

inline uint8_t png_prediction(int filter, int left, int up, int corner)
{
    switch (filter) {
        case 1:
            return uint8_t(left);
        case 2:
            return uint8_t(up);
        case 3:
            return uint8_t((left + up) / 2);
        case 4: {
            // The Paeth predictor picks the neighbour nearest to the guess; on a tie left wins
            // over up, and up over corner. Left 10, up 20 and corner 15 give the guess 15, hence
            // the corner. A decoder must break ties the same way.
            const int guess = left + up - corner;
            const int to_left = std::abs(guess - left), to_up = std::abs(guess - up);
            const int to_corner = std::abs(guess - corner);
            if (to_left <= to_up && to_left <= to_corner) return uint8_t(left);
            return uint8_t(to_up <= to_corner ? up : corner);
        }
    }
    return 0;
}

// The picture of the pixels from (x, y) on in steps, as a PNG stores it.
inline Bytes filtered_rows(const PngSource& source, size_t x_start = 0, size_t y_start = 0,
                           size_t x_step = 1, size_t y_step = 1)
{
    const size_t channels = channels_of(source.colour_type);
    // Filters compare with the same byte of the pixel to the left, 3 bytes back for 8-bit RGB.
    // Pixels smaller than a byte use the byte before.
    const size_t distance = std::max<size_t>(1, channels * source.bit_depth / 8);
    // An interlaced pass without columns must not leave filter bytes for its empty rows. A pass
    // without rows needs no check, since the loop never starts.
    if (x_start >= source.width) return {};

    Bytes result, above;
    int filter = 0;
    // Five rows go through all five filters. Each call starts again with filter 0, so each
    // interlaced pass does too.
    for (size_t y = y_start; y < source.height; y += y_step, filter = (filter + 1) % 5) {
        std::vector<uint16_t> samples;
        for (size_t x = x_start; x < source.width; x += x_step) {
            const auto pixel =
                source.samples.begin() + ptrdiff_t((y * source.width + x) * channels);
            samples.insert(samples.end(), pixel, pixel + ptrdiff_t(channels));
        }
        const Bytes row = packed_row(samples, source.bit_depth);
        // Fills the row above the first one with zeros, as PNG asks. Later rows have the same
        // length, so nothing changes.
        above.resize(row.size());
        result.push_back(uint8_t(filter));
        for (size_t i = 0; i < row.size(); ++i) {
            const int left = i < distance ? 0 : row[i - distance];
            const int corner = i < distance ? 0 : above[i - distance];
            // The prediction uses unfiltered bytes, which a decoder has restored by then. The
            // difference wraps at 256: 10 with a prediction of 20 is stored as 246.
            result.push_back(uint8_t(row[i] - png_prediction(filter, left, above[i], corner)));
        }
        above = row;
    }
    return result;
}

inline Bytes png_rows(const PngSource& source, bool interlaced = false)
{
    if (!interlaced) return filtered_rows(source);
    // The seven Adam7 passes in their fixed order, each filtered as a picture of its own. A
    // picture of 1 x 1 gets bytes from the first pass only.
    Bytes rows = filtered_rows(source, 0, 0, 8, 8);
    append(rows, filtered_rows(source, 4, 0, 8, 8));
    append(rows, filtered_rows(source, 0, 4, 4, 8));
    append(rows, filtered_rows(source, 2, 0, 4, 4));
    append(rows, filtered_rows(source, 0, 2, 2, 4));
    append(rows, filtered_rows(source, 1, 0, 2, 2));
    append(rows, filtered_rows(source, 0, 1, 1, 2));
    return rows;
}

inline Bytes png_file(std::initializer_list<Bytes> chunks)
{
    Bytes file = png_signature();
    for (const Bytes& chunk : chunks) append(file, chunk);
    return file;
}

inline Bytes write_png(const PngSource& source, bool interlaced = false, int level = 6)
{
    // Holds finished chunks joined together, and may be empty. PLTE has to come before tRNS, and
    // both before IDAT.
    Bytes tables;
    if (!source.palette.empty()) append(tables, png_chunk("PLTE", source.palette));
    if (!source.alphas.empty()) append(tables, png_chunk("tRNS", source.alphas));
    return png_file({png_header(source, interlaced), tables,
                     png_chunk("IDAT", deflated(png_rows(source, interlaced), level)),
                     png_chunk("IEND", {})});
}
