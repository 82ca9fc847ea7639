// The native half of the Java class GlSurface: one context for the process, and the surface in
// memory that is current with it.

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <jni.h>

#include <vector>

#include "read_pixels.h"
#include "surface_choice.h"

namespace {

// These four are shared by the whole process. The context also tells whether set-up is done:
// makeCurrent opens the display only while it is EGL_NO_CONTEXT, and close puts that value back,
// so the next makeCurrent starts afresh.
EGLDisplay display = EGL_NO_DISPLAY;
EGLConfig config = nullptr;
EGLContext context = EGL_NO_CONTEXT;
EGLSurface surface = EGL_NO_SURFACE;

EGLDisplay open_display()
{
    const auto is_usable = [](EGLDisplay candidate) {
        return candidate != EGL_NO_DISPLAY && eglInitialize(candidate, nullptr, nullptr);
    };
    // The surfaceless platform needs no window system. A display counts as usable only once
    // eglInitialize succeeds, so a handle that cannot be initialised leads on to the usual
    // display.
    const EGLDisplay without_screen =
        eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (is_usable(without_screen)) return without_screen;
    const EGLDisplay usual = eglGetDisplay(EGL_DEFAULT_DISPLAY);
    return is_usable(usual) ? usual : EGL_NO_DISPLAY;
}

bool open_context(EGLint samples)
{
    config = choose_surface_config(display, samples);
    context = config ? make_context(display, config, samples) : EGL_NO_CONTEXT;
    return context != EGL_NO_CONTEXT;
}

// With smooth edges where the driver has them.
bool open(bool smooth)
{
    constexpr EGLint samples = 4;
    keep_freed_memory();
    display = open_display();
    // One sample is the fallback, both when smooth edges are not wanted and when four samples give
    // no configuration or no context.
    return (smooth && open_context(samples)) || open_context(1);
}

}  // namespace

extern "C" {

JNIEXPORT jboolean JNICALL Java_com_varkelo_tovira_GlSurface_makeCurrent(JNIEnv*, jclass,
                                                                         jint width, jint height,
                                                                         jboolean smooth)
{
    // The wish for smooth edges counts only in the call that creates the context; later calls just
    // change the surface.
    if (context == EGL_NO_CONTEXT && !open(smooth)) return false;
    const EGLint size[] = {EGL_WIDTH, width, EGL_HEIGHT, height, EGL_NONE};
    const EGLSurface made = eglCreatePbufferSurface(display, config, size);
    if (made == EGL_NO_SURFACE || !eglMakeCurrent(display, made, made, context)) return false;
    // The former surface goes only after its successor is current.
    if (surface != EGL_NO_SURFACE) eglDestroySurface(display, surface);
    surface = made;
    return true;
}

JNIEXPORT void JNICALL Java_com_varkelo_tovira_GlSurface_readPixels(JNIEnv* java, jclass,
                                                                    jint width, jint height,
                                                                    jintArray target)
{
    // GL reads the lowest row first, as bytes red, green, blue, alpha.
    std::vector<GLubyte> bytes(size_t(width) * size_t(height) * 4);
    GLint bound_by_engine = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &bound_by_engine);
    // The engine may have a framebuffer of its own bound; 0 is the surface itself. The engine's
    // binding is put back afterwards.
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    read_pixels(0, 0, width, height, bytes.data());
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(bound_by_engine));

    std::vector<jint> row(static_cast<size_t>(width));
    const GLubyte* source = bytes.data();
    // The first row read is the lowest, so it goes to the end of the array: with a height of 3 it
    // starts at 2 * width.
    for (jint y = height - 1; y >= 0; --y) {
        for (jint& pixel : row) {
            // Bytes 0x11, 0x22, 0x33, 0xFF become 0xFF112233.
            pixel = jint(source[3]) << 24 | source[0] << 16 | source[1] << 8 | source[2];
            source += 4;
        }
        java->SetIntArrayRegion(target, y * width, width, row.data());
    }
}

JNIEXPORT void JNICALL Java_com_varkelo_tovira_GlSurface_close(JNIEnv*, jobject)
{
    eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroySurface(display, surface);
    eglDestroyContext(display, context);
    eglTerminate(display);
    surface = EGL_NO_SURFACE;
    context = EGL_NO_CONTEXT;
}
}
