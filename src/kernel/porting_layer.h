// What the engine asks of the platform: the screen, the clock, files, sockets, and all that only
// the Java host can do. The host layer implements these functions; everything else reaches them
// from here.
//
// A DeviceInfo is taken where the host is called back. Texts without a given length end with a NUL.

#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "base/memory.h"

struct DeviceInfo;
struct ExternalInterfaceArg;
struct FrameInfo;
struct SoundFormat;
struct SoundInfoRecord;
struct SystemCapability;

// ---- Clocks

struct KernelTime {
    int64_t seconds = 0;
    int32_t microseconds = 0;
};

// Monotonic milliseconds; the value wraps, differences stay right.
uint32_t q5wa_knlGetTick();
KernelTime q5wa_knlGetCurrentTime();
// The microseconds for which the calling thread has been computing.
int64_t q5wa_knlGetThreadTime();
// The host's time-zone offset: the minutes that turn local time into UTC.
int32_t q5wa_knlGetTimezone(DeviceInfo& device);
// Asks the host for a tick in `milliseconds`.
void q5wa_knlSetTimer(DeviceInfo& device, uint32_t milliseconds);

// Tells the host layer that the device's player is gone, whoever ended it.
void q5wa_knlFinalize(DeviceInfo& device);

// ---- Screen

void q5wa_disGetFrameInfo(const DeviceInfo& device, FrameInfo& info);
// 1 when a display and a surface to draw on are current, else 0. Chooses the update mode of the
// player.
int32_t q5wa_glesEglCreate(DeviceInfo& device);
// Shows the frame and tells the host; false when the picture did not reach the screen.
bool q5wa_glesEglSwapBuffers(DeviceInfo& device);

// ---- Files

enum class FileMode : int32_t { read = 1, write = 2, write_again = 4 };
enum class SeekOrigin : int32_t { start = 0, current = 1, end = 2 };

// A number for the opened file, 0 when it cannot be opened or is not a regular file. Writing makes
// the folders of the path and empties an existing file.
int32_t q5wa_fileOpen(const char* path, FileMode mode);
size_t q5wa_fileRead(int32_t file, void* buffer, size_t size);
size_t q5wa_fileWrite(int32_t file, const void* buffer, size_t size);
bool q5wa_fileSeek(int32_t file, int64_t offset, SeekOrigin origin);
int64_t q5wa_fileGetCurPos(int32_t file);
// False when the last of what was written did not reach the file.
bool q5wa_fileClose(int32_t file);
bool q5wa_fileDelete(const char* path);
// The path as it is from every working directory.
String q5wa_fileAbsolutePath(std::string_view path);
// The folder for downloads, relative to the working directory.
std::string_view q5wa_getTemporaryPath();

// ---- Host callbacks

void q5wa_knlReportError(int32_t code, const char* text);
void q5wa_knlFscommand(const char* command, const char* arguments);
void q5wa_knlFscommand2(DeviceInfo& device, const char* command, std::span<const String> arguments);
void q5wa_knlMouseEventReturn(DeviceInfo& device, int32_t code, int16_t x, int16_t y);

// A picture or icon that the host draws, as a raw image; empty when there is none. It stays valid
// until it is freed or another one of its kind is made.
std::span<const uint8_t> q5wa_knlGetMemMovie(DeviceInfo& device, std::string_view name);
void q5wa_knlGetMemMovieFree(std::string_view name);

// ---- Device fonts

struct TextExtent {
    uint32_t character_count = 0;    // that fit
    uint16_t width = 0, height = 0;  // pixels
};

// Chooses the font for the calls that follow.
void q5wa_fontGet(DeviceInfo& device, int32_t size, int32_t style);
TextExtent q5wa_fontMeasureText(DeviceInfo& device, std::u16string_view text, int32_t limit);
// Draws the text as coverage, a byte for each pixel, into rows that are `row_extra` bytes longer
// than `width`.
void q5wa_fontDrawText(DeviceInfo& device, std::u16string_view text, std::span<uint8_t> destination,
                       int32_t width, int32_t height, int32_t row_extra);

// ---- Sockets

enum class NetStatus : int32_t {
    done = 1,
    pending = 2,
    no_socket = 244,
    failure = 245,
    ended = 246,
    closed = 247
};

struct NetTransfer {
    NetStatus status = NetStatus::failure;
    size_t size = 0;
};

enum class SocketType : int32_t { stream = 0, datagram = 1 };
enum class SocketInput { nothing, data, end };

struct NameAnswer {
    uint16_t request_id = 0;
    NetStatus status = NetStatus::failure;
    uint32_t address = 0;  // in network order
};

// An IPv4 socket, or 0.
int32_t q5wa_netSocket(SocketType type);
// Waits for the outcome. `address` is in network order, `port` in the host's.
NetStatus q5wa_netSocketConnect(int32_t socket, uint32_t address, uint16_t port,
                                int32_t milliseconds);
// Waits that long in all for the bytes to go out. failure: none did; closed: only a part, which
// leaves the connection useless.
NetTransfer q5wa_netSocketWrite(int32_t socket, const void* buffer, size_t size,
                                int32_t milliseconds);
// What a read would find, and the read. Neither waits: done with 0 bytes when nothing has come,
// closed at the end of the stream.
SocketInput q5wa_netSocketPoll(int32_t socket);
NetTransfer q5wa_netSocketRead(int32_t socket, void* buffer, size_t size);
void q5wa_netSocketClose(int32_t socket);

