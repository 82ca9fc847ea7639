// The surface that the display list is drawn on. It brings up the vector graphics library, which
// lives as long as the renderer.

#pragma once

#include <array>
#include <cstdint>

#include "base/affine_matrix.h"

struct PlayerHandle;

struct Renderer {
    Renderer() = default;
    ~Renderer();
    Renderer(const Renderer&) = delete;
    Renderer& operator=(const Renderer&) = delete;

    int32_t width = 0, height = 0;  // of the target in use, in pixels
    float movie_scale = 1;          // while the screen is drawn: its pixels for one of the movie
    bool is_initialized = false;
};

// kSuccess, or 0 when there is nothing to draw on or no memory.
int32_t q5_rendererInitialize(Renderer& renderer, PlayerHandle& handle);

// After the screen has another size, in pixels.
void q5_rendererReset(Renderer& renderer, int32_t width, int32_t height);

// A matrix that leads onto the surface as the library takes it: column by column, with y pointing
// upwards. The place may have a remainder, in 1/65536 of its unit. The second function gives the
// matrix to the library.
std::array<float, 9> surface_matrix(const Renderer& renderer, const vmatrix& m,
                                    vspoint remainder = {});
void load_surface_matrix(const Renderer& renderer, int32_t matrix_mode, const vmatrix& m,
                         vspoint remainder = {});

// ---- Rectangles are in 1/32 pixel, and mean all pixels that they touch.

// From now on only what lies in the rectangle is drawn.
void set_scissor(const Renderer& renderer, const vsrect& rect);

// Fills a rectangle with a colour (0xRRGGBB).
void q5_rendererClearRect(Renderer& renderer, const vsrect& rect, uint32_t colour, uint8_t alpha);

// Draws the outline of a rectangle inside `clip`.
void q5_rendererDrawRectangle(Renderer& renderer, const vsrect& rect, uint32_t colour, float width,
                              uint8_t alpha, const vsrect& clip);
