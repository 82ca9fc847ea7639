// Where clips in perspective are seen from.

#pragma once

#include <cstdint>

// In pixels of the screen; y counts from the bottom.
struct EyePosition {
    int32_t x = 0, y = 0, distance = 0;
    bool operator==(const EyePosition&) const = default;
};
