// Shapes as authoring tools store them: areas that share their edges, in any order.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

#include "authoring/writers/movies/movie_writer.h"
#include "support/players/movie_player.h"

namespace {

constexpr Pixel kWhite{255, 255, 255}, kRed{255, 0, 0}, kGreen{0, 255, 0}, kBlue{0, 0, 255};

struct Point {
    int x, y;
    Pixel color;
    const char* what;
};

void expect_points(MoviePlayer& player, std::initializer_list<Point> points)
{
    for (const Point& point : points) {
        const Pixel seen = player.pixel(point.x, point.y);
        EXPECT_TRUE(is_near(seen, point.color)) << point.what << ": " << seen;
    }
}

// A square of crooked cells in shades of green. Only its outer edges have a single fill.
ShapePart mosaic(int size)
{
    constexpr int cells = 8;
    const double cell_size = double(size) / cells;
    ShapePart part;
    for (int i = 0; i < cells * cells; ++i)
        part.fills.push_back({0x004000u + uint32_t(i * 2) * 256});

    const auto corner = [&](int x, int y) {
        const bool is_inside = x % cells != 0 && y % cells != 0;
        const double shift = is_inside ? cell_size / 4 : 0;
        return OutlinePoint{x * cell_size + shift * std::sin(x * 2 + y),
                            y * cell_size + shift * std::cos(x + y * 2)};
    };
    const auto fill_at = [](int x, int y) {
        return x < 0 || y < 0 || x >= cells || y >= cells ? 0 : y * cells + x + 1;
    };
    for (int y = 0; y <= cells; ++y) {
        for (int x = 0; x <= cells; ++x) {
            const OutlinePoint from = corner(x, y);
            if (x < cells) {
                OutlinePoint to = corner(x + 1, y);
                if (y % cells != 0) to.control = {(from.x + to.x) / 2, from.y + cell_size / 3};
                part.edges.push_back({{from, to}, fill_at(x, y - 1), fill_at(x, y)});
            }
            if (y < cells) {
                part.edges.push_back({{from, corner(x, y + 1)}, fill_at(x, y), fill_at(x - 1, y)});
            }
        }
    }
    return part;
}

TEST(Shapes, NeighboursMeetWithoutGaps)
{
    constexpr ScreenSize screen{100, 100};
    const Placement placements[] = {
        {.x = -10, .y = -10},
        {.x = 3, .y = -138, .scale_x = 2.37, .scale_y = 2.21, .rotation = 33},
        {.x = 130, .y = -20, .scale_x = -2.3, .scale_y = 1.1},
    };
    for (Placement placement : placements) {
        MovieWriter movie({.width = 100, .height = 100, .background = 0xFF00FF});
        placement.character = movie.define_shape_parts({mosaic(120)}, 2);
        movie.place(placement);
        movie.show_frame();

        MoviePlayer player(movie.finish(), screen);
        int gaps = 0;
        for (int y = 0; y < screen.height; ++y) {
            for (int x = 0; x < screen.width; ++x) gaps += player.pixel(x, y).red > 0;
        }
        EXPECT_EQ(gaps, 0) << "turned by " << placement.rotation;
    }
}

// The edges of closed outlines one by one, with what lies inside and outside of each.
struct Border {
    Outline outline;  // clockwise, straight
    int inside, outside;
};

std::vector<Edges> shuffled_edges(const std::vector<Border>& borders)
{
    std::vector<Edges> edges;
    std::mt19937 random(1);
    for (const auto& [outline, inside, outside] : borders) {
        for (size_t i = 0; i < outline.size(); ++i) {
            const OutlinePoint from = outline[i], to = outline[(i + 1) % outline.size()];
            if (random() % 2) {
                edges.push_back({{from, to}, outside, inside});
            } else {
                edges.push_back({{to, from}, inside, outside});
            }
        }
    }
    std::ranges::shuffle(edges, random);
    return edges;
}

TEST(Shapes, EdgesMayComeInAnyOrderAndDirection)
{
    MovieWriter movie({.width = 200, .height = 200});
    ShapePart part{.fills = {{0xFF0000}, {0x00FF00}, {0x0000FF}}};
    part.edges = shuffled_edges({{rectangle(0, 0, 100, 100), 1, 0},
                                 {rectangle(10, 10, 80, 80), 2, 1},
                                 {rectangle(20, 20, 30, 30), 0, 2},
                                 {rectangle(60, 60, 20, 20), 3, 2},
                                 {rectangle(65, 65, 10, 10), 2, 3}});
    movie.place({.character = movie.define_shape_parts({part}, 1), .x = 50, .y = 50});
    movie.show_frame();

    MoviePlayer player(movie.finish());
    expect_points(player, {
                              {45, 100, kWhite, "outside"},
                              {55, 100, kRed, "the frame"},
                              {65, 120, kGreen, "the area inside"},
                              {85, 85, kWhite, "its hole"},
                              {112, 112, kBlue, "an island"},
                              {120, 120, kGreen, "the pond on the island"},
                          });
}

TEST(Shapes, StylesMayBeManyAndChangeOnTheWay)
{
    constexpr int count = 300, columns = 20;
    for (const int form : {2, 3, 4}) {
        ShapePart many, more{.fills = {{0xFF0000}}, .lines = {{4, 0x0000FF}}};
        for (int i = 0; i < count; ++i) {
            many.fills.push_back({i == count - 1 ? 0x00FF00u : 0u});
            many.lines.push_back({2, i == count - 1 ? 0x0000FFu : 0u});
            const double x = i % columns * 10, y = i / columns * 10;
            many.edges.push_back(
                {{{x, y}, {x + 10, y}, {x + 10, y + 10}, {x, y + 10}, {x, y}}, 0, i + 1});
        }
        many.edges.push_back({{{0, 160}, {200, 160}}, 0, 0, count});
        more.edges.push_back({{{0, 170}, {50, 170}, {50, 190}, {0, 190}, {0, 170}}, 0, 1});
        more.edges.push_back({{{100, 190}, {180, 190, {{140, 150}}}}, 0, 0, 1});

        MovieWriter movie({.width = 200, .height = 200});
        movie.place({.character = movie.define_shape_parts({many, more}, form)});
        movie.show_frame();
        MoviePlayer player(movie.finish());
        expect_points(player, {
                                  {185, 145, {0, 0, 0}, "the last but one of the fills"},
                                  {195, 145, kGreen, "the last fill"},
                                  {100, 160, kBlue, "the last line"},
                                  {25, 180, kRed, "a fill of the second table"},
                                  {140, 170, kBlue, "a curved line of the second table"},
                                  {140, 185, kWhite, "below the curve, which is no area"},
                              });
    }
}

}  // namespace
