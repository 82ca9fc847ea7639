// Where draws go, and what a draw must know of it.

#pragma once

#include <cstdint>

#include "base/matrix4f.h"

// A context starts with its surface.
struct DrawTarget {
    uint32_t id = 0;  // VGFboId; 0 for the surface, or a framebuffer that the 3D engine has bound
    int32_t width = 0, height = 0;
    MATRIX4f projection;        // from pixels, y upwards
    bool is_offscreen = false;  // only the edit-text quad asks
};
