// The player of one movie: what it is made of, its state between two ticks, and the table of
// operations through which the host layer reaches it.

#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <optional>
#include <span>
#include <string_view>

#include "base/affine_matrix.h"
#include "base/memory.h"
#include "base/rectangles.h"
#include "kernel/external_interface_arg.h"

struct ActorPool;
struct EventQueue;
struct HttpEvent;
struct PlayerHandle;
struct ResourceCache;
struct ScriptEngine;
struct TagParser;
struct VgI;

enum class PlayerState : uint32_t { stopped = 0, playing = 1, paused = 2 };

enum class UpdateMode : uint8_t { partial = 0, full = 1 };

// A variable that the host sets before there are scripts to hold it.
struct PendingFlashVar {
    String name;
    String value;
    String target;
};

// An event of the host's own for the scripts, such as a touch gesture.
struct ExtendedEventRecord {
    Vector<String> texts;
};

// The matrix of the root without and with what the host has turned, scaled and moved.
struct HostTransform {
    vmatrix before;
    vmatrix after;
};

struct SwfPlayer {
    explicit SwfPlayer(PlayerHandle& owner);
    ~SwfPlayer();

    PlayerHandle& handle;
    PlayerState state = PlayerState::stopped;

    // Made with the player.
    Vector<uint8_t> inflated_content;  // empty for a movie that was not compressed
    Owned<ResourceCache> cache;        // owns the content stream
    Owned<EventQueue> event_queue;
    String temporary_folder;
    String location;  // the absolute path of the movie that was launched; loads start from here

    // Made when it starts, in this order, and gone when it stops.
    Owned<ActorPool> actor_pool;
    Owned<TagParser> parser;
    Owned<VgI> vgi;
    Shared<ScriptEngine> script_engine;

    // What the host has asked for.
    bool loop = true;
    UpdateMode update_mode = UpdateMode::full;
    bool support_3d_view = false;
    int32_t eye_angle = 1;
    std::optional<HostTransform> host_transform;
    Vector<PendingFlashVar> pending_flash_vars;  // newest last
    std::deque<ExtendedEventRecord, KernelAllocator<ExtendedEventRecord>> extended_events;

    // The clock of the ticks, in milliseconds.
    uint32_t frame_interval = 0;
    uint32_t saved_frame_interval = 0;  // before scripts changed it; 0: they have not
    uint32_t next_delay = 0;
    uint32_t ticks_without_present = 0;
    bool is_picture_stale = false;  // whatever has changed, the next tick draws the whole screen
};

enum class HostEventCode : int32_t {
    tick = 1,
    key_down = 10,
    key_up = 12,
    pointer = 20,
    sound_end = 100,
    stream_sound = 200,
    focus = 7000,
    text_input = 8000,
};

// An event of the host, as it reaches the player.
struct HostEvent {
    HostEventCode code = HostEventCode::tick;
    // The key, the kind of pointer event, the focus command, the sound or the character.
    int32_t value = 0;
    uint16_t x = 0, y = 0;  // of the pointer, in pixels
};

// What the host can change with a few numbers.
enum class PlayerCommandCode : int32_t {
    loop = 3,
    background_color = 4,  // red, green, blue, alpha; shows with the next picture
    rotate = 9,            // degrees, 16.16
    scale = 16,            // factors for x and y, 16.16
    translate = 17,        // pixels along x and y, 16.16
    reset_transform = 18,
    update_mode = 21,
    support_3d_view = 22,
    eye_angle = 23,  // eighths of a degree
};

struct PlayerCommand {
    PlayerCommandCode code;
    std::array<int32_t, 4> values = {};
};

// The operations of a player for the host layer. Results are 1 for success and 0 or a negative code
// for failure where nothing else is said.
struct PlayerFunctionTable {
    int32_t (*start)(SwfPlayer&) = nullptr;
    void (*stop)(SwfPlayer&) = nullptr;
    int32_t (*get_preferred_size)(SwfPlayer&, vrect& size) = nullptr;
    int32_t (*set_flash_var)(SwfPlayer&, std::string_view name, std::string_view value,
                             std::string_view target) = nullptr;
    int32_t (*is_paint_mask_supported)(SwfPlayer&) = nullptr;
    void (*destroy)(SwfPlayer&) = nullptr;
    void (*pause)(SwfPlayer&) = nullptr;
    void (*resume)(SwfPlayer&) = nullptr;
    void (*paint)(SwfPlayer&) = nullptr;
    int32_t (*handle_event)(SwfPlayer&, const HostEvent& event) = nullptr;
    void (*handle_http_event)(SwfPlayer&, const HttpEvent& event) = nullptr;
    int32_t (*call_frame_action)(SwfPlayer&, std::string_view target, std::string_view label,
                                 uint32_t frame) = nullptr;
    int32_t (*resize_frame)(SwfPlayer&) = nullptr;
    int32_t (*send_extended_event)(SwfPlayer&, ExtendedEventRecord event) = nullptr;
    void (*command)(SwfPlayer&, const PlayerCommand& command) = nullptr;
    void (*update_full_frame_buffer)(SwfPlayer&) = nullptr;
    int32_t (*external_interface)(SwfPlayer&, std::string_view name,
                                  std::span<const ExternalInterfaceArg> arguments,
                                  ExternalInterfaceArg*& result) = nullptr;
    int32_t (*external_interface_free)(SwfPlayer&, ExternalInterfaceArg* result) = nullptr;
    void (*set_background_alpha)(SwfPlayer&, uint8_t alpha) = nullptr;
    int32_t (*set_flash_var_ex)(SwfPlayer&, std::string_view name, std::string_view value,
                                std::string_view target, char separator) = nullptr;
};
