// What the engine needs of its surface and of the heap, for whoever makes the surface.

#pragma once

#include <EGL/egl.h>
#include <malloc.h>

// A configuration for surfaces in memory: RGBA 8888, stencil and depth. With four samples for each
// pixel instead of one, edges are smooth; only a context of version 3 can read such a picture. Null
// when there is none.
inline EGLConfig choose_surface_config(EGLDisplay display, EGLint samples)
{
    // clang-format off
    const EGLint wanted[] = {
        EGL_SURFACE_TYPE, EGL_PBUFFER_BIT,
        EGL_RENDERABLE_TYPE, samples > 1 ? EGL_OPENGL_ES3_BIT : EGL_OPENGL_ES2_BIT,
        EGL_SAMPLES, samples > 1 ? samples : 0,
        EGL_RED_SIZE, 8,
        EGL_GREEN_SIZE, 8,
        EGL_BLUE_SIZE, 8,
        EGL_ALPHA_SIZE, 8,
        EGL_STENCIL_SIZE, 8,
        EGL_DEPTH_SIZE, 16,
        EGL_NONE,
    };
    // clang-format on
    EGLConfig config = nullptr;
    EGLint count = 0;
    return eglChooseConfig(display, wanted, &config, 1, &count) && count > 0 ? config : nullptr;
}

inline EGLContext make_context(EGLDisplay display, EGLConfig config, EGLint samples)
{
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, samples > 1 ? 3 : 2, EGL_NONE};
    eglBindAPI(EGL_OPENGL_ES_API);
    return eglCreateContext(display, config, EGL_NO_CONTEXT, version);
}

// Software GL takes and frees 64 KB with each change of its state, and pictures come and go. By
// default the heap gives such blocks back to the system every time, which costs more than the
// drawing.
inline void keep_freed_memory()
{
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
}
