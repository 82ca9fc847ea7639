// A player as its host sees it: created from content, initialised for the screen, played by ticks
// and other events, and destroyed. The entries of the host layer call most of this. What has no
// entry waits for a host that needs it.
//
// A tick that fails destroys the player; the host layer is told through q5wa_knlFinalize, and
// nobody may use the handle any more. Functions that take a handle do nothing for a null one.

#pragma once

#include <cstddef>
#include <cstdint>

struct DeviceInfo;
struct ExternalInterfaceArg;
struct PlayerHandle;
struct vrect;

// A file, or without a path bytes in memory.
struct ContentSource {
    const char* path = nullptr;
    const uint8_t* buffer = nullptr;
    size_t size = 0;
};

// q5wi_setBackgroundColor for a player that is at work: the next tick shows it.
void store_background_color(PlayerHandle* handle, uint8_t red, uint8_t green, uint8_t blue,
                            uint8_t alpha);

#define KETU_EXPORT __attribute__((visibility("default")))

extern "C" {

// The player of a movie, or null. The buffer stays the caller's and must outlive the player. `heap`
// is the memory budget in bytes.
KETU_EXPORT PlayerHandle* q5wi_createFromMemory(DeviceInfo* device, const uint8_t* buffer,
                                                size_t size, uint32_t heap);
KETU_EXPORT PlayerHandle* q5wi_createFromFile(DeviceInfo* device, const char* path, uint32_t heap);

// The movie's frame rectangle in pixels: kSuccess, or 0 when a load has replaced the main movie.
KETU_EXPORT int32_t q5wi_getPreferredSize(PlayerHandle* handle, vrect* size);

// Starts the player and shows the first frame: kSuccess, or 0 on failure. The two texts are only
// kept.
KETU_EXPORT int32_t q5wi_initialize(PlayerHandle* handle, const char* first, const char* second);

// Runs the first tick, which asks the host for the next one.
KETU_EXPORT int32_t q5wi_play(PlayerHandle* handle);

// An event of the host, by the numbers of HostEventCode: 0 when there is no player or it is
// stopped, else kSuccess.
KETU_EXPORT int32_t q5wi_handlePlayerEvent(PlayerHandle* handle, int32_t code, int32_t a, int32_t b,
                                           int32_t c);

KETU_EXPORT void q5wi_pause(PlayerHandle* handle);
KETU_EXPORT void q5wi_resume(PlayerHandle* handle);
KETU_EXPORT void q5wi_stop(PlayerHandle* handle);
KETU_EXPORT void q5wi_destroy(PlayerHandle* handle);

// The screen has the size that the device now tells.
KETU_EXPORT int32_t q5wi_resizeFrame(PlayerHandle* handle);
KETU_EXPORT void q5wi_updateFullFrameBuffer(PlayerHandle* handle);
KETU_EXPORT void q5wi_setBackgroundColor(PlayerHandle* handle, uint8_t red, uint8_t green,
                                         uint8_t blue, uint8_t alpha);
KETU_EXPORT void q5wi_setBackgroundAlpha(PlayerHandle* handle, uint8_t alpha);
// 0: only what changed is drawn; 1: all of the screen.
KETU_EXPORT void q5wi_setFullupdateMode(PlayerHandle* handle, int32_t mode);
KETU_EXPORT void q5wi_setsupport3DView(PlayerHandle* handle, int32_t on);
KETU_EXPORT void q5wi_set3DEyeAngle(PlayerHandle* handle, float angle);
KETU_EXPORT void q5wi_setLooping(PlayerHandle* handle, int32_t on);

// The surface is turned by 0 to 3 quarters against the display, until the next resize.
KETU_EXPORT int32_t q5wi_rotateFrame(PlayerHandle* handle, int32_t quarters);

// These add up, and show with the next tick. The stage turns and grows about its middle.
KETU_EXPORT void q5wi_rotate(PlayerHandle* handle, double degrees);
KETU_EXPORT void q5wi_scale(PlayerHandle* handle, double x, double y);
KETU_EXPORT void q5wi_translate(PlayerHandle* handle, double x, double y);
KETU_EXPORT void q5wi_resetTransform(PlayerHandle* handle);
// 0: the engine does not zoom and pan by itself.
KETU_EXPORT int32_t q5wi_isAvailableScaleAndPanning(PlayerHandle* handle);

// All text fields are measured and drawn anew, as the host's fonts have changed.
KETU_EXPORT void q5wi_flushEditTextBuffer(PlayerHandle* handle);

// Drops all input that waits for the next tick.
KETU_EXPORT void q5wi_eventQueueDeleteAll(PlayerHandle* handle);

// kNoTarget without a handle, a name or a value, kFailure without memory. A null target is the clip
// whose script is calling the host, else the main timeline.
KETU_EXPORT int32_t q5wi_setFlashVar(PlayerHandle* handle, const char* name, const char* value,
                                     const char* target);
// The same; a separator other than 0 splits the value into an array.
KETU_EXPORT int32_t q5wi_setFlashVarEx(PlayerHandle* handle, const char* target, const char* name,
                                       const char* value, char separator);

// Texts for the scripts' listeners, delivered at the next tick: kSuccess, or 0 when there is
// nothing to send.
KETU_EXPORT int32_t q5wi_sendExtendedEvent(PlayerHandle* handle, int32_t count,
                                           const char* const* texts);

// Runs the scripts of a frame of a clip, by its label or, without one, by its number from 1.
KETU_EXPORT int32_t q5wi_callFrameAction(PlayerHandle* handle, const char* target,
                                         const char* label, uint32_t frame);

// Calls a function that scripts have offered to the host. A result belongs to the caller until it
// is freed.
KETU_EXPORT int32_t q5wi_externalInterface(PlayerHandle* handle, const char* name,
                                           const ExternalInterfaceArg* arguments, int32_t count,
                                           ExternalInterfaceArg** result);
KETU_EXPORT int32_t q5wi_externalInterfaceFree(PlayerHandle* handle, ExternalInterfaceArg* result);
}

// ---- The player calls none of this

// What the headers of a movie tell; all 0 for what is no movie.
struct ContentInfo {
    int32_t kind = 0;
    int32_t right = 0, bottom = 0;  // of the frame, in pixels
    uint32_t frame_count = 0;
    uint32_t frame_interval = 0;  // milliseconds
    uint32_t swf_version = 0;
    uint32_t length = 0;  // bytes, when it is not compressed
};

// Leaves a player that runs alone. Throws std::bad_alloc.
ContentInfo q5hi_getContentInfo(const ContentSource& source);
