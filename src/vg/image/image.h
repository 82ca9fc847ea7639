// An image is a texture with a size and a pixel format. It keeps no pixels in memory.

#pragma once

#include <cstdint>
#include <optional>

#include "base/memory.h"
#include "base/texture_memory.h"
#include "vg/image/pixel_formats.h"

inline constexpr int32_t kMaxImageSide = 3072;

struct ZVGImage {
    ZVGImage(VGImageFormat format, int32_t width, int32_t height);
    ~ZVGImage();
    ZVGImage(const ZVGImage&) = delete;
    ZVGImage& operator=(const ZVGImage&) = delete;

    const uint64_t serial;  // never that of another image, living or gone
    const VGImageFormat format;
    const int32_t width, height;  // pixels, 1 to kMaxImageSide
    const bool can_repeat;        // see can_repeat_texture
    const TextureMemory memory;
    uint32_t texture = 0;
    bool has_pixels = false;         // false until the first upload; then there is nothing to draw
    std::optional<bool> has_copies;  // see provide_smaller_copies; none until they are needed

    bool is_premultiplied() const { return format == VG_sRGBA_8888_PRE; }
};

// Has GL keep smaller copies of the present pixels: half as large, a quarter as large and so on.
// False when it cannot.
bool provide_smaller_copies(ZVGImage& image);

// A rectangle of the framebuffer that is bound, as VG_sRGBA_8888_PRE in packed rows; 0 where it
// reaches outside. The second form writes to memory of the caller.
Vector<uint8_t> read_framebuffer(int32_t x, int32_t y, int32_t width, int32_t height);
void read_framebuffer(int32_t x, int32_t y, int32_t width, int32_t height, void* pixels);

// Throws std::bad_alloc when GL has run out of memory since anybody asked for its errors.
void check_gl_memory();

// Linear filters and clamped edges for the texture that is bound.
void zvgTextureSetFilterGL();
