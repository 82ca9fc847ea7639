// What the harder kinds of fills cost beside the plain one, on a screen of 480 x 800 pixels. Each
// turn ends when GL has done its work.

#include <cmath>
#include <sstream>
#include <string>

#include "ratio.h"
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

// Fills the path in 200 places.
std::function<void()> tiles(const VectorCanvas& canvas, VGHandle path, VGHandle paint)
{
    return [&canvas, path, paint] {
        for (int32_t i = 0; i < 200; ++i) {
            canvas.place(float(i % 10 * 45), float(i / 10 * 35));
            canvas.fill(path, paint);
        }
        ovgFinish();
    };
}

const std::string kTile = "M 0 0 L 40 0 L 40 30 L 0 30 Z";

// With a hole it is marked and covered, not drawn at once.
void hole_against_none(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    const VGHandle frame = canvas.path((kTile + " M 9 9 L 30 9 L 30 20 L 9 20 Z").c_str());
    const VGHandle red = canvas.color(0xFF0000FF);
    compare(state, {tiles(canvas, frame, red), tiles(canvas, canvas.path(kTile.c_str()), red), 6});
}
RATIO_BENCHMARK(hole_against_none);

void gradient_against_colour(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    const VGHandle tile = canvas.path(kTile.c_str());
    const VGHandle gradient =
        state.range(0)
            ? canvas.gradient(VG_PAINT_TYPE_RADIAL_GRADIENT, {20, 15, 20, 15, 20}, kRedToBlue)
            : canvas.gradient(VG_PAINT_TYPE_LINEAR_GRADIENT, {0, 0, 0, 30}, kRedToBlue);
    compare(state,
            {tiles(canvas, tile, gradient), tiles(canvas, tile, canvas.color(0xFF0000FF)), 10});
}
RATIO_BENCHMARK(gradient_against_colour)->ArgName("radial")->Arg(0)->Arg(1);

void outline_of_4000_against_1000_corners(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    const VGHandle paint = canvas.color(0xFF000080);
    const auto filling = [&](int32_t corners) {
        return [&, path = canvas.path(star(corners, 240, 400, 180, 230).c_str())] {
            canvas.fill(path, paint);
            ovgFinish();
        };
    };
    compare(state, {filling(4000), filling(1000), 5});
}
RATIO_BENCHMARK(outline_of_4000_against_1000_corners);

}  // namespace
