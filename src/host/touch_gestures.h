// Follows the one touch on the screen and tells at its end whether it was a flick.

#pragma once

#include <array>
#include <cstdint>

#include "base/memory.h"

// The numbers are those that scripts see.
enum class Gesture : int32_t { under_way = 0, flick = 3, tap = 4 };
enum class TouchDirection : int32_t { right = 0, left = 1, down = 2, up = 3, none = 4 };

struct TouchTracker {
    Gesture gesture = Gesture::under_way;
    TouchDirection direction = TouchDirection::none;  // of the last step
    int32_t largest_step = 0;
    int32_t last_x = 0, last_y = 0;
    int32_t last_time = 0;
    float velocity = 0;  // of the last step, in pixels per second; stays for the next touch
};

// Coordinates are pixels, times are the host's milliseconds, which may wrap.
void OnLButtonDN(TouchTracker& touch, int32_t x, int32_t y, int32_t time);
void OnLButtonDNMove(TouchTracker& touch, int32_t x, int32_t y, int32_t time);
void OnLButtonUP(TouchTracker& touch);

// The event "TouchEvent" for the scripts: its name, gesture, direction, last point (x, y) and
// velocity, all as texts.
std::array<String, 6> touch_event(const TouchTracker& touch);
