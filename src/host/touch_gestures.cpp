/*
 * Judges a touch from the points the host reports, keeping all state in the caller's TouchTracker.
 * OnLButtonDN starts it afresh, each OnLButtonDNMove measures the step from the last point, and
 * OnLButtonUP decides between tap and flick. Only after that does touch_event carry a final
 * gesture.
 */
#include "host/touch_gestures.h"

#include <algorithm>
#include <cstdlib>

#include "base/numbers.h"
#include "script/values/number_text.h"

namespace {

constexpr int32_t kShortestFlick = 15;   // pixels between two points of the touch
constexpr float kSlowestFlick = 200.0f;  // pixels per second

TouchDirection direction_of(int32_t dx, int32_t dy, bool is_along_x)
{
    if (is_along_x) return dx > 0 ? TouchDirection::right : TouchDirection::left;
    return dy > 0 ? TouchDirection::down : TouchDirection::up;
}

}  // namespace

void OnLButtonDN(TouchTracker& touch, int32_t x, int32_t y, int32_t time)
{
    // Fields not named here fall back to their defaults, which clears the gesture, direction and
    // largest step of the previous touch.
    touch = {.last_x = x, .last_y = y, .last_time = time, .velocity = touch.velocity};
}

void OnLButtonDNMove(TouchTracker& touch, int32_t x, int32_t y, int32_t time)
{
    const int32_t dx = x - touch.last_x, dy = y - touch.last_y;
    // A tie counts as vertical: a step of (10, 10) is down.
    const bool is_along_x = std::abs(dx) > std::abs(dy);
    const int32_t step = std::max(std::abs(dx), std::abs(dy));
    // A report from the same point keeps the direction and speed of the last real step.
    if (step != 0) {
        touch.direction = direction_of(dx, dy, is_along_x);
        // 30 pixels in 50 ms make 600 pixels per second.
        touch.velocity = float(step) / float(time - touch.last_time) * 1000.0f;
    }
    touch.largest_step = std::max(touch.largest_step, step);
    touch.last_x = x;
    touch.last_y = y;
    touch.last_time = time;
}

void OnLButtonUP(TouchTracker& touch)
{
    // The velocity may still be that of an earlier touch, so it is the largest step that makes a
    // touch without movement a tap.
    const bool is_flick = touch.largest_step >= kShortestFlick && touch.velocity > kSlowestFlick;
    touch.gesture = is_flick ? Gesture::flick : Gesture::tap;
}

std::array<String, 6> touch_event(const TouchTracker& touch)
{
    return {"TouchEvent",
            convert_integer_to_string(int32_t(touch.gesture)),
            convert_integer_to_string(int32_t(touch.direction)),
            convert_integer_to_string(touch.last_x),
            convert_integer_to_string(touch.last_y),
            convert_integer_to_string(to_integer<int32_t>(touch.velocity))};
}
