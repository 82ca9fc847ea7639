// What the library knows of its Java host. There is one block for the process.

#pragma once

#include <jni.h>

#include <cstdint>
#include <optional>

#include "base/memory.h"
#include "host/host_object.h"
#include "kernel/player_handle.h"

struct FrameSize {
    int32_t width = 0, height = 0;  // pixels
};

// A variable that the host sets for the scripts.
struct HostVariable {
    String name;
    String value;
    std::optional<char> separator = std::nullopt;  // given by setFlashVarEx
};

struct DeviceInfo {
    PlayerHandle* player = nullptr;  // made and ended by the q5wi_ functions
    Vector<uint8_t> content;         // the whole content file, for as long as its player lives

    FrameSize frame;
    uint16_t sound_id = 0;  // the last ones handed out
    uint16_t stream_id = 0;

    JNIEnv* environment = nullptr;  // of the thread that draws
    HostObject host;
    int32_t launch_type = 0;  // other than 0: the header block is stored in the engine's own order

    // A callback comes in the middle of the engine's work. What it asks for that would pull the
    // ground from under that work waits here.
    int32_t callbacks_at_work = 0;
    std::optional<HostMethod> innermost_callback;
    Vector<HostVariable> wanted_variables;
    std::optional<int32_t> wanted_focus;
    std::optional<FrameSize> wanted_size;
    bool is_end_wanted = false;
};

DeviceInfo& device();
