// Raw pictures: uncompressed pixels behind a header of 8 bytes that begins with "WR". The host
// hands its pictures and icons over in this form.
//
// Whoever has such a file knew it by its first two bytes; they are not looked at again.

#pragma once

#include <cstdint>
#include <optional>
#include <span>

struct RawImageHeader {
    uint8_t format = 0;  // 0 to 4
    uint16_t width = 0;
    uint16_t height = 0;
    bool has_alpha = false;  // the colours are premultiplied with it
};

// None when the header is cut or its format unknown.
std::optional<RawImageHeader> read_raw_header(std::span<const uint8_t> file);

// Writes 4 bytes for each pixel, without padding. Pixels that the file lacks are white, or 0 in the
// format that is stored as it is. False, with nothing written, when the header is malformed or the
// target too small.
bool decode_raw_image(std::span<const uint8_t> file, std::span<uint8_t> pixels);
