// A frame looks the same however the timeline comes to it.

#include <gtest/gtest.h>

#include <array>
#include <random>

#include "authoring/writers/movies/movie_writer.h"
#include "support/players/movie_player.h"

namespace {

// Checks that a timeline shows the same squares whether a frame is reached by playing, by looping
// or by a jump. RandomTimeline writes random changes and notes what each frame ought to show, so
// its list of Frame values is the model for the pictures. expect_frame compares one Frame with the
// player's pixels, cell by cell. One test jumps about in a clip, the other lets the main timeline
// go round.
constexpr int kDepths = 6, kPlaces = 8, kCell = 20;  // each depth has a row of its own
constexpr int kFramesOfLaunch = 3;                   // have run when a MoviePlayer is there
constexpr uint32_t kColors[] = {0xFF0000, 0x00FF00, 0x0000FF};

struct Square {
    int color = -1;  // none: nothing is at the depth
    int place = 0;
    double alpha = 1;
};
using Frame = std::array<Square, kDepths>;

// Writes a timeline that changes something in every frame, and tells what each frame shows.
class RandomTimeline {
public:
    RandomTimeline(uint32_t seed, std::array<int, 3> characters)
        : random_(seed), characters_(characters)
    {
    }

    std::vector<Frame> write(TimelineWriter& timeline, int frame_count)
    {
        std::vector<Frame> frames;
        Frame now;
        for (int frame = 0; frame < frame_count; ++frame) {
            // One to three changes, as the loop includes 0. Two may hit the same depth; the later
            // then works on what the earlier left in now.
            for (int changes = pick(3); changes >= 0; --changes) {
                const int depth = pick(kDepths);
                change(timeline, depth + 1, now[depth]);
            }
            // The jumps ask for 'Frame1' with a capital, so they rely on labels being found
            // whatever their case.
            timeline.label("frame" + std::to_string(frame + 1));
            timeline.show_frame();
            frames.push_back(now);
        }
        return frames;
    }

private:
    int pick(int count) { return int(random_() % uint32_t(count)); }

    // depth counts from 1, and square is the model's entry for it. With something there, 0 puts in
    // a new character, 1 removes, 2 swaps the character and 3 moves it; an empty depth can only
    // take a new one. The timeline and square must change together, or the model is no longer what
    // is shown.
    void change(TimelineWriter& timeline, int depth, Square& square)
    {
        const bool is_there = square.color >= 0;
        const int what = is_there ? pick(4) : 0;
        if (what == 1) {
            timeline.remove(depth);
            square = {};
            return;
        }
        if (what == 2) {
            square.color = pick(3);
            timeline.replace(depth, characters_[square.color]);
            return;
        }
        if (is_there && what == 0) timeline.remove(depth);
        const bool is_new = what == 0;
        const bool has_alpha = pick(2);
        const bool has_name = is_new && pick(2);
        // Place and alpha fall back to their defaults, so a new square does not inherit the old
        // alpha. A move without alpha keeps it.
        if (is_new) square = {pick(3)};
        if (has_alpha) square.alpha = 0.5;
        square.place = pick(kPlaces);
        // Character 0 goes with a move of what is there. Place 3 at depth 2 gives x 60 and y 20.
        // Form 1 is picked only for a new square with neither alpha nor name.
        timeline.place({.character = is_new ? characters_[square.color] : 0,
                        .depth = depth,
                        .x = double(square.place * kCell),
                        .y = double((depth - 1) * kCell),
                        .name = has_name ? "square" : "",
                        .alpha = has_alpha ? std::optional(square.alpha) : std::nullopt,
                        .ratio = has_name ? std::optional(5) : std::nullopt,
                        .form = !is_new || has_alpha || has_name ? 2 + pick(2) : 1 + pick(3)});
    }

