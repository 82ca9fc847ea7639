// What the host sends between two ticks waits in the player's queue.

#include <gtest/gtest.h>

#include "display/input/event_queue.h"
#include "host/device.h"
#include "player/instance/player_wrapper.h"
#include "support/movie_player.h"
#include "support/movie_writer.h"

namespace {

std::vector<uint8_t> empty_movie()
{
    MovieWriter movie({.width = 100, .height = 100});
    movie.show_frame();
    return movie.finish();
}

EventQueue& queue() { return *device().player->player->event_queue; }

PlayerEvent next_event()
{
    PlayerEvent event;
    EXPECT_TRUE(q5_eventQueuePop(queue(), event));
    return event;
}

TEST(HostInput, TouchesAndKeysReachTheQueue)
{
    MoviePlayer player(empty_movie(), {100, 100});
    player.touch_down(30, 40);
    player.touch_up(31, 42);
    player.key_down(37);
    player.key_down(65, 'a');

    EXPECT_EQ(next_event().type, PlayerEventType::mouse_position)
        << "a touch brings its place along";
    const PlayerEvent down = next_event();
    EXPECT_EQ(down.type, PlayerEventType::mouse_down);
    EXPECT_EQ(down.x, 30);
    EXPECT_EQ(down.y, 40);
    EXPECT_EQ(next_event().type, PlayerEventType::mouse_up);
    const PlayerEvent left = next_event();
    EXPECT_EQ(left.type, PlayerEventType::key_down);
    EXPECT_EQ(left.value, 37u << 16 | 1);
    EXPECT_EQ(next_event().value, 65u << 16 | 97 << 8 | 97);

    player.touch_down(1, 1);
    player.call("eventQueueDeleteAll", "()I");
    PlayerEvent none;
    EXPECT_FALSE(q5_eventQueuePop(queue(), none));
}

TEST(HostInput, PausedPlayersTakeNoInput)
{
    MoviePlayer player(empty_movie(), {100, 100});
    q5wi_pause(device().player);
    player.touch_down(1, 1);
    PlayerEvent none;
    EXPECT_FALSE(q5_eventQueuePop(queue(), none));
    q5wi_resume(device().player);
    player.touch_down(1, 1);
    EXPECT_EQ(next_event().type, PlayerEventType::mouse_position);
}

TEST(HostInput, ResizeReachesTheStage)
{
    MoviePlayer player(empty_movie(), {100, 100});
    player.resize({300, 150});
    const vsrect2& stage = device().player->display.stage;
    EXPECT_EQ(stage.w, 300 * kUnitsPerPixel);
    EXPECT_EQ(stage.h, 150 * kUnitsPerPixel);
}

}  // namespace
