// The player of one movie: what it is made of, its state between two ticks, and the table of
// operations through which the host layer reaches it.

#pragma once

#include <cstdint>
#include <deque>

#include "base/affine_matrix.h"
#include "base/memory.h"

struct ActorPool;
struct EventQueue;
struct ExternalInterfaceArg;
struct KernelDisplay;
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

    // Made when it starts, in this order, and gone when it stops.
    Owned<ActorPool> actor_pool;
    Owned<TagParser> parser;
    Owned<VgI> vgi;
    Owned<ScriptEngine> script_engine;

    // What the host has asked for.
    bool loop = true;
    UpdateMode update_mode = UpdateMode::full;
    bool support_3d_view = false;
    int32_t eye_angle = 1;
    vmatrix user_matrix;
    vmatrix user_inverse = {0, 0, 0, 0, 0, 0};   // zero until the first transform
    Vector<PendingFlashVar> pending_flash_vars;  // newest last
    std::deque<ExtendedEventRecord, KernelAllocator<ExtendedEventRecord>> extended_events;

    // The clock of the ticks, in milliseconds.
    uint32_t frame_interval = 0;
    uint32_t last_tick = 0;
    uint32_t next_delay = 0;
    uint32_t ticks_without_present = 0;
    bool swap_failed = false;  // the last picture did not reach the screen
};

// The operations of a player for the host layer.
struct PlayerFunctionTable {
    bool (*start)(SwfPlayer&) = nullptr;
    void (*stop)(SwfPlayer&) = nullptr;
    void (*get_preferred_size)(SwfPlayer&, vrect& size) = nullptr;
    int32_t (*set_flash_var)(SwfPlayer&, const char* name, const char* value,
                             const char* target) = nullptr;
    bool (*is_paint_mask_supported)(SwfPlayer&) = nullptr;
    void (*destroy)(SwfPlayer&) = nullptr;
    void (*pause)(SwfPlayer&) = nullptr;
    void (*resume)(SwfPlayer&) = nullptr;
    void (*paint)(SwfPlayer&) = nullptr;
    int32_t (*handle_event)(SwfPlayer&, const struct HostEvent&) = nullptr;
    int32_t (*call_frame_action)(SwfPlayer&, const char* target, const char* label, int32_t frame,
                                 bool by_label) = nullptr;
    int32_t (*resize_frame)(SwfPlayer&, const KernelDisplay&) = nullptr;
    bool (*send_extended_event)(SwfPlayer&, Vector<String> texts) = nullptr;
    void (*additional_command)(SwfPlayer&, int32_t command,
                               const int32_t (&parameters)[4]) = nullptr;
    void (*update_full_frame_buffer)(SwfPlayer&) = nullptr;
    int32_t (*external_interface)(SwfPlayer&, const char* name,
                                  const ExternalInterfaceArg* arguments, int32_t count,
                                  ExternalInterfaceArg** result) = nullptr;
    int32_t (*external_interface_free)(SwfPlayer&, ExternalInterfaceArg* result) = nullptr;
    void (*set_background_alpha)(SwfPlayer&, uint8_t alpha) = nullptr;
    int32_t (*set_flash_var_ex)(SwfPlayer&, const char* name, const char* value, int32_t mode,
                                const char* target, uint8_t flag) = nullptr;
};
