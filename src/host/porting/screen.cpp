// The screen, as the host has set it up: it makes the EGL display, surface and context current
// before it calls, and the engine only uses them.

#include <EGL/egl.h>

#include "host/device.h"
#include "host/full_update_mode.h"
#include "host/host_callback.h"
#include "kernel/log.h"
#include "kernel/porting_layer.h"

void q5wa_disGetFrameInfo(const DeviceInfo& device, FrameInfo& info)
{
    info = {.width = int16_t(device.frame.width),
            .height = int16_t(device.frame.height),
            .pitch = uint16_t(device.frame.width * 4),
            .bits_per_pixel = 32};
}

int32_t q5wa_glesEglCreate(DeviceInfo& device)
{
    const bool has_surface = eglGetCurrentDisplay() != EGL_NO_DISPLAY &&
                             eglGetCurrentSurface(EGL_DRAW) != EGL_NO_SURFACE;
    if (has_surface) {
        setFullupdateModeAuto(device);
    } else {
        log_line(LogLevel::error, kLogTag, "The host has made no surface current");
    }
    return has_surface;
}

bool q5wa_glesEglSwapBuffers(DeviceInfo& device)
{
    if (!eglSwapBuffers(eglGetCurrentDisplay(), eglGetCurrentSurface(EGL_DRAW))) return false;
    if (HostCallback host{device}) host.call(HostMethod::swap_buffer);
    return true;
}

int32_t q5wa_glesEglGetError()
{
    const EGLint error = eglGetError();
    log_line(LogLevel::debug, kLogTag, "[porting] q5wa_glesEglGetError ret = 0x%.8x", error);
    return error;
}
