// One player instance, as the host layer and the kernel services know it.

#pragma once

#include <array>
#include <cstdint>

#include "base/memory.h"
#include "base/rectangles.h"
#include "kernel/swf_player.h"

struct DeviceInfo;
struct DeviceFontDrawPool;
struct SocketManager;
struct HttpDownloads;

// The screen as the porting layer tells it, in pixels.
struct FrameInfo {
    int32_t x = 0, y = 0;
    int32_t width = 0, height = 0;
    uint16_t pitch = 0;  // bytes in a row
    uint16_t bits_per_pixel = 0;
};

// The screen as the engine uses it. There is one for each player; whoever needs the screen's size
// keeps a pointer to it, so that a resize reaches all.
struct KernelDisplay {
    vsrect2 stage;  // 1/32 pixel
    uint16_t pitch = 0;
    uint16_t bits_per_pixel = 0;
};

// What the platform calls a sound that the engine has started.
struct HostSoundId {
    uint16_t play_id = 0;
    uint16_t platform_id = 0;
};
using HostSoundIds = Vector<HostSoundId>;

// What the kernel services keep for a player.
struct VmBlock {
    DeviceInfo* device = nullptr;  // of the host layer, which outlives every player
    uint32_t heap_budget = 0;      // bytes
    bool paused = false;

    uint32_t volume = 100;  // per cent
    int32_t pan = 0;
    std::array<uint16_t, 4> sound_transform = {100, 0, 100, 0};

    Shared<DeviceFontDrawPool> font_draw_pool;
    Shared<SocketManager> sockets;
    Shared<HttpDownloads> downloads;
    HostSoundIds sound_ids;
    HostSoundIds stream_ids;
};

struct PlayerHandle {
    PlayerHandle();
    ~PlayerHandle();

    VmBlock kernel;
    KernelDisplay display;
    PlayerFunctionTable functions;
    Owned<SwfPlayer> player;

    // Told when the player starts.
    bool started = false;
    uint8_t swf_version = 0;
    uint16_t frame_count = 0;
    uint32_t frame_interval = 0;  // milliseconds

    // Given by the host at initialisation and only kept.
    String first_string;
    String second_string;
};
