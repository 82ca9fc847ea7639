// The code that a clip or button brings along for events: each entry names the events that run it.

#pragma once

#include <cstdint>

#include "base/memory.h"

struct CodeBlock;

struct ClipActionEntry {
    uint32_t event_flags = 0;  // bits of ClipEventFlags
    uint8_t key_code = 0;      // of a key-press event
    Shared<CodeBlock> code;
};

struct ClipActionBlock {
    uint32_t all_event_flags = 0;  // a union of all entries
    Vector<ClipActionEntry> entries;
};
