#include <gtest/gtest.h>

#include "authoring/writers/movies/movie_writer.h"
#include "base/memory.h"
#include "host/device.h"
#include "player/player_wrapper.h"
#include "script/run/time_limit.h"
#include "support/gl_objects.h"
#include "support/open_files.h"
#include "support/players/movie_player.h"

namespace {

struct Holdings {
    size_t memory_blocks = 0;
    int64_t gl_objects = 0;
    int64_t open_files = 0;

    bool operator==(const Holdings&) const = default;
};

Holdings count_holdings()
{
    Holdings holdings;
    holdings.memory_blocks = live_block_count();
    holdings.gl_objects = count_gl_objects();
    holdings.open_files = count_open_files();
    return holdings;
}

TEST(PlayerLife, LeavesNothingBehind)
{
    MovieWriter writer({.width = 100, .height = 100});
    const int shape =
        writer.define_shape({{.fill = 0xFF, .line_width = 3, .outlines = {circle(50, 50, 30)}}});
    const int clip = writer.define_sprite([=](TimelineWriter& timeline) {
        timeline.place({.character = shape});
        timeline.show_frame();
    });
    writer.place({.character = clip, .name = "clip"});
    writer.script(R"(
        clip.friends = [clip, {name: "ring"}];
        clip.friends[1].home = clip.friends;
        clip.onEnterFrame = function() { this._rotation += 5; };
    )");
    writer.show_frame();
    const std::vector<uint8_t> movie = writer.finish();

    const auto play = [&] {
        MoviePlayer player(movie, {100, 100});
        player.tick(2);
        ASSERT_TRUE(player.is_playing());
    };
    play();  // the first player also fills what lives as long as the process
    const Holdings before = count_holdings();
    for (int life = 0; life < 1000; ++life) play();
    const Holdings after = count_holdings();
    EXPECT_EQ(after.memory_blocks, before.memory_blocks);
    EXPECT_EQ(after.gl_objects, before.gl_objects);
    EXPECT_EQ(after.open_files, before.open_files);
}

std::vector<uint8_t> movie_with(std::string_view script)
{
    MovieWriter movie;
    movie.script(script);
    movie.show_frame(2);
    return movie.finish();
}

TEST(PlayerLife, StoppedPlayersBeginAnew)
{
    const std::vector<HostCommand> once = {{"begin", {"1"}}}, twice = {once[0], once[0]};
    MoviePlayer player(
        movie_with("count = (count || 0) + 1; fscommand2(\"begin\", count); stop();"));
    PlayerHandle* const handle = device().player;
    EXPECT_EQ(player.commands(), once);
    q5wi_stop(handle);
    EXPECT_EQ(q5wi_play(handle), 0);
    EXPECT_EQ(q5wi_initialize(handle, nullptr, nullptr), 1);
    EXPECT_EQ(q5wi_play(handle), 1);
    EXPECT_EQ(player.commands(), twice);
}

TEST(PlayerLife, FailedTickEndsThePlayerAndTheNextMoviePlays)
{
    MoviePlayer player(movie_with(R"(
        function work() { for (var i = 0; i < 1000; i++) {} }
        onEnterFrame = function() { while (isEndless) work(); };
    )"));
    player.setFlashVar("isEndless", "1");
    set_longest_run(50);
    player.tick();
    set_longest_run(15000);
    EXPECT_FALSE(player.is_playing());
    EXPECT_EQ(device().player, nullptr);
    player.touch_down(1, 1);
    player.resize({50, 50});
    EXPECT_TRUE(MoviePlayer(movie_with("fscommand2(\"plays\");")).is_playing());
}

}  // namespace
