/*
 * Each wrapped function has a GlFunction that finds the real address and joins a list for the
 * totals, and a GlCall around each call counts it and, if asked, adds its duration to a shared
 * sum.
 */
#include "gl_calls.h"

#include <EGL/egl.h>
#include <dlfcn.h>

#include <vector>

namespace {

std::vector<const GlFunction*> called_functions;

}  // namespace

int64_t gl_calls(std::string_view name)
{
    int64_t calls = 0;
    for (const GlFunction* function : called_functions) {
        if (std::string_view(function->name).starts_with(name)) calls += function->calls;
    }
    return calls;
}

// RTLD_NEXT skips the program's own function of that name, which would otherwise call itself.
GlFunction::GlFunction(const char* name) : name(name), address(dlsym(RTLD_NEXT, name))
{
    called_functions.push_back(this);
}

GlCall::GlCall(GlFunction& function)
{
    ++function.calls;
    if (g_is_gl_timed) start_ = std::chrono::steady_clock::now();
}

GlCall::~GlCall()
{
    if (g_is_gl_timed) g_time_in_gl += std::chrono::steady_clock::now() - start_;
}

EGLBoolean eglSwapBuffers(EGLDisplay display, EGLSurface surface)
{
    static GlFunction function(__func__);
    const GlCall call(function);
    return reinterpret_cast<decltype(&eglSwapBuffers)>(function.address)(display, surface);
}
