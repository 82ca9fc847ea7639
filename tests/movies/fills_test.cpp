// Gradients, pictures and morph shapes on the screen.

#include <gtest/gtest.h>

#include "authoring/writers/movies/morph_writer.h"
#include "authoring/writers/movies/picture_writer.h"
#include "authoring/writers/pictures/jpeg_writer.h"
#include "content/library/resource_cache.h"
#include "host/device.h"
#include "kernel/player_handle.h"
#include "player/player_wrapper.h"
#include "support/players/movie_player.h"

namespace {

// Writes movies with gradients, pictures and morph shapes, plays them and checks the colour at
// chosen points. The stage is 200 x 200 and the points are given in its coordinates, so an
// expected colour is found by going back through clip and fill to a place in the gradient or
// picture. Half transparent things are mostly seen on white, which gives values such as 127 and
// 191. The last test also watches the memory that pictures take in the cache of the player.
constexpr Pixel kWhite{255, 255, 255}, kRed{255, 0, 0}, kGreen{0, 255, 0}, kBlue{0, 0, 255};
const MovieSettings kStage = {.width = 200, .height = 200};
const std::vector<RampStop> kRedToBlue = {{0, 0xFF0000}, {255, 0x0000FF}};

struct Point {
    int x, y;
    Pixel color;
};

// Callers give a tolerance of 20 where pictures may have gone through JPEG, and 0 where nothing
// may have been drawn.
void expect_points(MoviePlayer& player, std::initializer_list<Point> points, int tolerance = 12)
{
    for (const Point& point : points) {
        const Pixel seen = player.pixel(point.x, point.y);
        EXPECT_TRUE(is_near(seen, point.color, tolerance))
            << point.x << ", " << point.y << ": " << seen;
    }
}

// Puts the placement into a clip of its own, so that the place, turn and scale given to the clip
// come on top of it.
int clip_with(MovieWriter& movie, const Placement& placement)
{
    return movie.define_sprite([&](TimelineWriter& timeline) {
        timeline.place(placement);
        timeline.show_frame();
    });
}

TEST(Fills, GradientsMoveTurnAndFadeWithTheirClips)
{
    MovieWriter movie(kStage);
    // The gradient runs from 40 - 40 = 0 to 40 + 40 = 80, the full length of the bar, with red at
    // its left end and blue at its right.
    const int bar = movie.define_shape_parts(
        {filled({.gradient = kRedToBlue, .place = {40, 10, 40, 40}}, rectangle(0, 0, 80, 20))}, 3);
    // Its middle is at (10, 20) and its radius is 20. Moved by 5, doubled and put at y = 100, the
    // middle comes to (30, 140) and the radius to 40, so (50, 140) is halfway; (85, 175) is 65
    // away and keeps the last colour.
    const int sun = movie.define_shape_parts(
        {filled({.gradient = kRedToBlue, .is_radial = true, .place = {10, 20, 20, 20}},
                rectangle(0, 0, 40, 40))},
        1);
    movie.place({.character = bar, .depth = 1, .x = 10, .y = 10});
    // Turned by 90 degrees, (x, y) of the bar goes to (190 - y, 10 + x), so its (1, 10) is seen at
    // (180, 11).
    movie.place({.character = clip_with(movie, {.character = bar}),
                 .depth = 2,
                 .x = 190,
                 .y = 10,
                 .rotation = 90});
    movie.place({.character = bar, .depth = 3, .x = 10, .y = 40, .alpha = 0.5});
    movie.place({.character = clip_with(movie, {.character = sun, .x = 5}),
                 .depth = 4,
                 .y = 100,
                 .scale_x = 2,
                 .scale_y = 2});
    movie.show_frame();

    MoviePlayer player(movie.finish());
    expect_points(player, {{11, 20, kRed}, {50, 20, {127, 0, 127}}, {88, 20, kBlue}});
    expect_points(player, {{180, 11, kRed}, {180, 50, {127, 0, 127}}, {180, 88, kBlue}});
    expect_points(player, {{11, 50, {255, 127, 127}}, {88, 50, {127, 127, 255}}});
    expect_points(
        player,
        {{30, 140, kRed}, {50, 140, {127, 0, 127}}, {30, 120, {127, 0, 127}}, {85, 175, kBlue}});
}

// Stripes of 3 x 2 cells, so that rows need padding: red, green, blue above blue, red, green.
PictureSource cells(int side)
{
    constexpr uint32_t colours[] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF};
    PictureSource picture = {3 * side, 2 * side};
    // With a side of 9, x = 22 and y = 13 are in column 2 of row 1: (2 + 1 * 2) % 3 = 1, green.
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x)
            picture.pixels.push_back(colours[(x / side + y / side * 2) % 3]);
    }
    return picture;
}

