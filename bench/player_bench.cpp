// Whole movies through the Java host: how many ticks they reach in a second.

#include <benchmark/benchmark.h>

#include <string>

#include "support/movie_player.h"
#include "support/movie_writer.h"

namespace {

constexpr ScreenSize kPhone{480, 800};

void additions(benchmark::State& state)
{
    constexpr int in_one_tick = 1'000'000;
    MovieWriter movie({.width = 10, .height = 10});
    // The handler runs once a tick, so one iteration of the benchmark makes a million additions.
    // The rate below relies on that.
    movie.script("onEnterFrame = function() { var sum = 0; for (var i = 0; i < " +
                 std::to_string(in_one_tick) + "; i++) sum += i; }; stop();");
    movie.show_frame();

    // The player is made before the loop, so loading the movie is not part of the figure.
    MoviePlayer player(movie.finish(), {10, 10});
    for (auto _ : state) player.tick();
    state.counters["additions/s"] =
        benchmark::Counter(double(state.iterations()) * in_one_tick, benchmark::Counter::kIsRate);
}
BENCHMARK(additions)->Unit(benchmark::kMillisecond);

void quiet_movie(benchmark::State& state)
{
    MovieWriter movie({.width = 480, .height = 800});
    const int shape =
        movie.define_shape({{.fill = 0x3060C0, .outlines = {rectangle(0, 0, 20, 20)}}});
    // Twenty shapes to a row, 22 apart, in 25 rows that are 30 apart. The last one, i = 499, is at
    // 418, 720, so all lie within 480 x 800 and none overlaps another.
    for (int i = 0; i < 500; ++i) {
        movie.place({.character = shape, .depth = i + 1, .x = i % 20 * 22.0, .y = i / 20 * 30.0});
    }
    movie.script("stop();");
    movie.show_frame();

    MoviePlayer player(movie.finish(), kPhone);
    // No script or timeline changes anything here, so this is the cost of 500 shapes at rest.
    for (auto _ : state) player.tick();
}
BENCHMARK(quiet_movie)->Unit(benchmark::kMicrosecond);

}  // namespace
