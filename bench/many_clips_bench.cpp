// What scripts and timelines do with many siblings takes no longer for each of them: 8000 clips
// against 2000.

#include <string>

#include "authoring/writers/movies/byte_writer.h"
#include "authoring/writers/movies/movie_writer.h"
#include "ratio.h"
#include "support/players/quiet_player.h"

namespace {

constexpr int kMany = 8000, kFew = 2000;

// It exports a clip as "item", and places `count` of them in its second frame.
std::vector<uint8_t> movie_with_items(int count)
{
    constexpr int export_assets = 56;
    MovieWriter movie;
    const int shape = movie.define_shape({{.fill = 0, .outlines = {rectangle(0, 0, 20, 20)}}});
    const int item = movie.define_sprite([=](TimelineWriter& frames) {
        frames.place({.character = shape});
        frames.show_frame();
    });
    // The body of the tag is the number of exports, then the character and its name for each.
    ByteWriter exports;
    exports.word(1);
    exports.word(item);
    exports.text("item");
    movie.tag(export_assets, exports.bytes);
    // Stopping in the first frame keeps the movie away from the second one with its placed items,
    // until a script jumps there.
    movie.script("stop();");
    movie.show_frame();
    for (int i = 1; i <= count; ++i) movie.place({.character = item, .depth = i});
    movie.show_frame();
    return movie.finish();
}

// The statements of a function of `n`.
double time_of(int count, const std::string& preparation, const std::string& work)
{
    // Inside a function, `n` is a parameter and `var i` a local. For 2000 clips the text ends in
    // "f(2000);".
    const auto as_call = [&](const std::string& body) {
        return "function f(n) { " + body + " } f(" + std::to_string(count) + ");";
    };
    // Each measurement has a player of its own. Building the movie and running the preparation
    // stay outside the timing.
    QuietPlayer player(movie_with_items(count));
    player.tick();
    player.run(as_call(preparation));
    return processor_time_of([&] {
        player.run(as_call(work));
        // This tick is timed too, so that work which the script leaves for the tick counts as
        // well.
        player.tick();
    });
}

void many_clips(benchmark::State& state, const char* preparation, const char* work)
{
    double many = std::numeric_limits<double>::infinity(), few = many;
    for (auto _ : state) {
        many = std::min(many, time_of(kMany, preparation, work));
        few = std::min(few, time_of(kFew, preparation, work));
    }
    // There are four times as many clips, so steady cost per clip gives a ratio of 4, and cost
    // that grows with the number of siblings tends to 16. The goal of 5 leaves some room for
    // noise.
    report_ratio(state, many, few, 5);
}

constexpr char kAttach[] = "for (var i = 0; i < n; i++) _root.attachMovie('item', 'c' + i, i);";

BENCHMARK_CAPTURE(many_clips, attaching, "", kAttach)->Iterations(kTurns);
// 7919 is a prime that divides neither count, so `i * 7919 % n` reaches each depth from 0 to n - 1
// once, in a scattered order. For 2000 clips it begins with 0, 1919, 1838.
BENCHMARK_CAPTURE(many_clips, swapping, kAttach,
                  "for (var i = 0; i < n; i++) _root['c' + i].swapDepths(i * 7919 % n);")
    ->Iterations(kTurns);
// The height is asked for after each addition, so measuring all earlier clips anew each time would
// show as a ratio far above 5.
BENCHMARK_CAPTURE(many_clips, measuring, "",
                  "for (var i = 0; i < n; i++) _root.attachMovie('item', 'c' + i, i)._y = _height;")
    ->Iterations(kTurns);
BENCHMARK_CAPTURE(many_clips, removing, kAttach,
                  "for (var i = 0; i < n; i++) _root['c' + i].removeMovieClip();")
    ->Iterations(kTurns);
BENCHMARK_CAPTURE(many_clips, jumping_back, "gotoAndStop(2);", "gotoAndStop(1);")
    ->Iterations(kTurns);

}  // namespace