JpegSource as_jpeg_source(const PictureSource& picture)
{
    JpegSource source = {uint32_t(picture.width), uint32_t(picture.height)};
    for (const uint32_t pixel : picture.pixels) {
        source.samples.insert(source.samples.end(),
                              {uint8_t(pixel >> 16), uint8_t(pixel >> 8), uint8_t(pixel)});
    }
    return source;
}

int shape_of(MovieWriter& movie, int picture, double width, double height)
{
    return movie.define_shape_parts(
        {filled({.picture = picture, .is_clipped = true}, rectangle(0, 0, width, height))}, 3);
}

TEST(Fills, PicturesOfAllTagsAndFormatsShow)
{
    const PictureSource source = cells(9);
    const JpegSource photo = as_jpeg_source(source);
    MovieWriter movie(kStage);
    std::vector<int> pictures;
    for (int form = 0; form < 5; ++form)
        pictures.push_back(define_picture(movie, source, LosslessForm(form)));
    // The tables go into the movie once; the next picture is written without its own and relies on
    // them.
    define_jpeg_tables(movie, write_jpeg_tables(photo));
    pictures.push_back(define_jpeg_behind_tables(movie, write_jpeg(photo, {.has_tables = false})));
    pictures.push_back(define_jpeg(movie, write_jpeg(photo)));
    pictures.push_back(
        define_jpeg_with_alpha(movie, write_jpeg(photo), Bytes(source.pixels.size(), 255)));
    for (int row = 0; row < 8; ++row) {
        movie.place({.character = shape_of(movie, pictures[row], 27, 18),
                     .depth = row + 1,
                     .y = row * 20.0});
    }

    // Half black twice, and then what draws nothing: damaged, too wide, not defined, and without
    // any alpha, whatever its colours are.
    const int others[] = {
        define_picture(movie, plain_picture(1, 1, 0x80000000), LosslessForm::indexed_with_alpha),
        define_jpeg_with_alpha(movie, write_jpeg({1, 1, JCS_RGB, Bytes(3)}), {128}),
        define_jpeg(movie, {1, 2, 3}),
        define_picture(movie, plain_picture(3073, 1, 0xFF000000)),
        999,
        define_jpeg_with_alpha(movie, write_jpeg(photo), Bytes(source.pixels.size())),
        define_picture(movie, plain_picture(1, 1, 0x00FFFFFF))};
    // Blue lies at depth 19, under the two pictures without alpha in rows 5 and 6, at depths 25
    // and 26. Checked with a tolerance of 0, it shows if they add even a little of their colours.
    movie.place({.character = movie.define_shape(
                     {{.fill = 0x0000FF, .outlines = {rectangle(100, 100, 110, 140)}}}),
                 .depth = 19});
    for (int row = 0; row < 7; ++row) {
        movie.place({.character = shape_of(movie, others[row], 10, 10),
                     .depth = row + 20,
                     .x = 100,
                     .y = row * 20.0});
    }
    movie.show_frame();

    MoviePlayer player(movie.finish());
    for (int y = 0; y < 160; y += 20) {
        expect_points(
            player,
            {{4, y + 4, kRed}, {13, y + 4, kGreen}, {4, y + 13, kBlue}, {22, y + 13, kGreen}}, 20);
    }
    expect_points(player, {{105, 5, {127, 127, 127}}, {105, 25, {127, 127, 127}}});
    expect_points(player, {{105, 45, kWhite}, {105, 65, kWhite}, {105, 85, kWhite}});
    expect_points(player, {{105, 105, kBlue}, {105, 125, kBlue}}, 0);
}

