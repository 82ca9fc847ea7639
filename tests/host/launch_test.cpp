/*
 * Starts players from files of many kinds and checks what is left when that fails. Movies that say
 * one text through fscommand2 show which file really played, and the count of live blocks before
 * and after shows whether a player has given back all that it took. The paths are relative, so
 * each test works in a folder of its own. Where allocations can be made to fail, further tests let
 * memory run out at each point of a short movie's life and in calls from the host.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "authoring/writers/movies/movie_writer.h"
#include "base/memory.h"
#include "host/device.h"
#include "player/player_wrapper.h"
#include "support/hostile/failing_memory.h"
#include "support/players/movie_player.h"
#include "support/temporary_folder.h"

namespace {

// The text is put between quotes in the script as it is, so it must hold no quote or backslash.
std::vector<uint8_t> movie_that_says(const std::string& text)
{
    MovieWriter movie;
    movie.script("fscommand2(\"say\", \"" + text + "\");");
    movie.show_frame();
    return movie.finish();
}

std::vector<HostCommand> said(const std::string& text) { return {{"say", {text}}}; }

struct Launch : testing::Test {
    // A member of the fixture, so it outlives the players that the tests make.
    const WorkingFolder folder;
};

TEST_F(Launch, WhatIsNoMovieMakesNoPlayerAndTheNextMoviePlays)
{
    std::filesystem::create_directory("folder");
    std::ofstream("empty");
    // Five bytes: the signature, version 8 and the first of the four bytes of the length, so the
    // header breaks off in the middle.
    std::ofstream("short") << "FWS\10\7";
    std::ofstream("picture") << "GIF89a and so on";
    // Claims to be compressed and 0x7FFFFFFF bytes long, almost 2 GB, and then goes on with text
    // that cannot be unpacked.
    std::ofstream("noise") << "CWS\10\377\377\377\177 is what it claims to be";
    // Without this first start, what is made once and kept would count as left behind by the first
    // path.
    MoviePlayer(movie_that_says("once, for what is made at the first start"));
    for (const char* path :
         {"missing", "folder", "empty", "short", "picture", "noise", "/dev/null", ""}) {
        const size_t blocks = live_block_count();
        {
            MoviePlayer player{std::string(path)};
            EXPECT_FALSE(player.is_playing()) << path;
            // A touch and a new size must do no harm where no player was made.
            player.touch_down(1, 1);
            player.resize({100, 50});
        }
        {
            // A failed launch must not spoil the next one. The movie says the path, so the answer
            // cannot come from an earlier round.
            MoviePlayer player(movie_that_says(path));
            EXPECT_TRUE(player.is_playing()) << path;
            EXPECT_EQ(player.commands(), said(path));
        }
        EXPECT_EQ(live_block_count(), blocks) << path;
    }
}

TEST_F(Launch, PathHoldsAnyCharacter)
{
    // The last character lies beyond U+FFFF. It takes four bytes in UTF-8 but six in the form that
    // JNI uses for texts, so a path passed on in that form would not find the folder.
    const std::string folder = "한글 \xF0\x9F\x98\x80";
    std::filesystem::create_directory(folder);
    write_file(folder + "/movie", movie_that_says(folder));
    EXPECT_EQ(MoviePlayer(folder + "/movie").commands(), said(folder));
}

TEST_F(Launch, OwnVariantPlaysFromItsFolder)
{
    std::filesystem::create_directory("folder");
    // The hundred letters make this file long enough for type 1. The other file is too short for
    // it.
    write_file("folder/movie", movie_that_says(std::string(100, 'x')));
    write_file("folder/short", movie_that_says("x"));
    MoviePlayer player{std::string("nothing")};
    const auto launch = [&](const char* path, int type) {
        player.launchwithtype(path, 90, 60, type);
        return player.is_playing();
    };
    EXPECT_TRUE(launch("folder/movie", 1));
    // Type 1 has made the movie's folder the working directory, which is why the launches below
    // find "short" without naming a folder.
    EXPECT_EQ(std::filesystem::current_path(), folder.path / "folder");

    player.tick();
    EXPECT_TRUE(launch("short", 1)) << "a movie that plays goes on";
    // Still the long text and nothing after it: the second launch answered well but did not start
    // the other movie.
    EXPECT_EQ(player.commands(), said(std::string(100, 'x')));
    player.destroy();
    player.tick();
    EXPECT_FALSE(launch("short", 1)) << "there is no room for the block in its own order";
    // The same file plays as type 0, so it was the type and not the movie that failed before.
    EXPECT_TRUE(launch("short", 0));
}

#ifdef KETU_FAILING_ALLOCATIONS

TEST_F(Launch, PlayerEndsCleanlyWhereverMemoryRunsOut)
{
    // The signature asks for a compressed file, so that unpacking is among the steps that can run
    // short.
    MovieWriter movie({.signature = "CWS"});
    const int disc = movie.define_shape({{.fill = 0xFF0000, .outlines = {circle(20, 20, 20)}}});
    const int clip = movie.define_sprite([&](TimelineWriter& timeline) {
        timeline.place({.character = disc});
        timeline.script("this._alpha = 50; text = text + \"more\";");
        timeline.show_frame(2);
    });
    movie.place({.character = clip, .name = "clip"});
    movie.script("function add(a, b) { return a + b; } fscommand2(\"sum\", add(1, 2));");
    movie.show_frame(2);
    const std::vector<uint8_t> file = movie.finish();
    // One full run first, for what is made only once.
    MoviePlayer(file).tick(3);

    const size_t blocks = live_block_count();
    bool has_enough = false;
    for (int64_t allocations = 0; !has_enough; ++allocations) {
        // Set before the player is made, so reading the file and starting the movie can fail too.
        // The player is also destroyed under this limit, which is lifted only after the block.
        fail_allocations_after(allocations);
        {
            MoviePlayer player(file);
            player.tick(3);
            has_enough = !is_memory_used_up();
            // A player that has ended is excused only if memory ran out.
            EXPECT_TRUE(player.is_playing() || !has_enough);
        }
        fail_allocations_after(-1);
        ASSERT_EQ(live_block_count(), blocks) << "after " << allocations << " allocations";
    }
}

TEST_F(Launch, CallsWithoutMemoryDoNotLookLikeSuccess)
{
    MoviePlayer player(movie_that_says("x"));
    const char* const text = "a text that needs a block of its own";
    // From here on no allocation succeeds. The player was made before, so only the two calls meet
    // the limit.
    fail_allocations_after(0);
    const int32_t sent = q5wi_sendExtendedEvent(device().player, 1, &text);
    const int32_t set = q5wi_setFlashVar(device().player, text, text, nullptr);
    // Lifted before the checks, which may need memory themselves. The answers are kept in
    // variables until then.
    fail_allocations_after(-1);
    // The two calls tell of failure in different ways: 0 for the event, -1 for the variable.
    EXPECT_EQ(sent, 0);
    EXPECT_EQ(set, -1);
}

#endif

}  // namespace
