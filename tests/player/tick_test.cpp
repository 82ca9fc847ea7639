#include <gtest/gtest.h>

#include "kernel/player_handle.h"
#include "player/player_operations.h"

namespace {

TEST(Tick, NextOneComesAfterWhatIsLeftOfTheFrameAndLaterInQuietMovies)
{
    const struct {
        const char* what;
        uint32_t interval, elapsed, quiet_ticks;  // before
        uint32_t delay, next_delay, quiet_ticks_after;
    } cases[] = {
        {"in time", 41, 10, 5, 31, 31, 6},
        {"after a picture was shown", 41, 10, 0, 31, 31, 1},
        {"exactly as long as a frame", 41, 41, 5, 1, 1, 6},
        {"too late", 41, 50, 5, 1, 1, 6},
        {"quiet for 200 ticks", 41, 10, 200, 31, 31, 201},
        {"quiet for longer", 41, 10, 201, 100, 31, 201},
        {"quiet and too late", 41, 50, 201, 100, 1, 201},
    };
    for (const auto& c : cases) {
        PlayerHandle handle;
        SwfPlayer player(handle);
        player.frame_interval = c.interval;
        player.ticks_without_present = c.quiet_ticks;
        EXPECT_EQ(delay_of_next_tick(player, c.elapsed), c.delay) << c.what;
        EXPECT_EQ(player.next_delay, c.next_delay) << c.what;
        EXPECT_EQ(player.ticks_without_present, c.quiet_ticks_after) << c.what;
    }
}

}  // namespace
