// Inflating, beside the installed zlib on the same data. The engine's own decoder must be clearly
// quicker to be worth its keep.

#include <random>
#include <string>
#include <vector>

#include "content/inflate/zlib_stream.h"
#include "ratio.h"
#include "raw_inflate.h"

namespace {

using Bytes = std::vector<uint8_t>;

constexpr size_t kSize = 1'000'000;

// Words of a small language, the common ones more often.
Bytes text()
{
    std::mt19937 random(1);
    std::vector<std::string> words(2000);
    for (std::string& word : words) {
        for (size_t letters = 2 + random() % 8; letters > 0; --letters)
            word += char('a' + random() % 26);
    }
    Bytes data;
    while (data.size() < kSize) {
        const std::string& word = words[random() % (1 + random() % words.size())];
        data.insert(data.end(), word.begin(), word.end());
        data.push_back(' ');
    }
    return data;
}

// Shaded areas with a little noise, 4 bytes a pixel.
Bytes picture()
{
    std::mt19937 random(2);
    Bytes data;
    for (size_t pixel = 0; pixel < kSize / 4; ++pixel) {
        const size_t x = pixel % 1000, y = pixel / 1000;
        const uint8_t shade = uint8_t((x / 16 + y / 8) * 3 + (random() % 8 == 0));
        data.insert(data.end(), {255, shade, uint8_t(255 - shade), uint8_t(y / 32)});
    }
    return data;
}

void inflate(benchmark::State& state, Bytes (*make_data)(), int level)
{
    const Bytes data = make_data();
    uLongf size = compressBound(data.size());
    Bytes stream(size);
    compress2(stream.data(), &size, data.data(), data.size(), level);
    stream.resize(size);

    Bytes target(data.size());
    const auto ours = [&] {
        if (inflate_whole(stream, target).result != ZlibResult::finished) std::abort();
    };
    compare(state, {ours, [&] { inflate_raw(stream, target); }, 0.67});
}
BENCHMARK_CAPTURE(inflate, text_fast, text, 1)->Iterations(kTurns);
BENCHMARK_CAPTURE(inflate, text_best, text, 9)->Iterations(kTurns);
BENCHMARK_CAPTURE(inflate, picture_fast, picture, 1)->Iterations(kTurns);
BENCHMARK_CAPTURE(inflate, picture_best, picture, 9)->Iterations(kTurns);

}  // namespace
