// The screen as the host has set it up: there, gone, too slow to show a picture, of another size or
// colour.

#include <EGL/egl.h>
#include <gtest/gtest.h>

#include <cstdio>
#include <functional>

#include "host/device.h"
#include "support/players/movie_player.h"
#include "support/writers/movie_writer.h"

namespace {

int swaps_to_fail = 0;

std::vector<uint8_t> quiet_movie()
{
    MovieWriter movie({.width = 100, .height = 100});
    movie.place(
        {.character = movie.define_shape({{.fill = 0xFF0000, .outlines = {circle(50, 50, 30)}}})});
    movie.show_frame();
    return movie.finish();
}

}  // namespace

// The engine finds this one before the system's. Surfaces in memory have nothing to swap.
extern "C" EGLBoolean eglSwapBuffers(EGLDisplay, EGLSurface)
{
    return swaps_to_fail > 0 && swaps_to_fail-- ? EGL_FALSE : EGL_TRUE;
}

namespace {

TEST(Screen, PictureThatWasNotShownIsDrawnAgain)
{
    MoviePlayer player(quiet_movie(), {100, 100});
    player.tick(2);
    int shown = player.shown_frames();
    player.tick(2);
    ASSERT_EQ(player.shown_frames(), shown) << "nothing moves";

    const auto change_with_next_tick = [&] {
        player.call("setBackgroundColorAlpha", "(I)I", 128);
        player.tick();
    };
    const auto change_at_once = [&] {
        player.call("setBackgroundColor", "(IIII)I", 0, 0, 255, 255);
    };
    for (const std::function<void()>& change :
         {std::function<void()>(change_with_next_tick), std::function<void()>(change_at_once)}) {
        const uint32_t quiet_ticks = device().player->player->ticks_without_present;
        swaps_to_fail = 1;
        change();
        EXPECT_EQ(swaps_to_fail, 0);
        EXPECT_EQ(player.shown_frames(), shown);
        EXPECT_GE(device().player->player->ticks_without_present, quiet_ticks);
        player.tick();
        EXPECT_EQ(player.shown_frames(), ++shown);
        player.tick();
        EXPECT_EQ(player.shown_frames(), shown);
    }
    EXPECT_TRUE(is_near(player.pixel(5, 5), {0, 0, 255})) << player.pixel(5, 5);
}

TEST(Screen, WithoutASurfaceNothingPlays)
{
    MoviePlayer player{std::string("nothing")};
    const std::string path = testing::TempDir() + "ketu-screen-test";
    write_file(path, quiet_movie());
    const auto launch = [&] {
        player.call("launch", "(Ljava/lang/String;II)I", player.text(path), 100, 100);
        return player.is_playing();
    };
    const EGLDisplay display = eglGetCurrentDisplay();
    const EGLSurface surface = eglGetCurrentSurface(EGL_DRAW);
    const EGLContext context = eglGetCurrentContext();
    eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    EXPECT_FALSE(launch());
    eglMakeCurrent(display, surface, surface, context);
    EXPECT_TRUE(launch());
    std::remove(path.c_str());
}

}  // namespace
