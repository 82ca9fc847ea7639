/*
 * Takes a movie from its path to a running player, and ends it again. start_player empties the
 * device, reads the file into device.content, makes the player from those bytes, then initializes
 * and plays it, while PlayFileBrumova hands the path itself to the engine. Both hold a Start
 * guard, so that an early return ends in DestroyPlayer. The player and its content live in the
 * DeviceInfo that is passed around.
 */
#include "host/player_life.h"

#include <unistd.h>

#include <cstring>
#include <limits>

#include "host/device.h"
#include "host/name_lookup.h"
#include "kernel/log.h"
#include "kernel/porting_layer.h"
#include "kernel/streams/content_type.h"
#include "player/player_wrapper.h"

namespace {

constexpr uint32_t kHeapBudget = 0x700000;  // bytes

// Movies tell their length in 32 bits, and the engine keeps positions with a sign.
constexpr int64_t kLongestContent = std::numeric_limits<int32_t>::max();

// The size comes from seeking to the end. An empty file counts as read: its size is 0, and reading
// 0 bytes matches.
bool read_content(const char* path, Vector<uint8_t>& content)
{
    const int32_t file = q5wa_fileOpen(path, FileMode::read);
    if (!file) return false;
    // Closes the file on each return below, the failing ones included.
    struct Closing {
        int32_t file;
        ~Closing() { q5wa_fileClose(file); }
    } const closing{file};

    if (!q5wa_fileSeek(file, 0, SeekOrigin::end)) return false;
    const int64_t size = q5wa_fileGetCurPos(file);
    // Without the seek back to the start, the read would begin at the end and get no bytes.
    if (size < 0 || size > kLongestContent || !q5wa_fileSeek(file, 0, SeekOrigin::start)) {
        return false;
    }
    content.resize(size_t(size));
    return q5wa_fileRead(file, content.data(), content.size()) == content.size();
}

// Downloads, and the files that the host opens by a relative path, then lie beside the movie.
void change_to_folder_of(const char* path)
{
    const char* const last_separator = std::strrchr(path, '/');
    if (!last_separator) return;
    // The slash is kept, so "/movie" gives "/" and not an empty path.
    const String folder(path, last_separator + 1);
    if (chdir(folder.c_str()) != 0) {
        log_line(LogLevel::warning, kLogTag, "Unable to change into %s", folder.c_str());
    }
}

void InitializePlayer(DeviceInfo& device, int32_t width, int32_t height)
{
    device.frame = {width, height};
    // A start that fails before it has made a player then hands null to DestroyPlayer, not an old
    // pointer.
    device.player = nullptr;
    device.content = Vector<uint8_t>();
}

// Whatever a start that failed has left behind goes, so that the next one begins afresh.
struct Start {
    DeviceInfo& device;
    bool has_succeeded = false;
    ~Start()
    {
        if (!has_succeeded) DestroyPlayer(device);
    }
};

// False when the player does not get through its first frames.
bool initialize_and_play(DeviceInfo& device)
{
    const uint32_t created_at = q5wa_knlGetTick();
    if (!q5wi_initialize(device.player, "", "")) return false;
    const uint32_t started_at = q5wa_knlGetTick();
    q5wi_play(device.player);
    log_line(LogLevel::debug, kLogTag, "Started in %u ms, first tick in %u ms",
             started_at - created_at, q5wa_knlGetTick() - started_at);
    // The player can end during its first tick: q5wa_knlFinalize then sets device.player to null.
    return device.player != nullptr;
}

void PlayBufferBrumova(DeviceInfo& device, const char* path)
{
    Start start{device};
    // Must come before change_to_folder_of, since a relative path would mean another file once the
    // folder has changed. The same holds for reading it.
    const String location = q5wa_fileAbsolutePath(path);
    if (!read_content(path, device.content)) {
        log_line(LogLevel::error, kLogTag, "Unable to read %s", path);
        return;
    }
    if (device.launch_type != 0) {
        if (!restore_header_block(device.content)) {
            log_line(LogLevel::error, kLogTag, "%s is too short for its header", path);
            return;
        }
        change_to_folder_of(path);
    }

    device.player =
        q5wi_createFromMemory(&device, device.content.data(), device.content.size(), kHeapBudget);
    if (!device.player) {
        log_line(LogLevel::error, kLogTag, "Error q5wi_createFromMemory!! (%s)", path);
        return;
    }
    device.player->player->location = location;
    start.has_succeeded = initialize_and_play(device);
}

}  // namespace

void start_player(DeviceInfo& device, const char* path, int32_t width, int32_t height)
{
    InitializePlayer(device, width, height);
    PlayBufferBrumova(device, path);
}

void DestroyPlayer(DeviceInfo& device)
{
    q5wi_destroy(device.player);
    device.content = Vector<uint8_t>();
}

void PlayFileBrumova(DeviceInfo& device, const char* path)
{
    Start start{device};
    device.player = q5wi_createFromFile(&device, path, kHeapBudget);
    if (!device.player) return log_line(LogLevel::error, kLogTag, "Error q5wi_createFromFile!!");
    start.has_succeeded = initialize_and_play(device);
}

void StopBrumova(DeviceInfo& device)
{
    q5wi_stop(device.player);
    forget_name_lookups();  // the next start gives out the same ids again
}
