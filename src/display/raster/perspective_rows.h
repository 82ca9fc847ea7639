// Rows of an image that is seen in perspective, by the processor: single pixels, and the partly
// covered ones at both ends of a row.
//
// The player calls none of this.

#pragma once

#include <cstdint>

// A number that grows from pixel to pixel of the row.
struct AlongRow {
    int32_t step = 0, first = 0;

    int32_t at(int32_t index) const { return step * index + first; }
};

struct PerspectiveRow {
    uint32_t* destination = nullptr;
    uint8_t* coverage = nullptr;  // or null; then the source counts as opaque

    const uint32_t* source = nullptr;
    const uint8_t* source_alpha = nullptr;  // a byte for each pixel
    int32_t x = 0, y = 0;                   // where the source begins
    int32_t width = 1, height = 1;          // its edges go on outside it

    AlongRow u, v, w;  // a pixel shows the source at (u / w, v / w)
};

// `weight` is 0 to 256.
void q5a_filter_perspective_setpixel(const PerspectiveRow& row, int32_t index, int32_t weight);

// Where an edge enters the row and where it leaves it, in 1/256 pixel and in any order.
struct EdgeCrossing {
    int32_t from = 0, to = 0;
};

// Draws no pixel before `first` or behind `last`, and none that the edges leave whole.
void q5a_image_perspective_antialiasing(const PerspectiveRow& row, EdgeCrossing left,
                                        EdgeCrossing right, int32_t first, int32_t last);
