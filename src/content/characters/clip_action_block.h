// The code that a clip or button brings along for events: each entry names the events that run it.

#pragma once

#include <cstdint>

#include "base/memory.h"

struct CodeBlock;

// The clip-event mask of SWF files, and above it the bits of the engine's own events.
struct ClipEventFlags {
    enum : uint32_t {
        load = 0x1,
        enter_frame = 0x2,
        unload = 0x4,
        mouse_move = 0x8,
        mouse_down = 0x10,
        mouse_up = 0x20,
        key_down = 0x40,
        key_up = 0x80,
        data = 0x100,
        initialize = 0x200,
        press = 0x400,
        release = 0x800,
        release_outside = 0x1000,
        roll_over = 0x2000,
        roll_out = 0x4000,
        drag_over = 0x8000,
        drag_out = 0x10000,
        key_press = 0x20000,
        construct = 0x40000,
        set_focus = 0x100000,
        kill_focus = 0x200000,
        changed = 0x400000,
        scroller = 0x800000,
    };
};

struct ClipActionEntry {
    uint32_t event_flags = 0;  // bits of ClipEventFlags
    uint8_t key_code = 0;      // of a key-press event
    Shared<CodeBlock> code;
};

struct ClipActionBlock {
    uint32_t all_event_flags = 0;  // a union of all entries
    Vector<ClipActionEntry> entries;
};

// The event flags of a button action, from its condition word (BUTTONCONDACTION). Bits 9 to 15 of
// the word are the key of a key press.
uint32_t q5_eventProcess_Util_ConvertEventFlag(uint16_t condition);
