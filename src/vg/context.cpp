#include "vg/context.h"

#include <GLES2/gl2.h>

#include <algorithm>

#include "base/results.h"
#include "kernel/log.h"
#include "vg/gl/draw_state.h"

VGContext* g_q5_context = nullptr;

namespace {

PlayerHandle* g_pDevice = nullptr;

// GL is asked once for each surface, since it may have to finish its work before it answers.
void take_surface(VGContext& context)
{
    bind_surface(context);
    GLint samples = 0;
    glGetIntegerv(GL_SAMPLES, &samples);
    context.surface_has_samples = samples > 1;
}

// Without a stencil buffer GL takes every pixel as marked.
void check_stencil_buffer()
{
    GLint bits = 0;
    glGetIntegerv(GL_STENCIL_BITS, &bits);
    if (bits > 0) return;
    log_line(LogLevel::error, kLogTag,
             "the surface has no stencil buffer: shapes with holes and wide lines will be wrong");
}

}  // namespace

VGContext::VGContext(PlayerHandle* player, int32_t width, int32_t height)
    : device(player), surface_width(width), surface_height(height)
{
}

void zvgSetError(VGContext& context, VGErrorCode error)
{
    if (context.error == VG_NO_ERROR) context.error = error;
}

void vgSetDeviceZKI(PlayerHandle* device) { g_pDevice = device; }

int32_t vgCreateContextZKI(int32_t width, int32_t height)
{
    if (g_q5_context) return kSuccess;
    try {
        g_q5_context = make_owned<VGContext>(g_pDevice, width, height).release();
    } catch (const std::bad_alloc&) {
        return 0;
    }
    check_stencil_buffer();
    take_surface(*g_q5_context);
    zglUseProgram(*g_q5_context, Program::basic);
    updateBlendingStateGL(*g_q5_context, SourceColor::straight);
    return kSuccess;
}

void vgResizeSurfaceZKI(int32_t width, int32_t height)
{
    if (!g_q5_context) return;
    g_q5_context->surface_width = width;
    g_q5_context->surface_height = height;
    take_surface(*g_q5_context);
    zglInitMatrices(g_q5_context->matrix_stacks);
}

bool surface_has_samples() { return g_q5_context && g_q5_context->surface_has_samples; }

void vgDestroyContextZKI()
{
    const Owned<VGContext> context(g_q5_context);
    g_q5_context = nullptr;
}

VGErrorCode ovgGetError()
{
    if (!g_q5_context) return VG_NO_CONTEXT_ERROR;
    return std::exchange(g_q5_context->error, VG_NO_ERROR);
}

void ovgClear(int32_t x, int32_t y, int32_t width, int32_t height)
{
    if (!g_q5_context) return;
    const DrawTarget& target = g_q5_context->target;
    const int64_t right = int64_t{x} + width, top = int64_t{y} + height;
    const int32_t left = std::max(x, 0), bottom = std::max(y, 0);
    if (right <= left || top <= bottom) return;

    reset_tests();
    if (left > 0 || bottom > 0 || right < target.width || top < target.height) {
        switch_gl(GLSwitch::scissor_test, true);
        glScissor(left, bottom, GLsizei(right - left), GLsizei(top - bottom));
    }
    const ZVGColor& color = g_q5_context->clear_color;
    glClearColor(color.red * color.alpha, color.green * color.alpha, color.blue * color.alpha,
                 color.alpha);
    glClearStencil(0);
    glDepthMask(GL_TRUE);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glDepthMask(GL_FALSE);
    switch_gl(GLSwitch::scissor_test, false);
}

const char* ovgGetString(int32_t name)
{
    if (!g_q5_context) return nullptr;
    switch (name) {
        case VG_VENDOR:
            return "Varkelo";
        case VG_RENDERER:
            return "Glaventor 1.1.0";
        case VG_VERSION:
            return "1.0";
        case VG_EXTENSIONS:
            return "";
        default:
            return nullptr;
    }
}

int32_t ovgHardwareQuery(int32_t, int32_t) { return 0; }

void ovgFinish()
{
    if (g_q5_context) glFinish();
}

void ovgFlush()
{
    if (g_q5_context) glFlush();
}
