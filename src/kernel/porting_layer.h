// What the engine asks of the platform: the screen, the clock, files, sockets, and all that only
// the Java host can do. The host layer implements these functions; everything else reaches them
// from here.
//
// A DeviceInfo is taken where the host is called back. Texts without a given length end with a NUL.

#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "base/memory.h"

struct DeviceInfo;
struct FrameInfo;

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

// Puts the file of a URL at `local_path` before it returns.
void q5wa_downloadHttpContents(DeviceInfo& device, int32_t request_id, const char* url,
                               const char* local_path);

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

// A TCP socket, or 0.
int32_t q5wa_netSocket();
// Waits for the outcome. `address` is in network order, `port` in the host's.
NetStatus q5wa_netSocketConnect(int32_t socket, uint32_t address, uint16_t port,
                                int32_t milliseconds);
NetTransfer q5wa_netSocketWrite(int32_t socket, const void* buffer, size_t size);
NetTransfer q5wa_netSocketRead(int32_t socket, void* buffer, size_t size);
void q5wa_netSocketClose(int32_t socket);
// done: `address` is set; pending: the answer follows as host event 50 with `request_id`.
NetStatus q5wa_netSocketGetHostAddr(const char* name, uint16_t request_id, uint32_t& address);

// ---- Sound: the platform plays none, but hands out the numbers of what would play

uint16_t q5wa_soundID(DeviceInfo& device);
uint16_t q5wa_streamID(DeviceInfo& device);
