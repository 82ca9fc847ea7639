/*
 * Strokes small paths and probes the resulting triangles with points, so most checks say which
 * places a line covers and not how it is cut up. PathBuilder describes a path in units, stroke()
 * hands its outline and a LineStyle to zvgStrokePath, and covers() scales each probe to the
 * fixed-point coordinates of the triangles. The test of the kept line calls zvgStrokePath
 * directly, because it has to see the same path stroked more than once.
 */
#include "vg/path/stroker.h"

#include <gtest/gtest.h>

#include <cmath>

#include "vg/path/path_builder.h"

namespace {

// Whether a point (units) is inside one of the triangles.
bool covers(const LineTriangles& line, double x, double y)
{
    // The cross product of the edge with the way from a to the point; its sign tells on which side
    // the point lies. Converting to double before subtracting keeps far coordinates from
    // overflowing.
    const auto side = [&](ZVGIntVector2 a, ZVGIntVector2 b) {
        return (double(b.x) - a.x) * (y * kFixedOne - a.y) -
               (double(b.y) - a.y) * (x * kFixedOne - a.x);
    };
    for (size_t i = 0; i < line.points.size(); i += 3) {
        const auto* p = &line.points[i];
        const double a = side(p[0], p[1]), b = side(p[1], p[2]), c = side(p[2], p[0]);
        // The three values add up to twice the signed area, wherever the point is. Without this
        // check a triangle shrunk to one point would give three zeros and cover everything.
        const bool has_area = a + b + c != 0;
        // Either winding counts, and so does a point right on an edge.
        if (has_area && ((a >= 0 && b >= 0 && c >= 0) || (a <= 0 && b <= 0 && c <= 0))) return true;
    }
    return false;
}

// Returns by value, so callers hold their own triangles and not the ones that zvgStrokePath keeps
// between calls.
LineTriangles stroke(const PathBuilder& builder, const LineStyle& style)
{
    return zvgStrokePath(builder.path().outline(), style);
}

// A place in units, not in fixed point, and whether the line has to cover it.
struct Probe {
    double x, y;
    bool is_covered;
};

void expect_probes(const char* what, const LineTriangles& line, std::initializer_list<Probe> probes)
{
    for (const Probe& probe : probes)
        EXPECT_EQ(covers(line, probe.x, probe.y), probe.is_covered)
            << what << " at " << probe.x << ", " << probe.y;
}

}  // namespace

TEST(Stroker, AStraightLineIsTwoTriangles)
{
    constexpr int32_t one = kFixedOne;
    const LineTriangles line = stroke(PathBuilder().line(10, 0), {.width = 2});
    // The two triangles share the diagonal from (0, -1) to (10, 1). The comparison also fixes the
    // order of the points, so another way to split the rectangle would fail here.
    const Vector<ZVGIntVector2> expected = {{10 * one, one}, {0, one},         {0, -one},
                                            {0, -one},       {10 * one, -one}, {10 * one, one}};
    EXPECT_EQ(line.points, expected);
    EXPECT_EQ(line.box, (FixedBox{0, -one, 10 * one, one}));
}

// On both sides of a curve, the line ends half its width away from the middle.
TEST(Stroker, CurvesKeepTheirWidth)
{
    // The smooth segment mirrors the control point to (120, -70), so the wave bends both ways and
    // each side of the line is once the inner and once the outer one.
    const auto wave =
        PathBuilder().move(0, 0).add(VG_QUAD_TO, {40, 70, 80, 0}).add(VG_SQUAD_TO, {160, 0});
    for (const float width : {2.0f, 3.0f, 7.5f, 20.0f}) {
        const LineTriangles line = stroke(wave, {.width = width});
        const ZVGPath path = wave.path();
        const auto& vertices = path.outline().vertices;
        for (size_t i = 2; i + 2 < vertices.size(); ++i) {
            const double x = (double(vertices[i].x) + vertices[i + 1].x) / 2 / kFixedOne;
            const double y = (double(vertices[i].y) + vertices[i + 1].y) / 2 / kFixedOne;
            const double dx = double(vertices[i + 1].x) - vertices[i].x;
            const double dy = double(vertices[i + 1].y) - vertices[i].y;
            // One over the length, with either sign, turns (-dy, dx) into a unit normal to each
            // side. For width 2 the probes then lie 0.98 from the middle, which must be covered,
            // and 1.3, which must not.
            for (const double side : {-1 / std::hypot(dx, dy), 1 / std::hypot(dx, dy)}) {
                const double inside = side * (width / 2 - 0.02), outside = side * (width / 2 + 0.3);
                EXPECT_TRUE(covers(line, x - dy * inside, y + dx * inside)) << width << " at " << i;
                EXPECT_FALSE(covers(line, x - dy * outside, y + dx * outside))
                    << width << " at " << i;
            }
        }
    }
}

