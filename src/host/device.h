// What the library knows of its Java host. There is one block for the process.

#pragma once

#include <jni.h>

#include <cstdint>

#include "base/memory.h"
#include "kernel/player_handle.h"

struct DeviceInfo {
    PlayerHandle* player = nullptr;  // made and ended by the q5wi_ functions
    Vector<uint8_t> content;         // the whole content file, for as long as its player lives

    int32_t frame_width = 0;  // pixels
    int32_t frame_height = 0;
    uint16_t sound_id = 0;  // the last ones handed out
    uint16_t stream_id = 0;

    JNIEnv* environment = nullptr;  // of the thread that draws
    jobject host = nullptr;         // global reference to the object that takes the callbacks
    int32_t entries_at_work = 0;    // more than one when a callback calls the engine
    int32_t launch_type = 0;  // other than 0: the header block is stored in the engine's own order
};

DeviceInfo& device();
