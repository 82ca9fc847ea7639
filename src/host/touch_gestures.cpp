#include "host/touch_gestures.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "base/numbers.h"

namespace {

constexpr int32_t kShortestFlick = 15;   // pixels between two points of the touch
constexpr float kSlowestFlick = 200.0f;  // pixels per second

TouchDirection direction_of(int32_t dx, int32_t dy, bool is_along_x)
{
    if (is_along_x) return dx > 0 ? TouchDirection::right : TouchDirection::left;
    return dy > 0 ? TouchDirection::down : TouchDirection::up;
}

String decimal(int32_t number)
{
    char digits[12];
    return String(digits, size_t(std::snprintf(digits, sizeof digits, "%d", number)));
}

}  // namespace

void TouchGestures::OnLButtonDN(int32_t x, int32_t y, int32_t time)
{
    gesture_ = Gesture::under_way;
    direction_ = TouchDirection::none;
    largest_step_ = 0;
    last_x_ = x;
    last_y_ = y;
    last_time_ = time;
}

void TouchGestures::OnLButtonDNMove(int32_t x, int32_t y, int32_t time)
{
    const int32_t dx = x - last_x_, dy = y - last_y_;
    const bool is_along_x = std::abs(dx) > std::abs(dy);
    const int32_t step = std::max(std::abs(dx), std::abs(dy));
    if (step != 0) {
        direction_ = direction_of(dx, dy, is_along_x);
        velocity_ = float(step) / float(time - last_time_) * 1000.0f;
    }
    largest_step_ = std::max(largest_step_, step);
    last_x_ = x;
    last_y_ = y;
    last_time_ = time;
}

void TouchGestures::OnLButtonUP()
{
    const bool is_flick = largest_step_ >= kShortestFlick && velocity_ > kSlowestFlick;
    gesture_ = is_flick ? Gesture::flick : Gesture::tap;
}

std::array<String, 6> TouchGestures::touch_event() const
{
    return {"TouchEvent",     decimal(int32_t(gesture_)), decimal(int32_t(direction_)),
            decimal(last_x_), decimal(last_y_),           decimal(to_integer<int32_t>(velocity_))};
}