TEST(Stroker, CornersAreMitredUpToTheLimit)
{
    // Into the corner at (20, 0) and back at an angle; the tip lies half a width / sin(angle / 2)
    // beyond it.
    const struct {
        double angle;  // degrees between the two lines
        // Compared with 1 / sin(angle / 2): 90 degrees give 1.414, between the limits 1.41 and
        // 1.42; 30 degrees give 3.86 and 28 give 4.13, on either side of 4; 10 degrees give 11.47,
        // just below 11.5.
        float limit;
        bool is_mitred;
    } cases[] = {
        {90, 4, true},  {90, 1.42f, true}, {90, 1.41f, false}, {30, 4, true},
        {28, 4, false}, {10, 4, false},    {10, 11.5f, true},
    };
    for (const auto& c : cases) {
        const double angle = c.angle * 3.14159265 / 180;
        const LineTriangles line =
            stroke(PathBuilder().line(20, 0).line(20 - 20 * std::cos(angle), 20 * std::sin(angle)),
                   {.width = 4, .miter_limit = c.limit});
        // Stops 0.1 short of the tip, where only a mitre reaches. At 90 degrees that is 2.73 from
        // the corner, while a bevel ends at 1.41.
        const double reach = 2 / std::sin(angle / 2) - 0.1;
        const double x = 20 + reach * std::cos(angle / 2), y = -reach * std::sin(angle / 2);
        EXPECT_EQ(covers(line, x, y), c.is_mitred) << c.angle << " degrees, limit " << c.limit;
        // Just outside the corner the line is covered with or without a mitre, so a join beyond
        // the limit leaves no gap.
        EXPECT_TRUE(covers(line, 20 + 0.1 * std::cos(angle / 2), -0.1 * std::sin(angle / 2)));
    }
}

TEST(Stroker, JoinsAndCaps)
{
    const auto corner = PathBuilder().line(20, 0).line(20, 20);
    const auto with = [](VGCapStyle cap, VGJoinStyle join) {
        return LineStyle{.width = 8, .cap = cap, .join = join};
    };
    // The outer corner is at (24, -4), the ends at (0, 0) and (20, 20).
    expect_probes("butt, miter", stroke(corner, with(VG_CAP_BUTT, VG_JOIN_MITER)),
                  {{23.9, -3.9, true}, {-0.1, 0, false}, {20, 20.1, false}});
    // Half the width is 4, so the bevel runs from (20, -4) to (24, 0), where x - y = 24: the first
    // probe has 23.8, the second 24.4. Square caps add 4 units beyond each end.
    expect_probes("square, bevel", stroke(corner, with(VG_CAP_SQUARE, VG_JOIN_BEVEL)),
                  {{21.9, -1.9, true},
                   {22.2, -2.2, false},
                   {-3.9, 3.9, true},
                   {-4.1, 0, false},
                   {16.1, 23.9, true},
                   {20, 24.1, false}});
    // Round parts end 4 units from the corner or the end: (22.7, -2.7) is 3.82 away from (20, 0),
    // (23, -3) is 4.24.
    expect_probes("round, round", stroke(corner, with(VG_CAP_ROUND, VG_JOIN_ROUND)),
                  {{22.7, -2.7, true},
                   {23, -3, false},
                   {-3.9, 0, true},
                   {-3, 3, false},
                   {20, 23.9, true},
                   {17, 23, false}});
}

TEST(Stroker, ClosedLinesHaveACornerWhereTheyBegan)
{
    const auto square = PathBuilder().line(20, 0).line(20, 20).line(0, 20);
    // Just inside the mitre tip at (-2, -2). Two butt ends meeting at (0, 0) would leave this
    // place empty.
    const Probe corner_probe = {-1.9, -1.9, true};
    expect_probes("closed", stroke(PathBuilder(square).close(), {.width = 4}), {corner_probe});
    // Here the closing segment has no length, and still the corner must be joined.
    expect_probes("closed twice", stroke(PathBuilder(square).line(0, 0).close(), {.width = 4}),
                  {corner_probe});
    expect_probes("without a closing segment", stroke(PathBuilder(square).line(0, 0), {.width = 4}),
                  {corner_probe});
    // Ending one unit short of the start keeps the line open, so neither end reaches the probe.
    expect_probes("open", stroke(PathBuilder(square).line(0, 1), {.width = 4}),
                  {{-1.9, -1.9, false}});
    // Segments without length have no direction to join; the corners at (0, 0) and (20, 0) must
    // come from the neighbours that have one.
    const auto repeated = PathBuilder().line(0, 0).line(20, 0).line(20, 0).line(20, 20).line(0, 20);
    expect_probes("with repeated points", stroke(PathBuilder(repeated).close(), {.width = 4}),
                  {corner_probe, {21.9, -1.9, true}});
}