TEST(Fills, PicturesRepeatOrEndAndTakeTheColourOfTheirClip)
{
    MovieWriter movie(kStage);
    const int picture = define_picture(movie, cells(5));
    // The picture is 15 x 10, doubled to 30 x 20, and begins at x = 10 of the shape. A point at 5
    // is at (5 - 10) / 2 = -2.5 of the picture: repeated, that is 12.5, blue; clipped, it takes
    // the first column, red.
    const auto shape = [&](bool is_clipped) {
        const FillLook fill = {
            .picture = picture, .is_clipped = is_clipped, .place = {10, 0, 2, 2}};
        return movie.define_shape_parts({filled(fill, rectangle(0, 0, 80, 20))}, 3);
    };
    const int repeating = shape(false);
    movie.place({.character = repeating, .depth = 1, .x = 20});
    movie.place({.character = shape(true), .depth = 2, .x = 20, .y = 30});
    movie.place({.character = clip_with(movie, {.character = repeating}),
                 .depth = 3,
                 .x = 190,
                 .y = 100,
                 .rotation = 90,
                 .alpha = 0.5});
    movie.show_frame();

    MoviePlayer player(movie.finish());
    expect_points(player, {{25, 5, kBlue}, {35, 5, kRed}, {65, 5, kRed}, {75, 15, kRed}});
    expect_points(player, {{25, 35, kRed}, {45, 35, kGreen}, {95, 35, kBlue}, {95, 45, kGreen}});
    expect_points(player, {{185, 115, {255, 127, 127}}, {175, 115, {127, 127, 255}}});
}

TEST(Morphs, BlendOutlinesAndStylesAndCanBeMasks)
{
    MovieWriter movie(kStage);
    const int picture = define_picture(movie, cells(5));
    // rectangle() takes a width and a height: halfway between 0 to 20 and 40 to 100 lies 20 to 60,
    // which the points at 22, 58 and 62 test.
    const auto between = [&](const FillLook& start, const FillLook& end, int form) {
        return define_morph(movie, filled(start, rectangle(0, 0, 20, 20)),
                            filled(end, rectangle(40, 0, 60, 20)), form);
    };
    const int plain = between({0xFF0000}, {0x0000FF}, 1);
    // Halfway, the radial gradient has its middle at x = 40 and a radius of 30, and runs from
    // (127, 127, 0) to blue; the picture is doubled and starts at 20; the line is 10 wide. The
    // first morph comes again at the end, as a mask.
    const int morphs[] = {
        plain,
        between({.gradient = kRedToBlue, .is_radial = true, .place = {10, 10, 10, 10}},
                {.gradient = {{0, 0x00FF00}, {255, 0x0000FF}},
                 .is_radial = true,
                 .place = {70, 10, 50, 50}},
                2),
        between({.picture = picture}, {.picture = picture, .place = {40, 0, 3, 3}}, 1),
        define_morph(movie, {.lines = {{2, 0xFF0000}}, .edges = {{{{0, 10}, {100, 10}}, 0, 0, 1}}},
                     {.lines = {{18, 0x0000FF}}, .edges = {{{{0, 10}, {100, 10}}, 0, 0, 1}}}, 2),
        plain};
    const int sheet =
        movie.define_shape({{.fill = 0x00FF00, .outlines = {rectangle(0, 0, 200, 200)}}});
    // The last row masks the depths up to 6, so the sheet shows just inside that morph.
    for (int row = 0; row < 5; ++row) {
        movie.place({.character = morphs[row],
                     .depth = row + 1,
                     .y = row * 30.0,
                     .clip_depth = row == 4 ? 6 : 0});
    }
    movie.place({.character = sheet, .depth = 6});
    // A new player already shows its third frame, as the loop of the last test expects, so the
    // first state must last that long to be seen.
    movie.show_frame(3);
    // A placement without a character changes what is already at that depth. The ratio goes up to
    // 65535, so 32768 is halfway.
    for (int row = 0; row < 5; ++row)
        movie.place({.depth = row + 1, .y = row * 30.0, .ratio = 32768});
    movie.show_frame();
    movie.place({.depth = 1, .x = 100, .alpha = 0.5, .ratio = 32768});
    movie.show_frame();

    MoviePlayer player(movie.finish());
    expect_points(player, {{10, 10, kRed},
                           {30, 10, kWhite},
                           {10, 130, kGreen},
                           {30, 130, kWhite},
                           {50, 103, kWhite}});
    player.tick();
    expect_points(
        player,
        {{10, 10, kWhite}, {22, 10, {127, 0, 127}}, {58, 10, {127, 0, 127}}, {62, 10, kWhite}});
    expect_points(player, {{40, 40, {127, 127, 0}}, {55, 40, {63, 63, 127}}});
    expect_points(player, {{25, 65, kRed}, {35, 65, kGreen}, {25, 75, kBlue}});
    expect_points(player, {{50, 103, {127, 0, 127}}, {50, 107, kWhite}});
    expect_points(player, {{10, 130, kWhite}, {30, 130, kGreen}, {62, 130, kWhite}});
    player.tick();
    // Half transparent on white, (127, 0, 127) becomes (191, 127, 191).
    expect_points(player, {{22, 10, kWhite}, {122, 10, {191, 127, 191}}});
}

