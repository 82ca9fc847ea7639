// Touches, focus commands and timers on their whole way: from the Java host to the picture.

#include <gtest/gtest.h>

#include <thread>

#include "authoring/writers/movies/button_writer.h"
#include "display/input/focus.h"
#include "kernel/swf_player.h"
#include "support/players/movie_player.h"
#include "support/vector_canvas.h"

namespace {

// A button at (20, 20) to (60, 60) that is red, green under the pointer, and blue when pressed.
std::vector<uint8_t> movie_with_button(const char* script = "")
{
    MovieWriter movie({.width = 100, .height = 100});
    const auto square = [&](uint32_t color) {
        return movie.define_shape({{.fill = color, .outlines = {rectangle(0, 0, 40, 40)}}});
    };
    // The red square is also the hit area, so the button takes touches on its whole 40 by 40
    // square in each look.
    const int button = define_button(
        movie, {.looks = {{square(0xFF0000), ButtonLook::up | ButtonLook::hit_area},
                          {square(0x00FF00), ButtonLook::over},
                          {square(0x0000FF), ButtonLook::down}},
                .actions = {{.on = ButtonAction::release,
                             .script = "setTimeout(function() { fscommand2('later'); }, 1);"}}});
    movie.place({.character = button, .x = 20, .y = 20});
    movie.script(script);
    movie.show_frame();
    return movie.finish();
}

// The screen is twice the stage, so the button covers 40 to 120 in screen pixels. A touch at (30,
// 30) would hit it only if it were wrongly read in stage units; (110, 110) is (55, 55) on the
// stage and does hit.
TEST(Touch, PressesAButtonOnAScaledStage)
{
    MoviePlayer player(movie_with_button(), {200, 200});
    player.setFullupdateMode(0);
    player.touch_down(30, 30);
    player.touch_up(30, 30);
    player.tick();
    EXPECT_TRUE(is_near(player.pixel(80, 80), kRed));

    player.touch_down(110, 110);
    player.tick();
    EXPECT_TRUE(is_near(player.pixel(80, 80), kBlue));
    player.touch_up(110, 110);
    player.tick();
    EXPECT_TRUE(is_near(player.pixel(80, 80), kGreen));

    // Outlasts the timer of 1 ms that the release has set. A single 'later' also shows that the
    // first touch released nothing.
    std::this_thread::sleep_for(std::chrono::milliseconds(3));
    player.tick(2);
    EXPECT_EQ(player.commands(), (std::vector<HostCommand>{{"later", {}}}));
}

// The first touch misses the button, but its release moves the whole clip by 30, so the button now
// covers 50 to 90 across. The point (85, 40) lies outside its old place, which ended at 60.
TEST(Touch, FindsAButtonInACachedClipThatHasMoved)
{
    MoviePlayer player(
        movie_with_button("cacheAsBitmap = true; onMouseUp = function() { _x = 30; };"),
        {100, 100});
    player.touch_down(0, 0);
    player.touch_up(0, 0);
    player.tick();
    player.touch_down(85, 40);
    player.tick();
    EXPECT_TRUE(is_near(player.pixel(85, 40), kBlue));
}

TEST(Touch, FocusCommandsShowAndHideTheRectangle)
{
    constexpr Pixel yellow = {255, 255, 0, 255};
    MoviePlayer player(movie_with_button(), {100, 100});
    player.setFullupdateMode(0);
    player.handlePlayerEvent(HostEventCode::focus, int(FocusMove::first));
    player.tick();
    EXPECT_TRUE(is_near(player.pixel(40, 40), kGreen));
    // One pixel inside the button's left edge at 20, where the rectangle covers the button's own
    // colour.
    EXPECT_TRUE(is_near(player.pixel(21, 40), yellow));

    player.handlePlayerEvent(HostEventCode::focus, int(FocusMove::clear));
    player.tick();
    EXPECT_TRUE(is_near(player.pixel(21, 40), kRed));
}

}  // namespace
