// A bitmap of the movie, as an image of the vector library.

#pragma once

#include "content/characters/character.h"
#include "content/library/gpu_memory.h"
#include "content/shapes/vector_objects.h"

struct ImagePayload : Character {
    static constexpr bool is_kind(ActorTypeCode type) { return is_bitmap(type); }

    VectorImage image;  // none when the vector library refused it
    uint16_t width = 0;
    uint16_t height = 0;
    uint16_t file_width = 0;  // of a loaded picture, whose image may be smaller
    uint16_t file_height = 0;
    bool has_alpha = false;
    VMemoryShare memory;
};
