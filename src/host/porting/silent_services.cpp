// What the engine may ask of a platform, and this one does not do.

#include "host/device.h"
#include "kernel/log.h"
#include "kernel/porting_layer.h"

namespace {

// Leaves a trace of a call that has no other effect.
void log_call(const char* function) { log_line(LogLevel::debug, kLogTag, "%s", function); }

// 0 is no id.
uint16_t next_id(uint16_t& last) { return ++last != 0 ? last : ++last; }

}  // namespace

// ---- Clock and screen

void q5wa_knlCancelTimer() {}
void q5wa_glesEglDestroy() {}

// ---- Downloads

void q5wa_cancelHttpDownload(uint16_t) {}
// Gives the same answer for each address, without looking at any file.
String q5wa_existLocalHttpContents(std::string_view) { return {}; }

// ---- Device fonts

FontMetrics q5wa_fontGetFontInfo() { return {}; }

// ---- Sound

uint16_t q5wa_soundID(DeviceInfo& device)
{
    log_call(__func__);
    // The ids run 1, 2 and so on to 65535; the next step wraps to 0, which is skipped, so 1
    // follows. The counter is in the device and goes on from sound to sound.
    return next_id(device.sound_id);
}

// The engine gets an id and may play, stop, pause and resume it, but no sound comes out and no
// state is kept.
void q5wa_soundPlay(uint16_t, const SoundSource&, const SoundInfoRecord&) { log_call(__func__); }
void q5wa_soundStop(uint16_t) { log_call(__func__); }
void q5wa_soundPause(uint16_t) { log_call(__func__); }
void q5wa_soundResume(uint16_t) { log_call(__func__); }

// Counts apart from the sounds, so a stream and a sound can have the same number.
uint16_t q5wa_streamID(DeviceInfo& device) { return next_id(device.stream_id); }
void q5wa_soundStreamPlay(uint16_t, const SoundSource&, bool) {}
void q5wa_soundStreamStop(uint16_t) {}
void q5wa_soundStreamPause(uint16_t) {}
void q5wa_soundStreamResume(uint16_t) {}

void q5wa_soundSetVolume(uint32_t) {}
void q5wa_soundSetPan(int32_t) {}
void q5wa_soundSetTransform(const SoundTransform&) {}
uint32_t q5wa_soundGetDuration(std::string_view) { return 0; }
// Stays 0 however long a sound has been going, so nothing can wait for it to advance.
uint32_t q5wa_soundGetPosition(uint16_t) { return 0; }

// ---- The system around the player

void q5wa_knlGetSystemCapabilities(Vector<SystemCapability>&) { log_call(__func__); }
// The request is left as it came; the caller gets only the 1.
int32_t q5wa_IMECommand(ImeCommand, ImeRequest&) { return 1; }
void q5wa_knlSetClipboard(std::string_view) {}
void q5wa_knlSetMouse(uint32_t) {}
String q5wa_knlGetLocaleDate(LocaleDateStyle) { return {}; }
String q5wa_knlGetLocaleTime() { return {}; }

// The result argument is not written, so a caller must have set it beforehand if it reads it.
int32_t q5wa_knlExternalInterface(ExternalOperation, std::string_view, const ExternalInterfaceArg*,
                                  int32_t, ExternalInterfaceArg*)
{
    return 1;
}

// Nothing to free, as q5wa_knlExternalInterface allocates nothing.
void q5wa_knlExternalInterfaceFree(ExternalInterfaceArg&) {}

// ---- The player calls none of this

void* TimerProc(void* argument) { return argument; }
void q5wa_disFlushLCD(int32_t, int32_t, int32_t, int32_t) {}
// Reports success without doing anything: the host has made the context current before it calls.
bool q5wa_glesEglMakeCurrent() { return true; }

// The answer is false, so a caller has to draw without a pbuffer.
bool q5wa_glesEglCreatePbuffer()
{
    log_call("[porting] q5wa_glesEglCreatePbuffer");
    return false;
}

bool q5wa_glesEglDestroyPbuffer() { return true; }

void q5wa_glesGetShaderPath(const char* path)
{
    log_line(LogLevel::debug, kLogTag, "[porting] q5wa_glesGetShaderPath = %s", path);
}

// True although the header is dropped; the download callback has no place for it.
bool q5wa_netAddHttpHeaderString(std::string_view) { return true; }
void q5wa_hyperLinkUrl(std::string_view) {}

void q5wa_fontRelease() {}
void q5wa_fontReleaseALL() {}

void q5wa_knlShowMessage(std::string_view) {}
void q5wa_knlTrace(std::string_view) {}
// The output keeps the bytes that it had.
void q5wa_knlDecodeImage(std::span<const uint8_t>, std::span<uint8_t>) {}
