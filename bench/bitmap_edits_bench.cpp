// The operations of BitmapData on a million pixels, against a memcpy of as many bytes.

#include <cstring>
#include <vector>

#include "authoring/writers/movies/movie_writer.h"
#include "classes/bitmap/bitmap_pixels.h"
#include "classes/bitmap/bitmap_transfers.h"
#include "gl_calls.h"
#include "ratio.h"
#include "support/hostile/dice.h"
#include "support/players/movie_player.h"

namespace {

// At 1024 by 1024 the bitmap has 1,048,576 pixels.
constexpr int32_t kSide = 1024;
constexpr PixelArea kAll = {0, 0, kSide, kSide};

// From a bitmap of noise to one that begins as all zeros.
using Edit = void (*)(const PixelTransfer& t);

void bitmap_edits(benchmark::State& state, Edit edit, double goal)
{
    // The baseline writes to a buffer of its own, so it never disturbs what the edit reads or
    // writes. The vectors fill themselves with zeros, and the edits that search for nothing depend
    // on that.
    std::vector<uint8_t> noise(kAll.row_bytes() * kSide), edited(noise.size()), copy(noise.size());
    Dice dice(1);
    for (uint8_t& byte : noise) byte = uint8_t(dice.roll());
    // The transfer holds pointers into the buffers, so an edit finds what earlier turns left
    // there, not a fresh bitmap.
    const PixelTransfer transfer = {
        {edited.data(), kSide, kSide}, {noise.data(), kSide, kSide}, kAll, {}};
    const auto copy_bytes = [&] {
        std::memcpy(copy.data(), noise.data(), noise.size());
        // Nobody reads the copy, so without this the compiler could drop the memcpy and leave
        // nothing to compare with.
        benchmark::DoNotOptimize(copy.data());
    };
    compare(state, {.work = [&] { edit(transfer); }, .against = copy_bytes, .goal = goal});
}

// The lambdas passed here capture nothing, which is what lets them turn into plain function
// pointers.
void add(const std::string& name, double goal, Edit edit)
{
    benchmark::RegisterBenchmark(("bitmap_edits/" + name).c_str(), bitmap_edits, edit, goal)
        ->Iterations(kTurns);
}

using Transfer = const PixelTransfer&;

// The initializer runs before main, so the benchmarks are known by the time the library looks for
// them.
const int registered = [] {
    add("fillRect", 1.5,
        [](Transfer t) { q5_bitmapDataFillRect(t.destination, kAll, 0x80123456); });
    add("copyPixels", 1.5, [](Transfer t) { q5_bitmapDataCopyPixels(t); });
    add("scroll", 1.5, [](Transfer t) { q5_bitmapDataScroll(t.destination, {3, 2}); });
    add("copyPixels_with_alpha", 10, [](Transfer t) {
        const AlphaSource alpha = {kSide, kSide, true};
        q5_bitmapDataCopyPixels(t, &alpha);
    });
    add("copyChannel", 10, [](Transfer t) { q5_bitmapDataCopyChannel(t, 1, 8); });
    add("merge", 10, [](Transfer t) { q5_bitmapDataMerge(t, {10, 100, 200, 255}); });
    add("threshold", 10, [](Transfer t) {
        q5_bitmapDataThreshold(t, {.operation = ">", .value = 0x80000000, .copies_source = true});
    });
    add("colorTransform", 10, [](Transfer t) {
        q5_bitmapDataColorTransform(t.source, kAll, {200, 300, 256, 256, 20, -20, 1, 0});
    });
    add("floodFill", 10, [](Transfer t) {
        // The colour must differ from what is there, or only the first turn would have pixels to
        // change. The first turn reads 0 and fills with 1, the next reads 1 and fills with 0, and
        // each time the whole bitmap is of one colour.
        const uint32_t other = load_pixel(t.destination.bytes) ? 0 : 1;
        q5_bitmapDataFloodFill(t.destination, {500, 500}, other);
    });
    // The destination is still all zeros, so no low byte equals 1 and the search cannot end early
    // at a match.
    add("getColorBoundsRect_of_nothing", 10, [](Transfer t) {
        benchmark::DoNotOptimize(q5_bitmapDataGetColorBoundsRect(t.destination, 0xFF, 1, true));
    });
    add("hitTest_of_nothing", 10, [](Transfer t) {
        benchmark::DoNotOptimize(q5_bitmapDataHitTest({t.destination, {}}, HitShape{t.source, {}}));
    });
    return 0;
}();

// Against the number of frames.
void uploads_for_10000_set_pixels(benchmark::State& state)
{
    MovieWriter movie;
    // The pixels lie in a block of 100 by 100, and `n` gives them a new colour in each frame.
    movie.script(
        "b = new flash.display.BitmapData(1024, 1024); attachBitmap(b, 1); n = 0;"
        "onEnterFrame = function() { n++; for (var i = 0; i < 10000; i++) b.setPixel(i % 100, i / "
        "100, n); };");
    movie.show_frame();
    MoviePlayer player(movie.finish());
    // Taken after the player is made, so that uploads during its creation do not count.
    const int64_t before = gl_calls("glTexSubImage2D");
    for (auto _ : state) player.tick();
    report_ratio(state, double(gl_calls("glTexSubImage2D") - before), double(state.iterations()),
                 1);
}
RATIO_BENCHMARK(uploads_for_10000_set_pixels);

}  // namespace
