// Drawing only what has changed gives the same pictures as drawing everything.

#include <gtest/gtest.h>

#include "support/hostile/busy_movie.h"
#include "support/players/movie_player.h"

namespace {

// The pictures of so many ticks, pixel by pixel.
std::vector<Pixel> play(const std::vector<uint8_t>& movie, ScreenSize screen, int update_mode)
{
    constexpr int ticks = 20;
    MoviePlayer player(movie, screen);
    // Set before the first tick, so every recorded picture comes from the same mode. They follow
    // one another by tick, then row, then column, which the test's index sums rely on.
    player.setFullupdateMode(update_mode);
    std::vector<Pixel> pictures;
    for (int tick = 0; tick < ticks; ++tick) {
        player.tick();
        for (int y = 0; y < screen.height; ++y) {
            for (int x = 0; x < screen.width; ++x) pictures.push_back(player.pixel(x, y));
        }
    }
    return pictures;
}

TEST(UpdateModes, ShowTheSamePictures)
{
    constexpr int only_changes = 0, everything = 1;
    for (uint32_t seed = 1; seed <= 20; ++seed) {
        const std::vector<uint8_t> movie = busy_movie(seed);
        // Odd movies play at their own size and even ones at 150 by 90.
        const ScreenSize screen =
            seed % 2 ? ScreenSize{kBusyWidth, kBusyHeight} : ScreenSize{150, 90};
        const std::vector<Pixel> partial = play(movie, screen, only_changes);
        const std::vector<Pixel> whole = play(movie, screen, everything);
        for (size_t i = 0; i < whole.size(); ++i) {
            // Turns the index back into a position. At 150 by 90 a picture has 13500 pixels, so
            // index 27310 is tick 2, place 310, which is x 10 and y 2.
            const int place = int(i) % (screen.width * screen.height);
            ASSERT_TRUE(is_near(partial[i], whole[i], 0))
                << "movie " << seed << ", tick " << int(i) / (screen.width * screen.height)
                << ", at " << place % screen.width << ", " << place / screen.width << ": "
                << partial[i] << " in place of " << whole[i];
        }
    }
}

}  // namespace
