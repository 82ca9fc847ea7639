// Decoding a PNG file to 32 bits, beside what the installed zlib needs for only its rows.

#include <cmath>
#include <random>

#include "authoring/writers/pictures/png_writer.h"
#include "content/images/png_decoder.h"
#include "ratio.h"
#include "raw_inflate.h"

namespace {

constexpr uint32_t kSide = 500;
constexpr size_t kPixels = size_t{kSide} * kSide;

// Soft shapes with a little noise, as in a photograph.
Bytes photograph(size_t channels)
{
    std::mt19937 random(3);
    Bytes samples;
    for (uint32_t y = 0; y < kSide; ++y) {
        for (uint32_t x = 0; x < kSide; ++x) {
            for (size_t channel = 0; channel < channels; ++channel) {
                // The wave stays within -1 and 1 and the noise within 0 and 3, so samples run from
                // 28 to 231 and never wrap around in a byte. Each channel has a wave of its own
                // length.
                const double wave = std::sin(x * 0.01 * double(channel + 1)) * std::cos(y * 0.013);
                samples.push_back(uint8_t(128 + 100 * wave + random() % 4));
            }
        }
    }
    return samples;
}

void png(benchmark::State& state, uint8_t colour_type, bool interlaced)
{
    PngSource source{kSide, kSide, colour_type, 8};
    const Bytes samples = photograph(channels_of(colour_type));
    source.samples.assign(samples.begin(), samples.end());
    source.palette = photograph(3);
    // The first 768 bytes make 256 colours of three bytes, so that any 8-bit sample is a valid
    // index.
    source.palette.resize(256 * 3);
    const Bytes file = write_png(source, interlaced);
    Bytes pixels(kPixels * 4);
    const auto decode = [&] {
        if (!q5a_decodePNG(file, 32, pixels)) std::abort();
    };

    // The yardstick inflates the same rows, filter bytes included, back into the buffer that they
    // came from. It has the exact size, and its content is the same after each turn. The goal of
    // 1.5 leaves the decoder half of zlib's time for all else that a PNG needs.
    Bytes rows = png_rows(source, interlaced);
    const Bytes stream = deflated(rows);
    compare(state, {decode, [&] { inflate_raw(stream, rows); }, 1.5});
}
BENCHMARK_CAPTURE(png, palette, 3, false)->Iterations(kTurns);
BENCHMARK_CAPTURE(png, rgb, 2, false)->Iterations(kTurns);
BENCHMARK_CAPTURE(png, rgba, 6, false)->Iterations(kTurns);
BENCHMARK_CAPTURE(png, rgba_interlaced, 6, true)->Iterations(kTurns);

}  // namespace
