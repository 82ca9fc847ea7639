// Wide lines as they come out of GL.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

#include "support/vector_canvas.h"

namespace {

struct Point {
    float x, y;
};

float distance_to_segment(Point p, Point a, Point b)
{
    const float dx = b.x - a.x, dy = b.y - a.y, squares = dx * dx + dy * dy;
    const float part = ((p.x - a.x) * dx + (p.y - a.y) * dy) / squares;
    const float t = std::clamp(part, 0.0f, 1.0f);
    return std::hypot(p.x - a.x - t * dx, p.y - a.y - t * dy);
}

}  // namespace

// Pixels nearer to the line than half its width are painted, all others are not: no cracks where
// its parts meet, no marks left behind.
TEST(LinePixels, RoundLinesCoverWhatIsNearThem)
{
    constexpr int32_t size = 100;
    const VectorCanvas canvas(size, size);
    const VGHandle red = canvas.color(0xFF0000FF);
    ovgSeti(VG_STROKE_CAP_STYLE, VG_CAP_ROUND);
    ovgSeti(VG_STROKE_JOIN_STYLE, VG_JOIN_ROUND);

    std::mt19937 random(7);
    for (int round = 0; round < 60; ++round) {
        // On every second round all corners are at whole pixels, where edges pass through the
        // middle of many pixels.
        const auto place = [&] {
            const float at = 15 + float(random() % 70000) / 1000;
            return round % 2 ? at : std::round(at);
        };
        const float width = 3 + float(random() % 16);
        Point points[5];
        float coordinates[10];
        for (int i = 0; i < 5; ++i) {
            points[i] = {place(), place()};
            coordinates[2 * i] = points[i].x;
            coordinates[2 * i + 1] = points[i].y;
        }
        const uint8_t segments[] = {VG_MOVE_TO, VG_LINE_TO, VG_LINE_TO, VG_LINE_TO, VG_LINE_TO};
        const VGHandle path =
            ovgCreatePath(0, VG_PATH_DATATYPE_F, 1, 0, 0, 0, VG_PATH_CAPABILITY_ALL);
        ovgAppendPathData(path, 5, segments, coordinates);
        ovgClear(0, 0, size, size);
        canvas.stroke(path, red, width);

        const std::vector<uint8_t> pixels = canvas.surface().pixels();
        for (int32_t y = 0; y < size; ++y) {
            for (int32_t x = 0; x < size; ++x) {
                const Point middle = {float(x) + 0.5f, float(size - y) - 0.5f};
                float nearest = size;
                for (int i = 0; i < 4; ++i)
                    nearest =
                        std::min(nearest, distance_to_segment(middle, points[i], points[i + 1]));
                if (std::abs(nearest - width / 2) < 0.3f) continue;
                const bool is_red = pixels[size_t(y * size + x) * 4 + 1] == 0;
                ASSERT_EQ(is_red, nearest < width / 2)
                    << middle.x << ", " << middle.y << ", round " << round << ", width " << width;
            }
        }
    }
}