TEST(Stroker, DashesFollowTheLine)
{
    const struct {
        const char* what;
        // Dash and gap lengths in turn. The last of an odd count is dropped, a negative length
        // counts as zero, so {4, -2, 0, 2} draws like {4, 2}, and a pattern that adds up to
        // nothing leaves the line solid.
        Vector<float> pattern;
        // Where in the pattern the line starts, wrapped to its length: with a length of 6, -1
        // starts in the last unit of the gap, and 601 = 100 * 6 + 1 draws the same as 1.
        float phase;
        const char* drawn;  // one sign for each unit of the line
    } cases[] = {
        {"plain", {4, 2}, 0, "####..####"},
        {"phase", {4, 2}, 1, "###..####."},
        {"phase before the start", {4, 2}, -1, ".####..###"},
        {"phase beyond the pattern", {4, 2}, 601, "###..####."},
        {"odd element", {4, 2, 1}, 0, "####..####"},
        {"negative element", {4, -2, 0, 2}, 0, "####..####"},
        {"without length", {0, 0}, 0, "##########"},
        {"negative only", {-4, -2}, 3, "##########"},
        {"shorter than a unit", {0.25f, 0.25f}, 0, "##########"},
    };
    for (const auto& c : cases) {
        // The same along one line and around a corner.
        const LineStyle style = {.width = 2, .dash_pattern = c.pattern, .dash_phase = c.phase};
        const LineTriangles straight = stroke(PathBuilder().line(10, 0), style);
        const LineTriangles bent = stroke(PathBuilder().line(5, 0).line(5, 5), style);
        for (int unit = 0; unit < 10; ++unit) {
            const bool is_drawn = c.drawn[unit] == '#';
            EXPECT_EQ(covers(straight, unit + 0.5, 0.3), is_drawn) << c.what << " at " << unit;
            if (unit <= 6) continue;  // the corner covers the others
            // The second leg starts after 5 units, so the middle of unit 7 is at y = 7.5 - 5 =
            // 2.5. The pattern must run on through the corner and not start anew.
            EXPECT_EQ(covers(bent, 5.3, unit - 4.5), is_drawn) << c.what << ", bent, " << unit;
        }
    }
}

TEST(Stroker, TheLineIsKeptUntilOutlineOrStyleChange)
{
    ZVGPath path = PathBuilder().line(10, 0).path();
    const LineStyle thin = {.width = 2}, wide = {.width = 4};
    const auto* const points = zvgStrokePath(path.outline(), thin).points.data();
    path.outline().line.points[0].x = 77;  // tells whether it is made again
    EXPECT_EQ(zvgStrokePath(path.outline(), thin).points[0].x, 77);
    EXPECT_EQ(zvgStrokePath(path.outline(), thin).points.data(), points);
    EXPECT_EQ(zvgStrokePath(path.outline(), wide).box.max_y, 2 * kFixedOne);

    // Adds a leg from (10, 0) down to (10, 5) under the same style. Its butt end puts the lower
    // edge of the box at 5, so a line kept from before would show as 2.
    append_segments(path, std::initializer_list<uint8_t>{VG_VLINE_TO},
                    std::initializer_list<int32_t>{5 * kFixedOne});
    EXPECT_EQ(zvgStrokePath(path.outline(), wide).box.max_y, 5 * kFixedOne);
}

TEST(Stroker, ExtremeLinesEnd)
{
    constexpr double far = 32767;
    // Nearly folds back on itself, then repeats a point and adds a very short segment: sharp
    // angles, no direction and tiny lengths in one path.
    const auto zigzag = PathBuilder()
                            .move(-far, -far)
                            .line(far, far)
                            .line(-far, -far + 1)
                            .line(far, far)
                            .line(far, far)
                            .line(far - 0.1, far)
                            .close();
    for (const float width : {0.0f, 1.5f, 1e9f, 3e38f}) {
        for (const VGJoinStyle join : {VG_JOIN_MITER, VG_JOIN_ROUND, VG_JOIN_BEVEL}) {
            const LineTriangles line = stroke(
                zigzag, {.width = width, .cap = VG_CAP_ROUND, .join = join, .miter_limit = 3e38f});
            // Where the points land is left open; the stroker has to return, and with whole
            // triangles. An empty result passes too.
            EXPECT_EQ(line.points.size() % 3, 0u);
        }
    }
}