// done: `address` is set; pending: an answer with `request_id` can be taken later.
NetStatus q5wa_netSocketGetHostAddr(const char* name, uint16_t request_id, uint32_t& address);
std::optional<NameAnswer> take_name_answer();

// ---- Downloads

struct HttpRequestInfo {
    uint16_t request_id = 0;
    String url;
    String local_path;  // where the file goes
    String headers;     // lines that end with CR LF
    String body;        // of a POST, as the next
    String content_type;
};

struct HttpTransfer {
    NetStatus status = NetStatus::failure;  // pending: q5w_httpEventProcess hears the rest
    std::optional<int32_t> size = {};       // of the file; none when there is none
};

HttpTransfer q5wa_downloadHttpContents(DeviceInfo& device, const HttpRequestInfo& request);

// ---- Sound. This platform plays none, but hands out the ids of what would play.

// Samples with their format, or a file.
struct SoundSource {
    const SoundFormat* format = nullptr;
    std::span<const uint8_t> data = {};
    std::string_view path = {};
};

// Per cent: left to left, left to right, right to right, right to left.
using SoundTransform = std::array<uint16_t, 4>;

// To stop, pause and resume, id 0 means all.
uint16_t q5wa_soundID(DeviceInfo& device);
void q5wa_soundPlay(uint16_t id, const SoundSource& source, const SoundInfoRecord& info);
void q5wa_soundStop(uint16_t id);
void q5wa_soundPause(uint16_t id);
void q5wa_soundResume(uint16_t id);

uint16_t q5wa_streamID(DeviceInfo& device);
void q5wa_soundStreamPlay(uint16_t id, const SoundSource& source, bool is_first_block);
void q5wa_soundStreamStop(uint16_t id);
void q5wa_soundStreamPause(uint16_t id);
void q5wa_soundStreamResume(uint16_t id);

void q5wa_soundSetVolume(uint32_t volume);
void q5wa_soundSetPan(int32_t pan);
void q5wa_soundSetTransform(const SoundTransform& levels);
uint32_t q5wa_soundGetDuration(std::string_view path);  // milliseconds
uint32_t q5wa_soundGetPosition(uint16_t play_id);       // thousandths of the duration

// ---- Services that have no effect on this platform

void q5wa_knlCancelTimer();
void q5wa_glesEglDestroy();

void q5wa_cancelHttpDownload(uint16_t request_id);
// The path of a copy that the platform keeps itself; empty without one.
String q5wa_existLocalHttpContents(std::string_view url);
void q5wa_getUrl(std::string_view url, std::string_view window, std::string_view variables);

// Of the font that q5wa_fontGet has chosen, in pixels.
struct FontMetrics {
    int32_t ascent = 0, descent = 0;
};
FontMetrics q5wa_fontGetFontInfo();

// May change what the engine says of itself.
void q5wa_knlGetSystemCapabilities(Vector<SystemCapability>& capabilities);
void q5wa_knlSetMouse(uint32_t state);

// These texts are in the local code page.
enum class LocaleDateStyle { long_form = 0, short_form = 1 };
String q5wa_knlGetLocaleDate(LocaleDateStyle style);
String q5wa_knlGetLocaleTime();
void q5wa_knlSetClipboard(std::string_view text);

// 0 when the host refuses. It may fill the result of a call, which it then wants back.
enum class ExternalOperation : int32_t { is_available = 1, call = 2, add_callback = 3 };
int32_t q5wa_knlExternalInterface(ExternalOperation operation, std::string_view name = {},
                                  const ExternalInterfaceArg* arguments = nullptr,
                                  int32_t count = 0, ExternalInterfaceArg* result = nullptr);
void q5wa_knlExternalInterfaceFree(ExternalInterfaceArg& result);

enum class ImeCommand : int32_t {
    get_conversion_mode = 1,
    set_conversion_mode = 2,
    get_enabled = 3,
    set_enabled = 4,
    do_conversion = 5,
    set_composition_string = 6,
};

struct ImeRequest {
    uint32_t mode = 0;  // of conversion, from 1; the platform writes it when it is asked for
    bool enabled = false;
    std::string_view text = {};
};

// 0 for "no", and when the input method refuses.
int32_t q5wa_IMECommand(ImeCommand command, ImeRequest& request);

// ---- The player calls none of this

// The wall clock in microseconds.
int64_t q5wa_mGetTick();

int32_t q5wa_glesEglGetError();

// A white raw image of 144 x 86 pixels.
Vector<uint8_t> q5wa_knlLoadRawData();

void* TimerProc(void* argument);
void q5wa_disFlushLCD(int32_t x, int32_t y, int32_t width, int32_t height);
bool q5wa_glesEglMakeCurrent();
bool q5wa_glesEglCreatePbuffer();
bool q5wa_glesEglDestroyPbuffer();
void q5wa_glesGetShaderPath(const char* path);

bool q5wa_netAddHttpHeaderString(std::string_view line);
void q5wa_hyperLinkUrl(std::string_view url);

void q5wa_fontRelease();
void q5wa_fontReleaseALL();

void q5wa_knlShowMessage(std::string_view text);
void q5wa_knlTrace(std::string_view text);
void q5wa_knlDecodeImage(std::span<const uint8_t> data, std::span<uint8_t> pixels);
