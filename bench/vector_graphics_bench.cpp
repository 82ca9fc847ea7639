// What drawing costs, on a screen of 480 x 800 pixels. Each round ends when GL has done its work.

#include <benchmark/benchmark.h>

#include <cmath>
#include <sstream>
#include <string>

#include "support/vector_canvas.h"

namespace {

constexpr int32_t kWidth = 480, kHeight = 800;
constexpr std::initializer_list<float> kRedToBlue = {0, 1, 0, 0, 1, 1, 0, 0, 1, 1};

// A closed outline of `corners` corners that alternate between two radii.
std::string star(int32_t corners, float x, float y, float inner, float outer)
{
    std::ostringstream path;
    for (int32_t i = 0; i < corners; ++i) {
        const float angle = 6.2831853f * float(i) / float(corners);
        const float radius = i % 2 ? inner : outer;
        path << (i ? " L " : "M ") << x + radius * std::cos(angle) << ' '
             << y + radius * std::sin(angle);
    }
    return path.str() + " Z ";
}

// Counts draws, with `per_round` of them in each round of `draw`.
template <class Draw>
void measure(benchmark::State& state, int32_t per_round, Draw draw)
{
    draw();
    ovgFinish();
    for (auto _ : state) {
        draw();
        ovgFinish();
    }
    state.SetItemsProcessed(state.iterations() * per_round);
}

void small_rectangles(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    const VGHandle rectangle = canvas.path("M 0 0 L 10 0 L 10 10 L 0 10 Z");
    const VGHandle paint = canvas.color(0xFF0000FF);
    measure(state, 1000, [&] {
        for (int32_t i = 0; i < 1000; ++i) {
            canvas.place(float(i % 40 * 12), float(i / 40 * 12));
            canvas.fill(rectangle, paint);
        }
    });
}
BENCHMARK(small_rectangles);

// The same rectangles with a hole: marked and covered.
void small_frames(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    const VGHandle frame = canvas.path("M 0 0 L 10 0 L 10 10 L 0 10 Z M 3 3 L 7 3 L 7 7 L 3 7 Z");
    const VGHandle paint = canvas.color(0xFF0000FF);
    measure(state, 1000, [&] {
        for (int32_t i = 0; i < 1000; ++i) {
            canvas.place(float(i % 40 * 12), float(i / 40 * 12));
            canvas.fill(frame, paint);
        }
    });
}
BENCHMARK(small_frames);

void long_fill(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    const VGHandle path = canvas.path(star(int32_t(state.range(0)), 240, 400, 180, 230).c_str());
    const VGHandle paint = canvas.color(0xFF000080);
    measure(state, 1, [&] { canvas.fill(path, paint); });
}
BENCHMARK(long_fill)->Arg(200)->Arg(5000);

void dense_line(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    const VGHandle path = canvas.path(star(400, 240, 400, 150, 230).c_str());
    const VGHandle paint = canvas.color(0x000000FF);
    measure(state, 1, [&] { canvas.stroke(path, paint, 4); });
}
BENCHMARK(dense_line);

void gradients(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    const VGHandle button = canvas.path("M 0 0 L 100 0 L 100 30 L 0 30 Z");
    const VGHandle linear =
        canvas.gradient(VG_PAINT_TYPE_LINEAR_GRADIENT, {0, 0, 0, 30}, kRedToBlue);
    const VGHandle radial =
        canvas.gradient(VG_PAINT_TYPE_RADIAL_GRADIENT, {50, 15, 50, 15, 50}, kRedToBlue);
    const VGHandle paint = state.range(0) ? radial : linear;
    measure(state, 80, [&] {
        for (int32_t i = 0; i < 80; ++i) {
            canvas.place(float(i % 4 * 110), float(i / 4 * 40));
            canvas.fill(button, paint);
        }
    });
}
BENCHMARK(gradients)->ArgName("radial")->Arg(0)->Arg(1);

void masked_target_copy(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    const VGFboId source = ovgCreateFboZKI(300, 300), mask = ovgCreateFboZKI(kWidth, kHeight);
    measure(state, 1, [&] {
        ovgSetMaskHandleZKI(mask);
        ovgFbo2SurfaceZKI(source, 50, 50);
        ovgSetMaskHandleZKI(0);
    });
}
BENCHMARK(masked_target_copy);

// A line of text: one path of many small outlines.
void text_paths(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    std::string glyphs;
    for (int32_t i = 0; i < 40; ++i) {
        glyphs += star(16, float(10 + i * 11), 10, 4, 5) + star(8, float(10 + i * 11), 10, 2, 2.5f);
    }
    const VGHandle text = canvas.path(glyphs.c_str());
    const VGHandle paint = canvas.color(0x000000FF);
    measure(state, 30, [&] {
        for (int32_t line = 0; line < 30; ++line) {
            canvas.place(0, float(line * 25));
            canvas.fill(text, paint);
        }
    });
}
BENCHMARK(text_paths);

}  // namespace
