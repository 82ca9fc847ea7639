// Draws a whole image under a matrix: into memory by the processor, or by the vector library.
//
// The player calls none of this.

#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "base/affine_matrix.h"
#include "base/color_transform.h"
#include "vg/vector_graphics.h"

struct Renderer;

struct RasterDestination {
    uint32_t* pixels = nullptr;
    uint8_t* coverage = nullptr;  // a byte for each pixel, or null
    uint32_t stride = 0;          // pixels from row to row
    vrect clip;                   // inside the pixels
};

struct RasterImage {
    const uint32_t* pixels = nullptr;  // 0xAARRGGBB, multiplied by their alpha
    uint16_t width = 0, height = 0;
    vpoint origin = {};  // where the first pixel lies before the matrix applies
    std::optional<uint32_t> key = std::nullopt;  // such pixels are left out

    // Unless it is asked for, the transform counts only when it changes alpha.
    const vcolor_transform* transform = nullptr;
    bool asks_for_transform = false;
};

void q5_rendererRenderRasterAlphaImage(const RasterDestination& destination,
                                       const RasterImage& image, const vmatrix& matrix);

enum class RasterResult { out_of_memory = 0, drawn = 1, refused = 2 };

// `scissors` are x, y, width and height of each rectangle, as the library takes them. They stay
// set, and so does the matrix mode.
RasterResult q5_rendererRenderRasterImage(const Renderer& renderer, VGHandle image,
                                          const vmatrix& matrix, vpoint origin,
                                          std::span<const int32_t> scissors);
