// Nothing that a movie, a script or a host does may harm the engine: no crash, no memory lost, and
// the next movie plays.
//
// Each movie follows from a seed, which the log names when something breaks. KETU_HOSTILE_SEEDS
// chooses others: "17" plays the movie of seed 17, "1000-5000" all from the first to the last.

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

#include "authoring/writers/movies/picture_writer.h"
#include "base/memory.h"
#include "kernel/swf_player.h"
#include "script/run/time_limit.h"
#include "support/hostile/dice.h"
#include "support/hostile/hostile_movie.h"
#include "support/players/movie_player.h"
#include "support/temporary_folder.h"

namespace {

struct Seeds {
    uint32_t first = 1, last = 200;
};

Seeds chosen_seeds()
{
    Seeds seeds;
    const char* const chosen = std::getenv("KETU_HOSTILE_SEEDS");
    if (!chosen) return seeds;
    const int count = std::sscanf(chosen, "%u-%u", &seeds.first, &seeds.last);
    if (count == 1) seeds.last = seeds.first;
    return seeds;
}

// Something that a host can do between two ticks.
void call_anything(MoviePlayer& player, Dice& dice)
{
    constexpr const char* names[] = {"a", "_root.a",      "a.b",      "/a:b",
                                     "",  "onEnterFrame", "__proto__"};
    const auto length = [&] {
        return dice.one_of({0, -1, 1, 3, 64, 100, 4000, -2147483647, 70000});
    };
    const auto point = [&] { return dice.one_in(4) ? int(dice.roll()) : dice.below(100); };
    const int a = point(), b = point();
    switch (dice.below(16)) {
        case 0:
            return player.touch_down(a, b, dice.below(1000));
        case 1:
            return player.touch_move(a, b, dice.below(1000));
        case 2:
            return player.touch_up(a, b, dice.below(1000));
        case 3:
            player.key_down(a, b);
            return player.key_up(a, b);
        case 4:
            return player.resize({dice.between(1, 200), dice.between(1, 200)});
        case 5: {
            const int width = length(), height = length();
            player.resizeFrame(width, height);
            return;
        }
        case 6:
        case 7: {
            const std::string name = dice.one_of(names), value = dice.one_of(names);
            player.setFlashVar(name, value);
            return;
        }
        case 8: {
            const std::string name = dice.one_of(names);
            player.setFlashVarEx(name, "1,2,,3", dice.one_of({0, int{','}, 255}));
            return;
        }
        case 9:
            player.setFullupdateMode(dice.below(5));
            return;
        case 10:
            player.setBackgroundColor(a, b, a, b);
            return;
        case 11:
            player.handlePlayerEvent(HostEventCode(dice.one_of({7000, 8000, 50, a})), a, b, 1);
            return;
        case 12:
            player.externalInterface();
            player.eventQueueDeleteAll();
            return;
        case 13:
            player.call("support3DView", "(I)I", dice.below(3));
            player.call("set3DEyeAngle", "(F)I", double(a));
            return;
        case 14:
            player.launch("/dev/null", a, b);
            return;
        default:
            if (dice.one_in(4)) player.destroy();
    }
}

// What a user does: the finger goes down, moves and is lifted, or the keys move the focus and
// click.
void use(MoviePlayer& player, Dice& dice)
{
    const int x = dice.below(100), y = dice.below(100);
    if (dice.one_in(3)) {
        player.handlePlayerEvent(HostEventCode::focus, dice.between(1, 4));
        player.key_down(x, x);
        return player.key_up(x, x);
    }
    player.touch_down(x, y);
    if (dice.one_in(2)) player.tick();
    player.touch_move(y, x);
    if (!dice.one_in(4)) player.touch_up(dice.one_in(2) ? x : y, y);
}

void play(uint32_t seed)
{
    Dice dice(seed);
    const TemporaryFolder folder;
    const std::string neighbour = folder.path / "neighbour";
    write_file(neighbour, dice.one_in(4)
                              ? raw_picture_file(plain_picture(dice.below(9), 2, dice.roll()))
                              : hostile_movie(dice, neighbour));
    const std::vector<uint8_t> movie = hostile_movie(dice, neighbour);
    MoviePlayer player(movie, {100, 100});
    for (int step = dice.between(3, 10); step > 0; --step) {
#ifdef KETU_FAILING_ALLOCATIONS
        if (dice.one_in(8)) fail_allocations_after(dice.below(dice.one_in(2) ? 50 : 5000));
#endif
        for (int calls = dice.below(4); calls > 0; --calls) call_anything(player, dice);
        if (dice.one_in(2)) use(player, dice);
        player.tick();
#ifdef KETU_FAILING_ALLOCATIONS
        fail_allocations_after(-1);
#endif
    }
}

std::vector<uint8_t> harmless_movie()
{
    MovieWriter movie({.width = 100, .height = 100});
    movie.place(
        {.character = movie.define_shape({{.fill = 0xFF0000, .outlines = {circle(50, 50, 30)}}})});
    movie.script("fscommand2(\"plays\");");
    movie.show_frame();
    return movie.finish();
}

void expect_harmless_movie_plays(const std::vector<uint8_t>& movie)
{
    MoviePlayer player(movie, {100, 100});
    EXPECT_TRUE(player.is_playing());
    EXPECT_EQ(player.commands(), (std::vector<HostCommand>{{"plays", {}}}));
    EXPECT_TRUE(is_near(player.pixel(50, 50), {255, 0, 0})) << player.pixel(50, 50);
}

TEST(HostileMovies, DoNoHarm)
{
    // Scripts without end are cut short.
    struct ShortRuns {
        ShortRuns() { set_longest_run(50); }
        ~ShortRuns() { set_longest_run(15'000); }
    } const short_runs;
    const std::vector<uint8_t> harmless = harmless_movie();
    expect_harmless_movie_plays(harmless);

    const Seeds seeds = chosen_seeds();
    for (uint32_t seed = seeds.first; seed <= seeds.last && !HasFailure(); ++seed) {
        std::fprintf(stderr, "hostile movie %u\n", seed);
        const size_t blocks = live_block_count();
        play(seed);
        EXPECT_EQ(live_block_count(), blocks) << "after the movie " << seed;
        if (seed % 20 == 0 || seed == seeds.last) expect_harmless_movie_plays(harmless);
    }
}

}  // namespace
