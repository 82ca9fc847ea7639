#include "player/player_wrapper.h"

#include <gtest/gtest.h>

#include "authoring/writers/movies/movie_writer.h"
#include "content/library/resource_cache.h"
#include "host/device.h"
#include "support/players/movie_player.h"
#include "support/temporary_folder.h"

namespace {

TEST(PlayerWrapper, PlaysAFileWithWhatTheHostSetsBeforeAndAsksForLater)
{
    MovieWriter movie;
    movie.script("fscommand2('start', title); stop();");
    movie.show_frame();
    movie.label("goal");
    movie.script("fscommand2('goal');");
    movie.show_frame();
    const TemporaryFolder folder;
    const std::string path = folder.path / "movie.swf";
    write_file(path, movie.finish());
    const MoviePlayer host{std::string("no movie")};
    PlayerHandle* const handle = q5wi_createFromFile(&device(), path.c_str(), 0x700000);
    ASSERT_TRUE(handle);

    EXPECT_EQ(q5wi_setFlashVar(handle, "title", "first", nullptr), 1);
    EXPECT_EQ(q5wi_setFlashVar(handle, "title", "second", nullptr), 1);
    ASSERT_EQ(q5wi_initialize(handle, nullptr, nullptr), 1);
    q5wi_play(handle);
    EXPECT_EQ(host.commands(), (std::vector<HostCommand>{{"start", {"first"}}}));

    q5wi_callFrameAction(handle, "_root", "goal", 0);
    q5wi_callFrameAction(handle, "_root", nullptr, 2);
    for (const char* const nowhere : {"_root.missing", "", static_cast<const char*>(nullptr)}) {
        EXPECT_EQ(q5wi_callFrameAction(handle, nowhere, "goal", 0), 1);
    }
    q5wi_play(handle);
    EXPECT_EQ(host.commands(),
              (std::vector<HostCommand>{{"start", {"first"}}, {"goal", {}}, {"goal", {}}}));

    q5wi_setLooping(handle, 0);
    EXPECT_FALSE(handle->player->loop);
    q5wi_destroy(handle);
}

TEST(PlayerWrapper, LetsGoOfWhatNobodyShowsWhenMemoryIsFull)
{
    MovieWriter movie;
    const int shape = movie.define_shape({{.fill = 1, .outlines = {rectangle(0, 0, 9, 9)}}});
    movie.show_frame();
    const MoviePlayer player(movie.finish());
    ResourceCache& cache = *device().player->player->cache;
    ASSERT_TRUE(q5_cacheGetResource(cache, uint16_t(shape), 0));
    const ResourceIndex& entry = *q5_cacheGetResourceIndex(cache, uint16_t(shape), 0);
    ASSERT_TRUE(entry.character);

    Vector<Vector<char>> blocks;
    EXPECT_THROW(while (blocks.size() < 1000) blocks.emplace_back().reserve(size_t{16} << 20),
                 std::bad_alloc);
    EXPECT_FALSE(entry.character);
}

}  // namespace
