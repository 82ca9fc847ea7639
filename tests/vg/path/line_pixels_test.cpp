// Wide lines as they come out of GL.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <string>

#include "support/vector_canvas.h"

namespace {

struct Point {
    float x, y;
};

// Projects p onto the line through a and b and clamps the foot to the segment. For a (0, 0), b
// (10, 0) and p (13, 4), part is 1.3, t becomes 1 and the distance is 5. The two ends must differ,
// as squares is a divisor.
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

    // A fixed seed draws the same lines on each run, so a reported round can be repeated.
    std::mt19937 random(7);
    for (int round = 0; round < 60; ++round) {
        // On every second round all corners are at whole pixels, where edges pass through the
        // middle of many pixels.
        const auto place = [&] {
            // Corners lie between 15 and 85 and half a width is at most 9, so no line reaches the
            // edge of the surface.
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
                // Rows are stored from the top while y points up, so row 0 has its middle at 99.5.
                const Point middle = {float(x) + 0.5f, float(size - y) - 0.5f};
                float nearest = size;
                for (int i = 0; i < 4; ++i)
                    nearest =
                        std::min(nearest, distance_to_segment(middle, points[i], points[i + 1]));
                // Pixels whose middle is within 0.3 of the line's edge may go either way and are
                // not judged.
                if (std::abs(nearest - width / 2) < 0.3f) continue;
                // The second byte is green, which is 0 in the red of the line but not in the
                // background.
                const bool is_red = pixels[size_t(y * size + x) * 4 + 1] == 0;
                ASSERT_EQ(is_red, nearest < width / 2)
                    << middle.x << ", " << middle.y << ", round " << round << ", width " << width;
            }
        }
    }
}

TEST(LinePixels, ShortStepsAndThinCornersKeepTheirShape)
{
    const auto ring = [](double radius, int steps) {
        std::string path;
        for (int i = 0; i < steps; ++i) {
            const double angle = i * 6.283185307 / steps;
            path += (i ? " L " : "M ") + std::to_string(radius * std::cos(angle)) + ' ' +
                    std::to_string(radius * std::sin(angle));
        }
        return path + " Z";
    };
    // The cases are a step of 0.9 within a straight line, a corner cut by a tiny diagonal, a
    // circle of 1000 steps, a ring almost filled by its own width, and a sharp turn back. In the
    // fourth, at scale 8, the stroke reaches from 1.6 to 17.6 pixels from the middle, so 16 is
    // painted and the centre stays white. In the last, a full mitre would run about 37 units past
    // the corner and cover (175, 99).
    const struct {
        std::string path;
        float width, origin, scale;
        Point painted, left_white;
    } cases[] = {
        {"M 10 70 L 50 70 L 50.9 70 L 90 70", 6, 0, 1, {50, 70}, {50, 74}},
        {"M 10 100 L 60 100 L 60.5 100.5 L 60.5 140", 10, 0, 1, {63, 97}, {66, 94}},
        {ring(120, 1000), 8, 125, 1, {248, 125}, {240, 125}},
        {ring(1.2, 16), 2, 125, 8, {141, 125}, {125, 125}},
        {"M 110 100 L 160 100 L 110 102 L 110 140 L 240 140", 1.5f, 0, 1, {158, 100}, {175, 99}},
    };
    for (const auto& c : cases) {
        const VectorCanvas canvas(250, 250);
        canvas.place(c.origin, c.origin, c.scale, c.scale);
        canvas.stroke(canvas.path(c.path.c_str()), canvas.color(0x000000FF), c.width);
        const auto at = [&](Point p) { return canvas.at(int32_t(p.x), int32_t(p.y)); };
        EXPECT_TRUE(is_near(at(c.painted), kBlack)) << c.path.substr(0, 40);
        EXPECT_TRUE(is_near(at(c.left_white), kWhite)) << c.path.substr(0, 40);
    }
}

// A sparse line is covered with its own triangles, a dense one with its box.
TEST(LinePixels, TranslucentLinesPaintEachPixelOnce)
{
    for (const float width : {4.0f, 100.0f}) {
        const VectorCanvas canvas(300, 300);
        const VGHandle crossing = canvas.path("M 10 10 L 290 290 L 290 10 L 10 290");
        // Alpha 0x80 over white leaves 127; where the lines cross at (150, 150), painting twice
        // would leave about 63.
        canvas.stroke(crossing, canvas.color(0x00000080), width);
        EXPECT_TRUE(is_near(canvas.at(150, 150), {127, 127, 127})) << width;
        // The small triangle is a second subpath, so this outline does not count as convex. A mark
        // left by the stroke would show as a pixel that is not red.
        canvas.fill(canvas.path("M 0 0 L 300 0 L 300 300 L 0 300 Z M 1 1 L 2 1 L 1 2 Z"),
                    canvas.color(0xFF0000FF));
        EXPECT_TRUE(is_near(canvas.at(150, 150), kRed)) << "a mark is left at " << width;
    }
}
