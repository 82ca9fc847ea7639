// Decoding a picture of 1000 x 1000 pixels to 32 bits, from PNG and from JPEG. `pixels` is how many
// come out in a second.

#include <benchmark/benchmark.h>

#include <cmath>
#include <random>

#include "content/images/jpeg_decoder.h"
#include "content/images/jpeg_writer.h"
#include "content/images/png_decoder.h"
#include "content/images/png_writer.h"

namespace {

constexpr uint32_t kSide = 1000;
constexpr size_t kPixels = size_t{kSide} * kSide;

// Soft shapes with a little noise, as in a photograph.
Bytes photograph(size_t channels)
{
    std::mt19937 random(3);
    Bytes samples;
    for (uint32_t y = 0; y < kSide; ++y) {
        for (uint32_t x = 0; x < kSide; ++x) {
            for (size_t channel = 0; channel < channels; ++channel) {
                const double wave = std::sin(x * 0.01 * double(channel + 1)) * std::cos(y * 0.013);
                samples.push_back(uint8_t(128 + 100 * wave + random() % 4));
            }
        }
    }
    return samples;
}

void count_pixels(benchmark::State& state)
{
    state.counters["pixels"] =
        benchmark::Counter(double(state.iterations() * kPixels), benchmark::Counter::kIsRate);
}

void png(benchmark::State& state, uint8_t colour_type, bool interlaced)
{
    PngSource source{kSide, kSide, colour_type, 8};
    const Bytes samples = photograph(channels_of(colour_type));
    source.samples.assign(samples.begin(), samples.end());
    source.palette = photograph(3);
    source.palette.resize(256 * 3);
    const Bytes file = write_png(source, interlaced);
    Bytes pixels(kPixels * 4);
    for (auto _ : state) {
        if (!q5a_decodePNG(file, 32, pixels)) state.SkipWithError("failed");
    }
    count_pixels(state);
}

void jpeg(benchmark::State& state, const JpegOptions& options)
{
    const Bytes data = write_jpeg({kSide, kSide, JCS_RGB, photograph(3)}, options);
    Bytes pixels(kPixels * 4);
    for (auto _ : state) {
        if (!q5a_decodeQjv(data, 32, pixels)) state.SkipWithError("failed");
    }
    count_pixels(state);
}

BENCHMARK_CAPTURE(png, palette, 3, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(png, rgb, 2, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(png, rgba, 6, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(png, rgba_interlaced, 6, true)->Unit(benchmark::kMillisecond);

BENCHMARK_CAPTURE(jpeg, full_colours, JpegOptions{})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(jpeg, shared_colours,
                  JpegOptions{.horizontal_sampling = 2, .vertical_sampling = 2})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(jpeg, progressive, JpegOptions{.is_progressive = true})
    ->Unit(benchmark::kMillisecond);

}  // namespace
