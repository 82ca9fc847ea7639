#include "content/shapes/edge_chains.h"

#include <gtest/gtest.h>

#include "content/shapes/shape_object.h"
#include "support/gl_surface.h"

namespace {

struct Line {
    vspoint from, to;
};

StyleUnit unit_of(const std::vector<Line>& lines, EdgeSide side = EdgeSide::fill0)
{
    StyleUnit unit;
    for (const Line& line : lines) q5_VGAddLine(unit, side, line.from, line.to);
    return unit;
}

// The points of each chain, from its start to its end.
std::vector<std::vector<vspoint>> points_of(const StyleUnit& unit)
{
    std::vector<std::vector<vspoint>> points;
    for (const EdgeChain& chain : unit.chains) {
        points.push_back({chain.start});
        for (uint32_t i = chain.first; i != kNoEdge; i = unit.edges[i].next) {
            EXPECT_EQ(unit.edges[i].start, points.back().back()) << "the edges hang together";
            points.back().push_back(unit.edges[i].end);
        }
        EXPECT_EQ(points.back().back(), chain.end);
    }
    return points;
}

constexpr vspoint a = {0, 0}, b = {10, 0}, c = {10, 10}, d = {0, 10}, e = {50, 50}, f = {50, 60};

TEST(EdgeChains, EdgesInAnyOrderBecomeOutlines)
{
    const std::vector<std::vector<Line>> orders = {
        {{a, b}, {b, c}, {c, d}, {d, a}},
        {{c, d}, {a, b}, {d, a}, {b, c}},
        {{d, a}, {c, d}, {b, c}, {a, b}},
    };
    for (const auto& lines : orders) {
        for (const EdgeSide side : {EdgeSide::fill0, EdgeSide::fill1}) {
            StyleUnit unit = unit_of(lines, side);
            q5_mergeUnits(unit);
            const auto points = points_of(unit);
            ASSERT_EQ(points.size(), 1u);
            EXPECT_EQ(points[0].size(), 5u);
            EXPECT_TRUE(unit.chains[0].is_closed());
        }
    }
}

TEST(EdgeChains, ClosedOutlinesAreNotTornApart)
{
    // Two squares that share the corner a, and a piece that leads there.
    const vspoint g = {-10, 0}, h = {-10, -10}, i = {0, -10};
    StyleUnit unit =
        unit_of({{e, a}, {a, b}, {b, c}, {c, d}, {d, a}, {a, g}, {g, h}, {h, i}, {i, a}});
    q5_mergeUnits(unit);
    size_t edges = 0;
    for (const auto& points : points_of(unit)) edges += points.size() - 1;
    EXPECT_EQ(edges, 9u);
}

TEST(EdgeChains, OpenAreasAreDroppedButForTheLast)
{
    StyleUnit unit = unit_of({{a, b}, {c, d}, {e, f}, {d, e}});
    q5_mergeUnits(unit);
    EXPECT_EQ(points_of(unit), (std::vector<std::vector<vspoint>>{{a, b}, {c, d, e, f}}));
    q5_removeUnusedFillPath(unit);
    EXPECT_EQ(points_of(unit), (std::vector<std::vector<vspoint>>{{c, d, e, f}}));

    StyleUnit upright = unit_of({{e, f}, {a, b}});
    q5_removeUnusedFillPath(upright);
    EXPECT_EQ(upright.chains.size(), 2u) << "only the ends' x counts";
}

// A square of 40 pixels with a hole of 20 in its middle, then a line of its own style.
TEST(EdgeChains, PathsHaveHolesAndLines)
{
    const GLSurface surface(64, 64);
    ASSERT_EQ(vgCreateContextZKI(64, 64), 1);
    {
        SubShape shape;
        add_style(shape, SolidFill{.colour = 0xFF0000});
        add_style(shape, std::monostate{});
        add_style(shape, StrokeLook{.colour = 0x00FF00, .width = 1});
        Vector<StyleUnit> units(3);
        const auto add_square = [](StyleUnit& unit, int32_t from, int32_t to) {
            const vspoint corners[] = {{from, from}, {to, from}, {to, to}, {from, to}};
            for (int i = 0; i < 4; ++i) {
                q5_VGAddLine(unit, EdgeSide::fill0, corners[i], corners[(i + 1) % 4]);
            }
        };
        add_square(units[0], 0, 40 * 32);
        add_square(units[0], 10 * 32, 30 * 32);
        add_square(units[1], 0, 64 * 32);
        q5_VGAddLine(units[2], EdgeSide::line, {0, 50 * 32}, {60 * 32, 50 * 32});
        q5_VGAddLine(units[2], EdgeSide::line, {0, 60 * 32}, {60 * 32, 60 * 32});
        EXPECT_EQ(q5_generateVGPaths(shape, units), 3u) << "one fill and two lines";

        ASSERT_EQ(shape.fill_paths.entries.size(), 1u);
        ASSERT_EQ(shape.stroke_paths.entries.size(), 2u);
        EXPECT_EQ(shape.stroke_paths.entries[0].style, 2u);
        ovgDrawPath(shape.fill_paths.entries[0].path->get(), VG_FILL_PATH);
        EXPECT_EQ(ovgGetError(), VG_NO_ERROR);
    }
    EXPECT_EQ(surface.pixel(5, 5).alpha, 255);
    EXPECT_EQ(surface.pixel(20, 20).alpha, 0) << "the hole";
    EXPECT_EQ(surface.pixel(35, 20).alpha, 255);
    EXPECT_EQ(surface.pixel(50, 20).alpha, 0);
    vgDestroyContextZKI();
}

}  // namespace
