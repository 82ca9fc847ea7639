#include "display/render/renderer.h"

#include "display/render/bounds_update.h"
#include "kernel/player_handle.h"
#include "kernel/porting_layer.h"
#include "kernel/services.h"
#include "vg/vector_graphics.h"

namespace {

struct SurfaceColour {
    float channels[4];

    SurfaceColour(uint32_t colour, uint8_t alpha)
        : channels{float(colour >> 16 & 255) / 255, float(colour >> 8 & 255) / 255,
                   float(colour & 255) / 255, float(alpha) / 255}
    {
    }
};

// Pixels, with y counted from the bottom of the surface as the library takes it.
struct SurfaceRect {
    int32_t x, y, width, height;
};

SurfaceRect surface_rect(const Renderer& renderer, const vsrect& rect)
{
    const vsrect pixels = touched_pixels(rect);
    const int32_t left = pixels.x1 / kUnitsPerPixel, right = pixels.x2 / kUnitsPerPixel;
    const int32_t top = pixels.y1 / kUnitsPerPixel, bottom = pixels.y2 / kUnitsPerPixel;
    return {left, renderer.height - 1 - bottom, right - left + 1, bottom - top + 1};
}

}  // namespace

Renderer::~Renderer()
{
    if (!is_initialized) return;
    vgDestroyContextZKI();
    q5wa_glesEglDestroy();
}

int32_t q5_rendererInitialize(Renderer& renderer, PlayerHandle& handle)
{
    renderer.width = handle.display.stage.w / kUnitsPerPixel;
    renderer.height = handle.display.stage.h / kUnitsPerPixel;
    vgSetDeviceZKI(&handle);
    if (q5a_eglCreate(handle) != kSuccess) return 0;
    if (vgCreateContextZKI(renderer.width, renderer.height) != kSuccess) return 0;
    renderer.is_initialized = true;
    return kSuccess;
}

void q5_rendererReset(Renderer& renderer, int32_t width, int32_t height)
{
    renderer.width = width;
    renderer.height = height;
    vgResizeSurfaceZKI(width, height);
}

std::array<float, 9> surface_matrix(const Renderer& renderer, const vmatrix& m, vspoint remainder)
{
    const auto pixels = [](int32_t units, int32_t rest) {
        return (units + double(rest) / kFixedOne) / kUnitsPerPixel;
    };
    return {
        float(m.a) / kFixedOne,
        float(-m.b) / kFixedOne,
        0,
        float(m.c) / kFixedOne,
        float(-m.d) / kFixedOne,
        0,
        float(pixels(m.tx, remainder.x)),
        float(renderer.height - pixels(m.ty, remainder.y)),
        1,
    };
}

void load_surface_matrix(const Renderer& renderer, int32_t matrix_mode, const vmatrix& m,
                         vspoint remainder)
{
    ovgSeti(VG_MATRIX_MODE, matrix_mode);
    ovgLoadMatrix(surface_matrix(renderer, m, remainder).data());
}

void set_scissor(const Renderer& renderer, const vsrect& rect)
{
    const SurfaceRect area = surface_rect(renderer, rect);
    ovgSeti(VG_SCISSORING, 1);
    ovgSetiv(VG_SCISSOR_RECTS, 4, &area.x);
}

void q5_rendererClearRect(Renderer& renderer, const vsrect& rect, uint32_t colour, uint8_t alpha)
{
    const SurfaceRect area = surface_rect(renderer, rect);
    ovgSeti(VG_SCISSORING, 0);
    ovgSetfv(VG_CLEAR_COLOR, 4, SurfaceColour(colour, alpha).channels);
    ovgClear(area.x, area.y, area.width, area.height);
}

void q5_rendererDrawRectangle(Renderer& renderer, const vsrect& rect, uint32_t colour, float width,
                              uint8_t alpha, const vsrect& clip)
{
    const VGHandle path = ovgCreatePath(0, VG_PATH_DATATYPE_S_32, 1.0f / kUnitsPerPixel, 0, 0, 0,
                                        VG_PATH_CAPABILITY_ALL);
    const VGHandle paint = ovgCreatePaint();
    if (path && paint) {
        const uint8_t segments[] = {VG_MOVE_TO, VG_HLINE_TO, VG_VLINE_TO, VG_HLINE_TO,
                                    VG_CLOSE_PATH};
        const int32_t surface_top = renderer.height * kUnitsPerPixel;
        const int32_t coordinates[] = {rect.x1, surface_top - rect.y1, rect.x2,
                                       surface_top - rect.y2, rect.x1};
        ovgAppendPathData(path, std::size(segments), segments, coordinates);
        ovgSetParameterfv(paint, VG_PAINT_COLOR, 4, SurfaceColour(colour, alpha).channels);
        ovgSetPaint(paint, VG_STROKE_PATH);
        ovgSeti(VG_MATRIX_MODE, VG_MATRIX_PATH_USER_TO_SURFACE);
        ovgLoadIdentity();

        set_scissor(renderer, clip);
        const float line_width = ovgGetf(VG_STROKE_LINE_WIDTH);
        ovgSetf(VG_STROKE_LINE_WIDTH, width);
        ovgDrawPath(path, VG_STROKE_PATH);
        ovgSetf(VG_STROKE_LINE_WIDTH, line_width);
    }
    ovgDestroyPaint(paint);
    ovgDestroyPath(path);
}
