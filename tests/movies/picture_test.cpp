// What a user sees of a movie.

#include <gtest/gtest.h>

#include "authoring/writers/movies/movie_writer.h"
#include "support/players/movie_player.h"

namespace {

constexpr Pixel kWhite{255, 255, 255}, kRed{255, 0, 0}, kGreen{0, 255, 0}, kBlue{0, 0, 255};
constexpr MovieSettings kSquareStage{.width = 200, .height = 200};

TEST(Picture, ShapesHaveTheirHolesEdgesAndColours)
{
    MovieWriter movie(kSquareStage);
    const int ring = movie.define_shape(
        {{.fill = 0xFF0000, .outlines = {circle(50, 50, 40), circle(50, 50, 20)}}});
    const int glass = movie.define_shape(
        {{.fill = 0x0000FF, .fill_alpha = 128, .outlines = {rectangle(0, 0, 60, 60)}}});
    const int frame = movie.define_shape(
        {{.line_width = 1, .line_color = 0x00FF00, .outlines = {rectangle(10.5, 10.5, 40, 40)}}});
    movie.place({.character = ring, .depth = 1});
    movie.place({.character = glass, .depth = 2, .x = 120, .y = 20});
    movie.place({.character = frame, .depth = 3, .y = 120});
    movie.show_frame();

    MoviePlayer player(movie.finish());
    const struct {
        int x, y;
        Pixel color;
        const char* what;
    } points[] = {
        {50, 20, kRed, "the ring above its hole"},
        {80, 50, kRed, "the ring beside its hole"},
        {50, 50, kWhite, "the hole"},
        {15, 15, kWhite, "a corner outside the ring"},
        {150, 50, {127, 127, 255}, "half-transparent blue on white"},
        {30, 130, kGreen, "a thin line"},
        {30, 150, kWhite, "inside an outline without a fill"},
    };
    for (const auto& point : points) {
        EXPECT_TRUE(is_near(player.pixel(point.x, point.y), point.color))
            << point.what << ": " << player.pixel(point.x, point.y);
    }
}

TEST(Picture, ClipsOverlapByDepthAndAreTurnedScaledAndFaded)
{
    MovieWriter movie(kSquareStage);
    const int red = movie.define_shape({{.fill = 0xFF0000, .outlines = {rectangle(0, 0, 20, 20)}}});
    const int green =
        movie.define_shape({{.fill = 0x00FF00, .outlines = {rectangle(0, 0, 20, 20)}}});
    const int both = movie.define_sprite([=](TimelineWriter& timeline) {
        timeline.place({.character = green, .depth = 5, .x = 10});
        timeline.place({.character = red, .depth = 2});
        timeline.show_frame();
    });
    movie.place({.character = both, .depth = 1, .x = 20, .y = 20, .scale_x = 2, .scale_y = 2});
    movie.place({.character = both, .depth = 2, .x = 150, .y = 20, .rotation = 90});
    movie.place({.character = both, .depth = 3, .x = 20, .y = 120, .alpha = 0.5});
    movie.show_frame();

    MoviePlayer player(movie.finish());
    EXPECT_TRUE(is_near(player.pixel(30, 40), kRed));
    EXPECT_TRUE(is_near(player.pixel(50, 40), kGreen)) << "the higher depth covers the lower one";
    EXPECT_TRUE(is_near(player.pixel(75, 55), kGreen));
    EXPECT_TRUE(is_near(player.pixel(140, 25), kRed));
    EXPECT_TRUE(is_near(player.pixel(140, 45), kGreen)) << "turned clockwise, right becomes down";
    EXPECT_TRUE(is_near(player.pixel(25, 130), {255, 127, 127}));
}

TEST(Picture, TimelinesMoveReplaceAndRemove)
{
    MovieWriter movie(kSquareStage);
    const int red = movie.define_shape({{.fill = 0xFF0000, .outlines = {rectangle(0, 0, 20, 20)}}});
    const int blue =
        movie.define_shape({{.fill = 0x0000FF, .outlines = {rectangle(0, 0, 20, 20)}}});
    movie.place({.character = red, .depth = 1});
    movie.show_frame();
    movie.place({.depth = 1, .x = 100});
    movie.show_frame();
    movie.remove(1);
    movie.place({.character = blue, .depth = 1, .x = 100});
    movie.show_frame();

    // Each frame at the place of the first and of the second square; then the movie begins again.
    constexpr Pixel frames[][2] = {{kRed, kWhite}, {kWhite, kRed}, {kWhite, kBlue}, {kRed, kWhite}};
    MoviePlayer player(movie.finish());
    for (int frame = 3; frame <= 7; ++frame) {
        const Pixel* const expected = frames[(frame - 1) % 3];
        EXPECT_TRUE(is_near(player.pixel(10, 10), expected[0]))
            << frame << ": " << player.pixel(10, 10);
        EXPECT_TRUE(is_near(player.pixel(110, 10), expected[1]))
            << frame << ": " << player.pixel(110, 10);
        player.tick();
    }
}

TEST(Picture, FitsTheScreen)
{
    MovieWriter movie({.width = 100, .height = 100, .background = 0x0000FF});
    const int red = movie.define_shape({{.fill = 0xFF0000, .outlines = {rectangle(0, 0, 50, 50)}}});
    movie.place({.character = red});
    movie.show_frame();

    MoviePlayer player(movie.finish(), {200, 200});
    EXPECT_TRUE(is_near(player.pixel(90, 90), kRed));
    EXPECT_TRUE(is_near(player.pixel(110, 110), kBlue));

    player.resize({400, 200});
    player.tick();
    EXPECT_TRUE(is_near(player.pixel(190, 90), kRed)) << "the movie stands in the middle";
    EXPECT_TRUE(is_near(player.pixel(210, 90), kBlue));
}

}  // namespace
