// Picture files as the 3D engine reads them. The kind is told by the first bytes.

#pragma once

#include <optional>
#include <span>

#include "j3/surface/texture.h"

enum class J3ImageKind { jpeg = 1, png = 2, tga = 4, raw = 8, container = 16 };

struct J3ImageInfo {
    J3ImageKind kind;
    J3PixelFormat format = J3PixelFormat::none;  // of the decoded pixels
    int32_t width = 0, height = 0;
    J3SpriteSheet sheet = {};
    bool has_palette = false;  // only told of containers
    bool is_premultiplied = false;

    size_t size_in_bytes() const
    {
        return size_t(width) * size_t(height) * size_t(bytes_per_pixel(format));
    }
};

// The format whose pixels have this many bytes, or none.
J3PixelFormat format_of_pixel_size(int32_t bytes);

// None for an unknown kind or pixel format, and for a size that cannot be read or that GL does not
// have.
std::optional<J3ImageInfo> J3a_GetImageSize(std::span<const uint8_t> file);

// The pixels, top row first but for 16-bit TGA files. They lie in `room`, or in the file when it
// holds them as they are. Packed pictures that are cut short give the rows that came; plain ones
// that are too short give none.
std::optional<J3Pixels> J3a_DecodeImage(std::span<const uint8_t> file, const J3ImageInfo& info,
                                        Vector<uint8_t>& room);
