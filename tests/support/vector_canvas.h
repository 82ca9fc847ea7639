// A white surface with a vector graphics context, for tests that draw and look at pixels.
//
// Its coordinates are those of content: pixels, counted from the top left corner. What a test makes
// goes with the context.

#pragma once

#include <cstdint>
#include <initializer_list>

#include "support/gl_surface.h"
#include "vg/vector_graphics.h"

inline constexpr Pixel kWhite = {255, 255, 255, 255};
inline constexpr Pixel kBlack = {0, 0, 0, 255};
inline constexpr Pixel kRed = {255, 0, 0, 255};
inline constexpr Pixel kGreen = {0, 255, 0, 255};
inline constexpr Pixel kBlue = {0, 0, 255, 255};

class VectorCanvas {
public:
    explicit VectorCanvas(int32_t width = 100, int32_t height = 100, int32_t samples = 1);
    ~VectorCanvas();

    // Draws in content coordinates from now on, moved and scaled.
    void place(float x, float y, float scale_x = 1, float scale_y = 1) const;

    // A path as text: M, L, Q, C with their points, and Z.
    VGHandle path(const char* text) const;

    // A paint of one colour, 0xRRGGBBAA.
    VGHandle color(uint32_t color) const;

    // A gradient or pattern paint; `type` is a VGPaintType.
    VGHandle gradient(int32_t type, std::initializer_list<float> place,
                      std::initializer_list<float> stops) const;

    // An image of straight colours, from the top row, as 0xRRGGBBAA, and a pattern paint with it.
    VGHandle image(int32_t width, int32_t height, std::initializer_list<uint32_t> colors) const;
    VGHandle pattern(VGHandle image) const;

    void fill(VGHandle path, VGHandle paint) const;
    void stroke(VGHandle path, VGHandle paint, float width) const;

    Pixel at(int32_t x, int32_t y) const { return surface_.pixel(x, height_ - 1 - y); }
    const GLSurface& surface() const { return surface_; }

private:
    GLSurface surface_;
    int32_t height_;
};
