// How many objects GL holds, so that tests see whether any is left behind.

#pragma once

#include <cstdint>

// Textures, buffers, targets, programs and shaders of the current context.
int64_t count_gl_objects();
