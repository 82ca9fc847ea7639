/*
 * Tells the player whether to redraw everything, by asking EGL if the current drawing surface
 * keeps its buffer after a swap.
 */
#include "host/full_update_mode.h"

#include <EGL/egl.h>

#include "host/device.h"
#include "player/player_wrapper.h"

namespace {

constexpr int32_t kPartialUpdates = 0, kFullUpdates = 1;

bool does_surface_keep_picture()
{
    // Reading the error also resets it, so that an older failure is not blamed on the query below.
    // A failed query means full updates.
    eglGetError();
    EGLint behaviour = EGL_BUFFER_DESTROYED;
    eglQuerySurface(eglGetCurrentDisplay(), eglGetCurrentSurface(EGL_DRAW), EGL_SWAP_BEHAVIOR,
                    &behaviour);
    return eglGetError() == EGL_SUCCESS && behaviour == EGL_BUFFER_PRESERVED;
}

}  // namespace

void setFullupdateModeAuto(DeviceInfo& device)
{
    q5wi_setFullupdateMode(device.player,
                           does_surface_keep_picture() ? kPartialUpdates : kFullUpdates);
}

void setFullupdateModeForce(DeviceInfo& device)
{
    if (does_surface_keep_picture()) {
        eglSurfaceAttrib(eglGetCurrentDisplay(), eglGetCurrentSurface(EGL_DRAW), EGL_SWAP_BEHAVIOR,
                         EGL_BUFFER_DESTROYED);
    }
    q5wi_setFullupdateMode(device.player, kFullUpdates);
}