    std::mt19937 random_;
    std::array<int, 3> characters_;
};

Pixel color_of(const Square& square)
{
    // Mixes one channel with white: red at alpha 0.5 gives 255, 127, 127, as 127.5 is cut to 127.
    // A color of -1 must not come here.
    const auto on_white = [&](int shift) {
        return int(255 - square.alpha * (255 - int(kColors[square.color] >> shift & 255)));
    };
    return {on_white(16), on_white(8), on_white(0)};
}

void expect_frame(MoviePlayer& player, const Frame& frame, const std::string& what)
{
    for (int depth = 0; depth < kDepths; ++depth) {
        for (int place = 0; place < kPlaces; ++place) {
            const Square& square = frame[depth];
            // At most one cell of a row is coloured. The others must be white, so a square left
            // behind by an earlier frame fails too.
            const bool is_here = square.color >= 0 && square.place == place;
            const Pixel expected = is_here ? color_of(square) : Pixel{255, 255, 255};
            const Pixel seen = player.pixel(place * kCell + kCell / 2, depth * kCell + kCell / 2);
            ASSERT_TRUE(is_near(seen, expected))
                << what << ", depth " << depth + 1 << ", place " << place << ": " << seen
                << " in place of " << expected;
        }
    }
}

// Every second movie has clips in place of shapes.
std::array<int, 3> define_squares(MovieWriter& movie, uint32_t seed)
{
    std::array<int, 3> characters;
    for (int i = 0; i < 3; ++i) {
        characters[i] =
            movie.define_shape({{.fill = kColors[i], .outlines = {rectangle(0, 0, kCell, kCell)}}});
        if (seed % 2 == 0) continue;
        characters[i] = movie.define_sprite([shape = characters[i]](TimelineWriter& timeline) {
            timeline.place({.character = shape});
            timeline.show_frame();
        });
    }
    return characters;
}

constexpr uint32_t kMovies = 6;
constexpr int kFrames = 12;

TEST(Timeline, FramesLookTheSameWhereverOneComesFrom)
{
    constexpr int jumps = 40;
    for (uint32_t seed = 1; seed <= kMovies; ++seed) {
        MovieWriter movie({.width = 200, .height = 200});
        RandomTimeline random_timeline(seed, define_squares(movie, seed));
        std::vector<Frame> frames;
        const int clip = movie.define_sprite(
            [&](TimelineWriter& timeline) { frames = random_timeline.write(timeline, kFrames); });

        std::mt19937 random(seed);
        std::vector<int> shown;
        movie.place({.character = clip, .name = "clip"});
        for (int jump = 0; jump < jumps; ++jump) {
            shown.push_back(int(random() % kFrames));
            const std::string frame = std::to_string(shown.back() + 1);
            // Even jumps go by label and odd ones by number: frame index 4 becomes 'Frame5' or 5.
            movie.script("clip.gotoAndStop(" + (jump % 2 ? frame : "'Frame" + frame + "'") + ");");
            movie.show_frame();
        }

        MoviePlayer player(movie.finish());
        // The launch has already run jumps 0 to 2, so checking begins at 2. A failed ASSERT leaves
        // only expect_frame, hence the look at HasFailure.
        for (int jump = kFramesOfLaunch - 1; jump < jumps && !HasFailure(); ++jump) {
            expect_frame(player, frames[shown[jump]],
                         "movie " + std::to_string(seed) + ", from frame " +
                             std::to_string(shown[jump - 1] + 1) + " to " +
                             std::to_string(shown[jump] + 1));
            player.tick();
        }
    }
}

TEST(Timeline, FramesLookTheSameEachTimeTheyComeRound)
{
    for (uint32_t seed = 1; seed <= kMovies; ++seed) {
        MovieWriter movie({.width = 200, .height = 200});
        const std::vector<Frame> frames =
            RandomTimeline(seed, define_squares(movie, seed)).write(movie, kFrames);
        MoviePlayer player(movie.finish());
        // Goes from index 2 to 35. At 12 and 24 the timeline starts over, and what its last frame
        // left must give way to frames[0].
        for (int frame = kFramesOfLaunch - 1; frame < 3 * kFrames && !HasFailure(); ++frame) {
            expect_frame(player, frames[frame % kFrames],
                         "movie " + std::to_string(seed) + ", frame " + std::to_string(frame + 1));
            player.tick();
        }
    }
}

}  // namespace
