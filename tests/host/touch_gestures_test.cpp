#include "host/touch_gestures.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

struct Point {
    int32_t x, y, time;
};

// "gesture direction x y velocity" of the event after the touch.
std::string event_of(TouchTracker& touch, const std::vector<Point>& points)
{
    OnLButtonDN(touch, points[0].x, points[0].y, points[0].time);
    for (size_t i = 1; i < points.size(); ++i) {
        OnLButtonDNMove(touch, points[i].x, points[i].y, points[i].time);
    }
    OnLButtonUP(touch);
    const auto event = touch_event(touch);
    EXPECT_EQ(event[0], "TouchEvent");
    std::string texts;
    for (size_t i = 1; i < event.size(); ++i) texts += (i > 1 ? " " : "") + std::string(event[i]);
    return texts;
}

TEST(TouchGestures, FlicksAreLongAndFast)
{
    const struct {
        const char* what;
        std::vector<Point> points;
        const char* event;
    } cases[] = {
        {"to the right", {{0, 0, 0}, {40, 5, 100}}, "3 0 40 5 400"},
        {"to the left", {{50, 9, 0}, {20, 9, 50}}, "3 1 20 9 600"},
        {"too slow, up", {{0, 0, 0}, {0, -30, 300}}, "4 3 0 -30 100"},
        {"too short, both axes alike", {{0, 0, 0}, {10, 10, 10}}, "4 2 10 10 1000"},
        {"exactly at both limits", {{0, 0, 0}, {15, 0, 75}}, "4 0 15 0 200"},
        {"long first, then held", {{0, 0, 0}, {0, 20, 50}, {0, 20, 900}}, "3 2 0 20 400"},
        {"long first, then slow", {{0, 0, 0}, {0, 20, 50}, {0, 21, 150}}, "4 2 0 21 10"},
        {"at one and the same time", {{0, 0, 7}, {20, 0, 7}}, "3 0 20 0 2147483647"},
        {"while the host's clock wraps",
         {{0, 0, INT32_MAX}, {20, 0, INT32_MIN + 49}},
         "3 0 20 0 400"},
    };
    for (const auto& c : cases) {
        TouchTracker tracker;
        EXPECT_EQ(event_of(tracker, c.points), c.event) << c.what;
    }
}

TEST(TouchGestures, TapKeepsVelocityOfEarlierTouch)
{
    TouchTracker tracker;
    EXPECT_EQ(event_of(tracker, {{1, 2, 0}}), "4 4 1 2 0");
    event_of(tracker, {{0, 0, 0}, {40, 5, 100}});
    EXPECT_EQ(event_of(tracker, {{100, 100, 200}}), "4 4 100 100 400");
}

}  // namespace
