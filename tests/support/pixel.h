// The colour of one point of a picture.

#pragma once

#include <cstdint>
#include <iosfwd>

struct Pixel {
    int32_t red = 0, green = 0, blue = 0;
    int32_t alpha = 255;
};

// Each channel within `tolerance` of the other.
bool is_near(Pixel a, Pixel b, int32_t tolerance = 2);

std::ostream& operator<<(std::ostream& out, Pixel pixel);
