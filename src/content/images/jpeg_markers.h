// Makes the beginning of JPEG data what the JPEG library expects.
//
// Movies keep the tables that their pictures share apart from them, so data may be two streams in a
// row, the first without an image; some begins with an end marker. And there is a compact kind: one
// segment "QJV" with size, quality and sampling stands for all that comes before the image data.

#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "base/memory.h"

// The two parts of a clean stream.
struct JpegStream {
    Vector<uint8_t> header;
    std::span<const uint8_t> image_data;  // the rest of the source, as it was
    bool is_compact = false;
};

// None when the data is no JPEG or ends before its image data.
std::optional<JpegStream> read_jpeg_markers(std::span<const uint8_t> source);
