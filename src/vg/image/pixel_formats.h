// Pixels enter and leave the library as rectangles of bytes, in the formats of VGImageFormat.
//
// Rows are copied in memory order. All arithmetic is on whole bytes.

#pragma once

#include <cstddef>
#include <cstdint>

#include "vg/vector_graphics.h"

// Whether images and pixel transfers take the format with this number.
bool is_image_format(int32_t number);

int32_t bytes_per_pixel(VGImageFormat format);

inline constexpr int32_t kPackedRows = -1;

// How pixels lie in a buffer that somebody else owns.
struct PixelLayout {
    VGImageFormat format;
    int32_t stride;  // bytes from row to row; negative, such as kPackedRows, for rows without gaps
    int32_t width, height;

    size_t bytes_per_row() const
    {
        return stride < 0 ? size_t(width) * size_t(bytes_per_pixel(format)) : size_t(stride);
    }
    bool has_packed_rows() const
    {
        return bytes_per_row() == size_t(width) * size_t(bytes_per_pixel(format));
    }
};

// Copies width x height pixels from one place to another and converts their format. What lies
// outside either buffer is left out. Alpha alone has no colour to give: the destination keeps its
// own. Both places may be the same if their pixels have the same size.
void zvgCopyPixels(void* destination, const PixelLayout& destination_layout, int32_t destination_x,
                   int32_t destination_y, const void* source, const PixelLayout& source_layout,
                   int32_t source_x, int32_t source_y, int32_t width, int32_t height);