// Each picture takes more than half of what the library keeps.
TEST(Fills, PicturesLeaveGpuMemoryAndComeBack)
{
    constexpr int side = 1024;
    constexpr uint32_t one_picture = side * side * 4;
    constexpr Pixel colours[] = {kRed, kGreen, kBlue};
    MovieWriter movie(kStage);
    for (const uint32_t colour : {0xFFFF0000, 0xFF00FF00, 0xFF0000FF}) {
        const Bytes row = {uint8_t(colour >> 16), uint8_t(colour >> 8), uint8_t(colour)};
        JpegSource photo = {side, side, JCS_RGB, row};
        for (size_t i = 3; i < side * side * 3; ++i) photo.samples.push_back(row[i % 3]);
        const ShapePart part =
            filled({.picture = define_jpeg(movie, write_jpeg(photo))}, rectangle(0, 0, 50, 50));
        // Green goes through a morph, so that a picture used by one has to come back as well.
        movie.place({.character = colour == 0xFF00FF00 ? define_morph(movie, part, part)
                                                       : movie.define_shape_parts({part}, 3)});
        movie.show_frame();
    }

    MoviePlayer player(movie.finish());
    const ResourceCache& cache = *device().player->player->cache;
    // The frames count from 0 and begin with the third. Seven of them go round the three pictures
    // more than twice, so each picture has to come back after the other two.
    for (int frame = 2; frame < 9; ++frame, player.tick()) {
        expect_points(player, {{25, 25, colours[frame % 3]}});
        EXPECT_LE(cache.vmemory, 2 * one_picture);
    }

    // Stopping gives back the memory of the pictures, read here through the reference taken
    // before. Then the movie starts again, and green or blue, the second or third picture, shows
    // that pictures load once more.
    q5wi_stop(device().player);
    EXPECT_EQ(cache.vmemory, 0u);
    q5wi_initialize(device().player, nullptr, nullptr);
    q5wi_play(device().player);
    player.setBackgroundColorAlpha(255);
    player.tick();
    const Pixel seen = player.pixel(25, 25);
    EXPECT_TRUE(is_near(seen, kGreen, 12) || is_near(seen, kBlue, 12)) << seen;
}

}  // namespace
