// The host turns, scales and moves the stage. A red square at the upper left tells when it is
// touched.

#include <gtest/gtest.h>

#include <functional>

#include "authoring/writers/movies/movie_writer.h"
#include "host/device.h"
#include "player/player_wrapper.h"
#include "support/players/movie_player.h"

namespace {

std::vector<uint8_t> movie_with_square()
{
    MovieWriter movie({.width = 100, .height = 60, .signature = "CWS"});
    const int shape = movie.define_shape({{.fill = 0xFF0000, .outlines = {rectangle(0, 0, 8, 8)}}});
    const int square = movie.define_sprite([&](TimelineWriter& timeline) {
        timeline.place({.character = shape});
        timeline.show_frame();
    });
    movie.place({.character = square, .x = 26, .y = 16, .name = "square"});  // around 30, 20
    movie.script("square.onPress = function () { fscommand2('pressed'); };");
    movie.show_frame();
    return movie.finish();
}

// Whether the square is shown at the point, and a touch there finds it.
testing::AssertionResult is_square_at(MoviePlayer& player, int x, int y)
{
    player.tick();
    if (!is_near(player.pixel(x, y), {255, 0, 0}))
        return testing::AssertionFailure() << "not shown";
    const size_t presses = player.commands().size();
    player.touch_down(x, y);
    player.touch_up(x, y);
    player.tick();
    if (player.commands().size() == presses) return testing::AssertionFailure() << "not touched";
    return testing::AssertionSuccess();
}

TEST(StageTransform, CommandsAddUpAndAreTakenOutAgain)
{
    MoviePlayer player(movie_with_square(), {100, 60});
    PlayerHandle* const handle = device().player;
    q5wi_setFullupdateMode(handle, 0);
    const struct {
        std::function<void()> command;
        int x, y;
    } steps[] = {
        {[&] { q5wi_resetTransform(handle); }, 30, 20},
        {[&] { q5wi_rotate(handle, 90); }, 60, 10},
        {[&] { q5wi_translate(handle, 10.9, 20); }, 70, 30},
        {[&] { q5wi_resetTransform(handle); }, 30, 20},
        {[&] { q5wi_scale(handle, 2, 2); }, 10, 10},
        {[&] { q5wi_scale(handle, 0, 0), q5wi_resetTransform(handle); }, 30, 20},
        {[&] {
             q5wi_scale(handle, 2, 2), player.resize({200, 120}), q5wi_resetTransform(handle);
         },
         60, 40},
    };
    for (const auto& step : steps) {
        step.command();
        EXPECT_TRUE(is_square_at(player, step.x, step.y)) << "step " << &step - steps;
        EXPECT_EQ(is_near(player.pixel(30, 20), {255, 0, 0}), step.x == 30);
    }
}

TEST(StageTransform, TurnedScreenShowsAllOfTheMovie)
{
    MoviePlayer player(movie_with_square(), {100, 60});
    const struct {
        int quarters;
        ScreenSize surface;
        int x, y;
    } turns[] = {
        {1, {60, 100}, 20, 70}, {2, {100, 60}, 70, 40}, {3, {60, 100}, 40, 30},
        {7, {60, 100}, 40, 30}, {0, {100, 60}, 30, 20}, {1, {60, 100}, 20, 70},
    };
    for (const auto& turn : turns) {
        player.change_surface(turn.surface);
        EXPECT_EQ(q5wi_rotateFrame(device().player, turn.quarters), 1);
        q5wi_updateFullFrameBuffer(device().player);
        EXPECT_TRUE(is_square_at(player, turn.x, turn.y)) << turn.quarters;
        EXPECT_TRUE(is_near(player.pixel(turn.surface.width - 1, turn.surface.height - 1),
                            {255, 255, 255}));
    }
    player.resize({100, 60});
    EXPECT_TRUE(is_square_at(player, 30, 20));
}

TEST(StageTransform, HostLearnsTheSizeOfAMovieWhileItPlays)
{
    const std::vector<uint8_t> movie = movie_with_square();
    MoviePlayer player(movie, {100, 60});
    vrect size;
    EXPECT_EQ(q5wi_getPreferredSize(device().player, &size), 1);
    EXPECT_EQ(size, (vrect{0, 0, 100, 60}));

    const ContentInfo info = q5hi_getContentInfo({.buffer = movie.data(), .size = movie.size()});
    EXPECT_EQ(
        (std::vector<int64_t>{info.right, info.bottom, info.frame_count, info.frame_interval}),
        (std::vector<int64_t>{100, 60, 1, 40}));
    EXPECT_EQ(q5hi_getContentInfo({}).kind, 0);
    EXPECT_TRUE(is_square_at(player, 30, 20));

    player.destroy();
    EXPECT_EQ(q5wi_createFromFile(&device(), nullptr, 0x700000), nullptr);
}

TEST(StageTransform, ASceneTurnsWithTheScreenAndIsHitWhereItShows)
{
    // The host's picture begins with a blue pixel. The plane reaches from 7, 3 to 47, 23.
    MovieWriter movie({.width = 100, .height = 60});
    movie.script(R"(
        scene = new Scene3D(this);
        scene.addCamera(new Camera3D("eye", 90)).setLocalPosZ(120);
        material = new Material3D();
        material.loadFile("memmovie://Picture_4278190335_a");
        plane = scene.addModel(new Model3D("plane"));
        plane.makePlane(material, 96, 48);
        plane.setPosX(-56);
        plane.setPosY(40);
        onMouseDown = function () {
            fscommand2(scene.hitTestPoint2D(_xmouse, _ymouse)[0] == plane ? "hit" : "missed");
        };
        stop();)");
    movie.show_frame();
    MoviePlayer player(movie.finish(), {100, 60});
    const auto found_at = [&](vpoint point) {
        player.touch_down(point.x, point.y);
        player.touch_up(point.x, point.y);
        player.tick();
        const bool is_blue = is_near(player.pixel(point.x, point.y), {0, 0, 255});
        return player.commands().back().name + (is_blue ? " blue" : "");
    };
    const struct {
        int quarters;
        ScreenSize surface;
        vpoint plane, mirrored_in_x, mirrored_in_y;
    } turns[] = {
        {0, {100, 60}, {12, 15}, {88, 15}, {12, 45}}, {1, {60, 100}, {15, 88}, {15, 12}, {45, 88}},
        {2, {100, 60}, {88, 45}, {12, 45}, {88, 15}}, {3, {60, 100}, {45, 12}, {45, 88}, {15, 12}},
        {0, {100, 60}, {12, 15}, {88, 15}, {12, 45}},
    };
    for (const auto& turn : turns) {
        SCOPED_TRACE(turn.quarters);
        player.change_surface(turn.surface);
        q5wi_rotateFrame(device().player, turn.quarters);
        q5wi_updateFullFrameBuffer(device().player);
        player.tick();
        EXPECT_EQ(found_at(turn.plane), "hit blue");
        EXPECT_EQ(found_at(turn.mirrored_in_x), "missed");
        EXPECT_EQ(found_at(turn.mirrored_in_y), "missed");
    }
}

}  // namespace
