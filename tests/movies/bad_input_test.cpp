// Movies that are cut or damaged play on as far as they can, or end; they never harm the engine.

#include <gtest/gtest.h>

#include <random>

#include "authoring/writers/movies/movie_writer.h"
#include "support/players/movie_player.h"

namespace {

// Plays a small movie cut short at many lengths, then with random bytes changed, and after either
// the whole movie once more. What the damaged movies show is not checked; it is enough that
// playing them comes back. The movie has a shape, a labelled clip with a script, an event handler
// and a removal, so damage can hit several kinds of content.
MovieWriter small_movie(const char* signature)
{
    MovieWriter movie({.width = 50, .height = 50, .signature = signature});
    const int shape =
        movie.define_shape({{.fill = 0xFF0000, .line_width = 2, .outlines = {circle(20, 20, 15)}}});
    const int clip = movie.define_sprite([=](TimelineWriter& timeline) {
        timeline.label("start");
        timeline.place({.character = shape, .name = "dot", .alpha = 0.5});
        timeline.script(
            "this.count = (this.count || 0) + 1; if (this.count > 2) gotoAndPlay(\"start\");");
        timeline.show_frame(2);
    });
    movie.place({.character = clip, .name = "clip"});
    movie.script("clip.onEnterFrame = function() { this._x++; };");
    movie.show_frame();
    movie.remove(1);
    movie.show_frame();
    return movie;
}

void play_a_little(const std::vector<uint8_t>& bytes)
{
    MoviePlayer player(bytes, {50, 50});
    player.tick(3);
}

// Comes last in a test, in the same process, so that harm left behind by the bad movies shows.
void expect_good_movies_still_play()
{
    MoviePlayer player(small_movie("FWS").finish(), {50, 50});
    EXPECT_TRUE(player.is_playing());
}

TEST(BadInput, MoviesCutAnywherePlayAsFarAsTheyGo)
{
    for (const char* signature : {"FWS", "CTU"}) {
        const std::vector<uint8_t> whole = small_movie(signature).finish();
        for (size_t size = 8; size < whole.size(); size += 3) {
            play_a_little({whole.begin(), whole.begin() + ptrdiff_t(size)});
        }
    }
    expect_good_movies_still_play();
}

TEST(BadInput, DamagedMoviesDoNoHarm)
{
    const std::vector<uint8_t> whole = small_movie("FWS").finish();
    // The fixed seed gives the same changes in each run, so the round named in a failure can be
    // played again.
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        std::vector<uint8_t> bytes = whole;
        // Makes one to four changes: round 6 starts at 6 % 4 = 2 and makes three. The first 8
        // bytes stay as they are.
        for (int change = round % 4; change >= 0; --change) {
            bytes[8 + random() % (bytes.size() - 8)] = uint8_t(random());
        }
        SCOPED_TRACE(round);
        play_a_little(bytes);
    }
    expect_good_movies_still_play();
}

}  // namespace
