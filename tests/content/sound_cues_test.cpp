#include "authoring/writers/movies/sound_writer.h"
#include "content/bare_movie.h"

namespace {

TEST(SoundCues, StartAndStopGoThroughTheRegistry)
{
    MovieWriter writer;
    const int sound = define_sound(writer, {.data = {1}});
    for (const SoundStart& start :
         {SoundStart{99}, {sound}, {sound}, {.sound = sound, .stops = true}}) {
        start_sound(writer, start);
        writer.show_frame();
    }
    BareMovie movie(writer);
    const auto& playing = movie.pool.event_sounds.entries;
    const auto play_frame = [&](ReplayMode mode) {
        movie.parser.replay = mode;
        EXPECT_EQ(movie.read_frame(), 1);
    };

    play_frame(ReplayMode::none);
    play_frame(ReplayMode::go_to);
    EXPECT_TRUE(playing.empty()) << "neither an unknown sound, nor one on the way to another frame";
    const uint16_t platform_id = device().sound_id;
    play_frame(ReplayMode::none);
    ASSERT_EQ(playing.size(), 1u);
    EXPECT_EQ(playing[0].resource_id, sound);
    EXPECT_NE(device().sound_id, platform_id);
    EXPECT_EQ(movie.handle.kernel.sound_ids.size(), 1u);
    play_frame(ReplayMode::none);
    EXPECT_TRUE(playing.empty());
    EXPECT_TRUE(movie.handle.kernel.sound_ids.empty());
}

TEST(SoundCues, AStreamStartsWithTwoBlocksAndTakesNewPlayIds)
{
    MovieWriter writer;
    sound_stream_head(writer, {.compression = 2, .sample_count = 576});
    for (int block = 1; block <= 43; ++block) {
        sound_stream_block(writer, {64, 2, 0, 0, 1, 2, 3});
        if (block == 5) sound_stream_block(writer, {0, 0});  // silence, which does not count
        writer.show_frame();
    }
    BareMovie movie(writer);
    for (int block = 1; block <= 43; ++block) {
        ASSERT_EQ(movie.read_frame(), 1);
        const size_t play_ids = (block >= 2) + (block >= 22) + (block >= 43);
        EXPECT_EQ(movie.pool.stream_sounds.entries.size(), play_ids) << block;
        // The blocks that start it have a platform id of their own.
        EXPECT_EQ(movie.handle.kernel.stream_ids.size(), size_t(std::min(block - 1, 2))) << block;
        EXPECT_EQ(movie.pool.is_first_stream_block, block == 2) << block;
        EXPECT_EQ(movie.stream().sound.gathered.size(), block == 1 ? 3u : 0u) << block;
    }
}

}  // namespace
