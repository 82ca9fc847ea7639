/*
 * Feeds paths made with PathBuilder to ZVGPath::outline() and checks the vertices, box and convex
 * flag that come back. Outlines are in fixed point, so expected values are scaled by kFixedOne and
 * measured ones divided back. The first vertex of a subpath carries the number of its vertices,
 * the closing one included, and later ones carry marks. Lines are compared vertex by vertex;
 * curves are compared with an equal curve or judged by distance, box or vertex count.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "vg/path/path.h"
#include "vg/path/path_builder.h"

namespace {

struct Vertex {
    double x, y;
    // On the first vertex of a subpath this is its vertex count; after that the tests expect 2 at
    // the end of a line and 3 at the vertex that closes the subpath.
    uint32_t word;
};

void expect_vertices(const ZVGPath& path, std::initializer_list<Vertex> expected)
{
    const auto& vertices = path.outline().vertices;
    // A failed ASSERT leaves only this helper, not the calling test, and keeps the loop from
    // indexing past a shorter outline.
    ASSERT_EQ(vertices.size(), expected.size());
    size_t i = 0;
    for (const Vertex& vertex : expected) {
        EXPECT_EQ(vertices[i], (ZVGIntVertex{int32_t(vertex.x * kFixedOne),
                                             int32_t(vertex.y * kFixedOne), vertex.word}))
            << "vertex " << i;
        ++i;
    }
}

}  // namespace

TEST(Flattener, SubpathsAreTidied)
{
    // Without a start, it is the origin.
    expect_vertices(PathBuilder().line(3, 4).path(), {{0, 0, 2}, {3, 4, 2}});
    // Only the last of several starts counts, and relative ones go on from each other.
    expect_vertices(PathBuilder().move(1, 1).move(5, 5).line(6, 5).path(), {{5, 5, 2}, {6, 5, 2}});
    expect_vertices(
        PathBuilder().move(1, 1).add(VG_MOVE_TO | VG_RELATIVE, {4, 4}).line(6, 5).path(),
        {{5, 5, 2}, {6, 5, 2}});
    // A start at the end draws nothing; what is closed stays closed, and the next line begins
    // there.
    expect_vertices(PathBuilder().move(3, 4).path(), {});
    // Closing adds a vertex at the start, so three corners give a count of 4; the second close
    // adds none.
    expect_vertices(PathBuilder().move(1, 0).line(2, 0).line(2, 2).close().close().path(),
                    {{1, 0, 4}, {2, 0, 2}, {2, 2, 2}, {1, 0, 3}});
    expect_vertices(PathBuilder().move(1, 0).line(2, 0).close().line(5, 5).path(),
                    {{1, 0, 3}, {2, 0, 2}, {1, 0, 3}, {1, 0, 2}, {5, 5, 2}});
}

TEST(Flattener, LinesAcrossAndDownAndRelativeOnes)
{
    expect_vertices(PathBuilder()
                        .move(1, 2)
                        .add(VG_HLINE_TO, {5})
                        .add(VG_VLINE_TO | VG_RELATIVE, {3})
                        .add(VG_LINE_TO | VG_RELATIVE, {1, 1})
                        .path(),
                    {{1, 2, 4}, {5, 2, 2}, {5, 5, 2}, {6, 6, 2}});
}

TEST(Flattener, SmoothCurvesContinueTheLastControlPoint)
{
    // The smooth segment mirrors the control point (20, 0) at the end point (40, 0), which gives
    // (60, 0). Its relative end (0, 40) becomes (40, 40).
    const auto first = PathBuilder().move(0, 0).add(VG_QUAD_TO, {20, 0, 40, 0});
    EXPECT_EQ(PathBuilder(first).add(VG_SQUAD_TO | VG_RELATIVE, {0, 40}).path().outline().vertices,
              PathBuilder(first).add(VG_QUAD_TO, {60, 0, 40, 40}).path().outline().vertices);

    // After a line there is no control point to mirror, so the current point (10, 0) takes its
    // place.
    const auto line = PathBuilder().move(0, 0).line(10, 0);
    EXPECT_EQ(PathBuilder(line).add(VG_SCUBIC_TO, {50, 50, 90, 0}).path().outline().vertices,
              PathBuilder(line).add(VG_CUBIC_TO, {10, 0, 50, 50, 90, 0}).path().outline().vertices);
}

TEST(Flattener, CurvesWithinAUnitOfTheirChordAreStraight)
{
    // The control point stands control_y above the chord, and the curve rises half as high. The
    // limit of one unit thus applies to the control point: at 1.01 the curve peaks at only 0.505
    // and still gets a vertex between its ends.
    const auto count = [](double control_y) {
        return PathBuilder()
            .move(0, 0)
            .add(VG_QUAD_TO, {10, control_y, 20, 0})
            .path()
            .outline()
            .vertices.size();
    };
    EXPECT_EQ(count(1), 2u);
    EXPECT_EQ(count(1.01), 3u);
}

// Whatever the curve, each vertex lies on it and no chord leaves it by more than a unit.
TEST(Flattener, CurvesStayWithinAUnit)
{
    constexpr double radius = 100;
    // A quarter of a circle about the origin, in each way of writing it.
    const double k = radius * 0.5522847;
    const auto start = PathBuilder().move(radius, 0);
    // All three end at (0, 100). The last has a negative radius and a rotation of 77 degrees,
    // neither of which may change a circle.
    const ZVGPath paths[] = {
        PathBuilder(start).add(VG_CUBIC_TO, {radius, k, k, radius, 0, radius}).path(),
        PathBuilder(start).add(VG_SCCWARC_TO, {radius, radius, 0, 0, radius}).path(),
        PathBuilder(start).add(VG_SCCWARC_TO, {-radius, radius, 77, 0, radius}).path(),
    };
    for (const ZVGPath& path : paths) {
        const auto& vertices = path.outline().vertices;
        ASSERT_GT(vertices.size(), 4u);
        for (size_t i = 1; i < vertices.size(); ++i) {
            const double x = double(vertices[i].x) / kFixedOne,
                         y = double(vertices[i].y) / kFixedOne;
            // The cubic itself strays from the true circle by almost 0.03 at this radius, so the
            // tolerance cannot be much tighter.
            EXPECT_NEAR(std::hypot(x, y), radius, 0.05);
            const double last_x = double(vertices[i - 1].x) / kFixedOne;
            const double last_y = double(vertices[i - 1].y) / kFixedOne;
            // A chord is farthest from its arc in the middle, and half the sum of its ends is that
            // point.
            EXPECT_GT(std::hypot(x + last_x, y + last_y) / 2, radius - 1);
            // Along this quarter x falls from 100 to 0, so a repeated or backward vertex fails
            // here.
            EXPECT_LT(x, last_x);
        }
        EXPECT_EQ(vertices.back().word, kSegmentEnd);
    }
}

TEST(Flattener, ArcsGoTheWayTheirTypeTells)
{
    // From (10, 0) to (0, 10) around (0, 0) or (10, 10), the short or the long way.
    const struct {
        int type;
        // Counter-clockwise the long arc goes round (10, 10) and reaches 20; clockwise it goes
        // round (0, 0) and reaches -10. Both short arcs stay between 0 and 10.
        double min_x, min_y, max_x, max_y;
    } cases[] = {
        {VG_SCCWARC_TO, 0, 0, 10, 10},
        {VG_SCWARC_TO, 0, 0, 10, 10},
        {VG_LCCWARC_TO, 0, 0, 20, 20},
        {VG_LCWARC_TO, -10, -10, 10, 10},
    };
    for (const auto& c : cases) {
        const ZVGPath path = PathBuilder().move(10, 0).add(c.type, {10, 10, 0, 0, 10}).path();
        const FixedBox& box = path.outline().box;
        EXPECT_NEAR(box.min_x / 65536.0, c.min_x, 0.5) << c.type;
        EXPECT_NEAR(box.min_y / 65536.0, c.min_y, 0.5) << c.type;
        EXPECT_NEAR(box.max_x / 65536.0, c.max_x, 0.5) << c.type;
        EXPECT_NEAR(box.max_y / 65536.0, c.max_y, 0.5) << c.type;
    }
    // Radii that do not reach grow to half a circle; an ellipse without width is a line.
    const ZVGPath grown = PathBuilder().move(0, 0).add(VG_SCWARC_TO, {1, 1, 0, 20, 0}).path();
    // The ends are 20 apart, so the radii of 1 grow to 10 and the half circle peaks at y 10.
    EXPECT_NEAR(grown.outline().box.max_y / 65536.0, 10, 0.2);
    expect_vertices(PathBuilder().move(0, 0).add(VG_SCWARC_TO, {0, 5, 0, 20, 0}).path(),
                    {{0, 0, 2}, {20, 0, 2}});
}

TEST(Flattener, TheLargestCurvesEnd)
{
    // 32767 * 65536 still fits an int32_t; the relative segment below starts at x 32767 and aims
    // at 65534, past that range.
    constexpr double far = 32767;
    const ZVGPath path = PathBuilder()
                             .move(-far, -far)
                             .add(VG_QUAD_TO, {far, far, far, -far})
                             .add(VG_QUAD_TO | VG_RELATIVE, {far, far, far, far})
                             .add(VG_CUBIC_TO, {-far, far, far, far, -far, -far})
                             .add(VG_SCUBIC_TO, {far, -far, far, far})
                             .add(VG_LCWARC_TO, {far, far, far, -far, -far})
                             .path();
    EXPECT_LT(path.outline().vertices.size(), 20000u);
    EXPECT_EQ(path.outline().vertices[0].word, path.outline().vertices.size());
}

TEST(Outline, OnlyOneConvexOutlineIsMarkedSo)
{
    const auto square = PathBuilder().move(0, 0).line(9, 0).line(9, 9).line(0, 9);
    // The convex cases never turn both ways and go round once. The star and the square drawn twice
    // also turn one way throughout but make two full turns, so the direction of turning alone does
    // not decide.
    const struct {
        const char* what;
        PathBuilder path;
        bool is_convex;
    } cases[] = {
        {"square, closed twice", PathBuilder(square).line(0, 0).close(), true},
        {"square, left open", square, true},
        {"with points along its sides",
         PathBuilder().move(0, 0).line(4, 0).line(9, 0).line(9, 9).line(0, 9).line(0, 3).close(),
         true},
        {"other way round", PathBuilder().move(0, 0).line(0, 9).line(9, 9).line(9, 0).close(),
         true},
        {"half an ellipse", PathBuilder().move(0, 0).add(VG_QUAD_TO, {50, 90, 100, 0}).close(),
         true},
        {"notched", PathBuilder().move(0, 0).line(9, 0).line(3, 3).line(0, 9).close(), false},
        {"bow tie", PathBuilder().move(0, 0).line(9, 9).line(9, 0).line(0, 9).close(), false},
        {"twice around", PathBuilder(square).line(0, 0).line(9, 0).line(9, 9).line(0, 9), false},
        {"star", PathBuilder().move(5, 0).line(8, 9).line(0, 3).line(10, 3).line(2, 9).close(),
         false},
        {"spike along a side",
         PathBuilder().move(0, 0).line(9, 0).line(15, 0).line(9, 0).line(9, 9).line(0, 9), false},
        {"line", PathBuilder().move(0, 0).line(9, 9).close(), false},
        {"two squares", PathBuilder(square).move(20, 0).line(29, 0).line(29, 9), false},
        {"nothing", PathBuilder().move(0, 0), false},
    };
    for (const auto& c : cases) EXPECT_EQ(c.path.path().outline().is_convex, c.is_convex) << c.what;
}
