// A surface to draw on without a display: OpenGL ES is current while it lives. It has 8 bits of
// stencil and at least 16 of depth, and smooth edges with four samples for each pixel.
//
// Pixels are read from the framebuffer that is bound. y counts from the bottom, as GL does.

#pragma once

#include <cstdint>
#include <vector>

#include "support/pixel.h"

// Of all channels in two pictures of the same size.
int32_t largest_difference(const std::vector<uint8_t>& a, const std::vector<uint8_t>& b);

// In the context that is current.
int32_t bound_framebuffer();

class GLSurface {
public:
    GLSurface(int32_t width, int32_t height, int32_t samples = 1);
    ~GLSurface();
    GLSurface(const GLSurface&) = delete;
    GLSurface& operator=(const GLSurface&) = delete;

    Pixel pixel(int32_t x, int32_t y) const;

    // Row by row from the bottom, four bytes a pixel.
    std::vector<uint8_t> pixels() const;

    // What a viewer shows of the surface: the top row first. Tests only write pictures for people.
    void write_png(const char* path) const;

private:
    int32_t width_, height_;
    void* surface_ = nullptr;
    void* context_ = nullptr;
};
