// Remembers what the host measured and drew with its fonts, so that a text that did not change
// costs no call.

#pragma once

#include <cstdint>

#include "base/memory.h"

struct DeviceFontKey {
    String face;
    uint32_t style = 0;  // 1 italic, 2 bold, 4 underline
    uint16_t size = 0;   // pixels
    bool operator==(const DeviceFontKey&) const = default;
};

// One text in one font, with its measure, its picture or both.
struct DeviceFontDrawItem {
    String text;
    DeviceFontKey font;

    bool has_measure = false;
    uint16_t measure_limit = 0;  // pixels that the text could take
    uint16_t measured_size = 0;  // bytes of the text that fitted
    uint16_t measured_width = 0, measured_height = 0;

    Vector<uint8_t> image;  // coverage, a byte for each pixel
    uint16_t image_width = 0, image_height = 0;
};

struct DeviceFontDrawPool {
    static constexpr size_t kLimit = 5;

    Vector<DeviceFontDrawItem> items;  // oldest first
    DeviceFontKey current_font;        // the one that the host uses now
};

// An empty pool. It ends with its last owner.
Shared<DeviceFontDrawPool> q5a_deviceFontDrawPoolInit();
