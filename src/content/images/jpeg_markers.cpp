#include "content/images/jpeg_markers.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <utility>

#include "base/byte_order.h"

namespace {

using Bytes = std::span<const uint8_t>;
using QuantisationTable = std::array<uint8_t, 64>;

enum Marker : uint8_t {
    kTemporary = 0x01,
    kBaselineFrame = 0xC0,
    kHuffmanTables = 0xC4,
    kFirstRestart = 0xD0,
    kLastRestart = 0xD7,
    kStartOfImage = 0xD8,
    kEndOfImage = 0xD9,
    kStartOfScan = 0xDA,
    kQuantisationTables = 0xDB,
    kApplication0 = 0xE0,
    kApplication1 = 0xE1,
    kApplication14 = 0xEE,
    kApplication15 = 0xEF,
    kComment = 0xFE,
};

// The tables that ITU-T T.81 suggests, in its zigzag order; they are for quality 50.
constexpr QuantisationTable kLuminance = {
    16, 11, 12,  14,  12,  10, 16, 14,  13,  14,  18,  17,  16, 19,  24,  40,
    26, 24, 22,  22,  24,  49, 35, 37,  29,  40,  58,  51,  61, 60,  57,  51,
    56, 55, 64,  72,  92,  78, 64, 68,  87,  69,  55,  56,  80, 109, 81,  87,
    95, 98, 103, 104, 103, 62, 77, 113, 121, 112, 100, 120, 92, 101, 103, 99};
constexpr QuantisationTable kChrominance = {
    17, 18, 18, 24, 21, 24, 47, 26, 26, 47, 99, 66, 56, 66, 99, 99, 99, 99, 99, 99, 99, 99,
    99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99,
    99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99};

// Its four Huffman tables: class and number, how many codes have 1 to 16 bits, and what they mean.
constexpr uint8_t kStandardHuffmanTables[] = {
    // Luminance, first coefficients.
    0x00, 0x00, 0x01, 0x05, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00,
    0x00, 0x00, 0x01, 0x02, 0x03, 0x04, 0x05, 0x06, 0x07, 0x08, 0x09, 0x0A, 0x0B,
    // Luminance, all others.
    0x10, 0x00, 0x02, 0x01, 0x03, 0x03, 0x02, 0x04, 0x03, 0x05, 0x05, 0x04, 0x04, 0x00, 0x00, 0x01,
    0x7D, 0x01, 0x02, 0x03, 0x00, 0x04, 0x11, 0x05, 0x12, 0x21, 0x31, 0x41, 0x06, 0x13, 0x51, 0x61,
    0x07, 0x22, 0x71, 0x14, 0x32, 0x81, 0x91, 0xA1, 0x08, 0x23, 0x42, 0xB1, 0xC1, 0x15, 0x52, 0xD1,
    0xF0, 0x24, 0x33, 0x62, 0x72, 0x82, 0x09, 0x0A, 0x16, 0x17, 0x18, 0x19, 0x1A, 0x25, 0x26, 0x27,
    0x28, 0x29, 0x2A, 0x34, 0x35, 0x36, 0x37, 0x38, 0x39, 0x3A, 0x43, 0x44, 0x45, 0x46, 0x47, 0x48,
    0x49, 0x4A, 0x53, 0x54, 0x55, 0x56, 0x57, 0x58, 0x59, 0x5A, 0x63, 0x64, 0x65, 0x66, 0x67, 0x68,
    0x69, 0x6A, 0x73, 0x74, 0x75, 0x76, 0x77, 0x78, 0x79, 0x7A, 0x83, 0x84, 0x85, 0x86, 0x87, 0x88,
    0x89, 0x8A, 0x92, 0x93, 0x94, 0x95, 0x96, 0x97, 0x98, 0x99, 0x9A, 0xA2, 0xA3, 0xA4, 0xA5, 0xA6,
    0xA7, 0xA8, 0xA9, 0xAA, 0xB2, 0xB3, 0xB4, 0xB5, 0xB6, 0xB7, 0xB8, 0xB9, 0xBA, 0xC2, 0xC3, 0xC4,
    0xC5, 0xC6, 0xC7, 0xC8, 0xC9, 0xCA, 0xD2, 0xD3, 0xD4, 0xD5, 0xD6, 0xD7, 0xD8, 0xD9, 0xDA, 0xE1,
    0xE2, 0xE3, 0xE4, 0xE5, 0xE6, 0xE7, 0xE8, 0xE9, 0xEA, 0xF1, 0xF2, 0xF3, 0xF4, 0xF5, 0xF6, 0xF7,
    0xF8, 0xF9, 0xFA,
    // Chrominance, first coefficients.
    0x01, 0x00, 0x03, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x01, 0x00, 0x00, 0x00, 0x00,
    0x00, 0x00, 0x01, 0x02, 0x03, 0x04, 0x05, 0x06, 0x07, 0x08, 0x09, 0x0A, 0x0B,
    // Chrominance, all others.
    0x11, 0x00, 0x02, 0x01, 0x02, 0x04, 0x04, 0x03, 0x04, 0x07, 0x05, 0x04, 0x04, 0x00, 0x01, 0x02,
    0x77, 0x00, 0x01, 0x02, 0x03, 0x11, 0x04, 0x05, 0x21, 0x31, 0x06, 0x12, 0x41, 0x51, 0x07, 0x61,
    0x71, 0x13, 0x22, 0x32, 0x81, 0x08, 0x14, 0x42, 0x91, 0xA1, 0xB1, 0xC1, 0x09, 0x23, 0x33, 0x52,
    0xF0, 0x15, 0x62, 0x72, 0xD1, 0x0A, 0x16, 0x24, 0x34, 0xE1, 0x25, 0xF1, 0x17, 0x18, 0x19, 0x1A,
    0x26, 0x27, 0x28, 0x29, 0x2A, 0x35, 0x36, 0x37, 0x38, 0x39, 0x3A, 0x43, 0x44, 0x45, 0x46, 0x47,
    0x48, 0x49, 0x4A, 0x53, 0x54, 0x55, 0x56, 0x57, 0x58, 0x59, 0x5A, 0x63, 0x64, 0x65, 0x66, 0x67,
    0x68, 0x69, 0x6A, 0x73, 0x74, 0x75, 0x76, 0x77, 0x78, 0x79, 0x7A, 0x82, 0x83, 0x84, 0x85, 0x86,
    0x87, 0x88, 0x89, 0x8A, 0x92, 0x93, 0x94, 0x95, 0x96, 0x97, 0x98, 0x99, 0x9A, 0xA2, 0xA3, 0xA4,
    0xA5, 0xA6, 0xA7, 0xA8, 0xA9, 0xAA, 0xB2, 0xB3, 0xB4, 0xB5, 0xB6, 0xB7, 0xB8, 0xB9, 0xBA, 0xC2,
    0xC3, 0xC4, 0xC5, 0xC6, 0xC7, 0xC8, 0xC9, 0xCA, 0xD2, 0xD3, 0xD4, 0xD5, 0xD6, 0xD7, 0xD8, 0xD9,
    0xDA, 0xE2, 0xE3, 0xE4, 0xE5, 0xE6, 0xE7, 0xE8, 0xE9, 0xEA, 0xF2, 0xF3, 0xF4, 0xF5, 0xF6, 0xF7,
    0xF8, 0xF9, 0xFA};

void append(Vector<uint8_t>& target, Bytes bytes)
{
    target.insert(target.end(), bytes.begin(), bytes.end());
}

void append_segment(Vector<uint8_t>& target, uint8_t marker, Bytes data)
{
    const size_t length = data.size() + 2;
    append(target, std::array{uint8_t(0xFF), marker, uint8_t(length >> 8), uint8_t(length)});
    append(target, data);
}

void append_quantisation_table(Vector<uint8_t>& target, uint8_t number,
                               const QuantisationTable& base, int quality)
{
    int scale = quality < 50 ? 5000 / std::max(quality, 1) : 200 - 2 * quality;
    scale = std::max(scale, 0);
    std::array<uint8_t, 65> data = {number};
    std::ranges::transform(base, data.begin() + 1, [&](int entry) {
        return uint8_t(std::clamp((entry * scale + 50) / 100, 1, 255));
    });
    append_segment(target, kQuantisationTables, data);
}

// The compact segment, behind its length: "QJV", the quality (1 byte, signed), height and width (2
// bytes each), and for each of three components its sampling and its tables (1 byte each).
constexpr size_t kCompactHeaderSize = 14;

bool is_compact_header(Bytes segment)
{
    return segment.size() >= kCompactHeaderSize && std::memcmp(segment.data(), "QJV", 3) == 0;
}

// A baseline picture of three components in one scan, with the standard Huffman tables.
Vector<uint8_t> expand_compact_header(Bytes segment)
{
    std::array<uint8_t, 15> frame = {8, segment[4], segment[5], segment[6], segment[7], 3};
    std::array<uint8_t, 10> scan = {3, 0, 0, 0, 0, 0, 0, 0, 63, 0};
    for (uint8_t i = 0; i < 3; ++i) {
        const uint8_t id = i + 1;
        const uint8_t sampling = segment[8 + 2 * i], tables = segment[9 + 2 * i];
        const uint8_t quantisation_table = tables >> 4 & 1;
        const uint8_t huffman_tables = (tables >> 2 & 1) << 4 | (tables & 1);
        std::ranges::copy(std::array{id, sampling, quantisation_table}, &frame[6 + 3 * i]);
        std::ranges::copy(std::array{id, huffman_tables}, &scan[1 + 2 * i]);
    }

    const int quality = int8_t(segment[3]);
    Vector<uint8_t> header = {0xFF, kStartOfImage};
    append_quantisation_table(header, 0, kLuminance, quality);
    append_quantisation_table(header, 1, kChrominance, quality);
    append_segment(header, kBaselineFrame, frame);
    append_segment(header, kHuffmanTables, kStandardHuffmanTables);
    append_segment(header, kStartOfScan, scan);
    return header;
}

// Takes the source up to the next marker and the marker itself; none when no more comes.
std::optional<uint8_t> take_marker(Bytes& source)
{
    while (source.size() >= 2) {
        const bool is_marker = source[0] == 0xFF && source[1] != 0 && source[1] != 0xFF;
        const uint8_t marker = source[1];
        source = source.subspan(is_marker ? 2 : 1);
        if (is_marker) return marker;
    }
    return std::nullopt;
}

// Takes the data that follows a marker, without its length; none when it is cut.
std::optional<Bytes> take_segment(Bytes& source)
{
    if (source.size() < 2) return std::nullopt;
    const size_t length = read_big_endian(source.first(2));
    if (length < 2 || length > source.size()) return std::nullopt;
    const Bytes segment = source.subspan(2, length - 2);
    source = source.subspan(length);
    return segment;
}

bool has_segment(uint8_t marker)
{
    return marker != kStartOfImage && marker != kEndOfImage && marker != kTemporary &&
           (marker < kFirstRestart || marker > kLastRestart);
}

// Comments, and what applications have to say beyond the meaning of the colours.
bool is_remark(uint8_t marker)
{
    return marker == kComment ||
           (marker > kApplication0 && marker <= kApplication15 && marker != kApplication14);
}

bool is_jpeg(Bytes source)
{
    return source.size() >= 2 && source[0] == 0xFF &&
           (source[1] == kStartOfImage || source[1] == kEndOfImage || source[1] == kApplication1);
}

}  // namespace

std::optional<JpegStream> read_jpeg_markers(Bytes source)
{
    if (!is_jpeg(source)) return std::nullopt;

    Vector<uint8_t> header = {0xFF, kStartOfImage};
    Bytes rest = source;
    while (const auto marker = take_marker(rest)) {
        if (*marker == kStartOfScan) {
            append(header, std::array<uint8_t, 2>{0xFF, kStartOfScan});
            return JpegStream{std::move(header), rest};
        }
        if (!has_segment(*marker)) continue;

        const auto segment = take_segment(rest);
        if (!segment) return std::nullopt;
        if (*marker == kApplication1 && is_compact_header(*segment)) {
            return JpegStream{expand_compact_header(*segment), rest, true};
        }
        if (!is_remark(*marker)) append_segment(header, *marker, *segment);
    }
    return std::nullopt;
}
