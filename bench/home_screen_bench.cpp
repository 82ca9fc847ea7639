// The whole engine at its work: the home screen of the examples, on 480 x 800 pixels, through the
// Java host. What is the engine's own is its processor time without that of GL and the host.

#include <GLES2/gl2.h>

#include <optional>

#include "gl_calls.h"
#include "ratio.h"
#include "support/players/home_screen.h"

namespace {

int64_t allocations = 0;

}  // namespace

// The linker puts this in the place of the real function.
extern "C" {

void* real_malloc(size_t size) asm("__real_" KETU_MALLOC_SYMBOL);
void* counted_malloc(size_t size) asm("__wrap_" KETU_MALLOC_SYMBOL);
void* counted_malloc(size_t size)
{
    ++allocations;
    return real_malloc(size);
}
}

namespace {

using Clock = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

// What some work has cost. Each figure is the least of all turns, which leaves out both a busy
// machine and the moves of the clock.
struct Cost {
    static constexpr double kUnknown = std::numeric_limits<double>::infinity();

    double own_seconds = kUnknown, all_seconds = kUnknown;
    double gl_calls = kUnknown, uploads = kUnknown, host_calls = kUnknown, allocations = kUnknown;

    void take_turn(const std::function<void()>& work);
};

int64_t uploads_so_far()
{
    return gl_calls("glTexImage") + gl_calls("glTexSubImage") + gl_calls("glBuffer");
}

void Cost::take_turn(const std::function<void()>& work)
{
    const auto lower = [](double& least, auto value) { least = std::min(least, double(value)); };
    const HostWork host_before = work_of_host();
    const int64_t gl_before = ::gl_calls(), uploads_before = uploads_so_far();
    const int64_t allocations_before = ::allocations;
    g_is_gl_timed = true;
    g_time_in_gl = {};

    Seconds outside_gl;
    lower(all_seconds, processor_time_of([&] {
              const auto start = Clock::now();
              work();
              outside_gl = Clock::now() - start - g_time_in_gl;
              glFinish();
          }));

    const HostWork host = work_of_host();
    lower(own_seconds, outside_gl.count() - (host.seconds - host_before.seconds));
    lower(gl_calls, ::gl_calls() - gl_before - 1);  // without the glFinish
    lower(uploads, uploads_so_far() - uploads_before);
    lower(host_calls, host.calls - host_before.calls);
    lower(allocations, ::allocations - allocations_before);
}

// From the launch to the picture with all icons.
void first_frame(benchmark::State& state)
{
    Cost cost;
    for (auto _ : state) {
        std::optional<HomeScreen> home;
        cost.take_turn([&] { home.emplace(); });
    }
    state.counters["own milliseconds"] = cost.own_seconds * 1000;
    state.counters["own share"] = cost.own_seconds / cost.all_seconds;
}
RATIO_BENCHMARK(first_frame);

// Here is nothing but the engine, so there is no share to tell.
void tick_at_rest(benchmark::State& state)
{
    constexpr int ticks = 30;
    HomeScreen home;
    home.wait();
    Cost cost;
    for (auto _ : state) cost.take_turn([&] { home.player.tick(ticks); });
    state.counters["own milliseconds"] = cost.own_seconds * 1000 / ticks;
    report_figure(state, "GL calls", cost.gl_calls, 0);
    report_figure(state, "host calls", cost.host_calls, 0);
    report_figure(state, "allocations", cost.allocations, 0);
}
RATIO_BENCHMARK(tick_at_rest);

// The finger goes to and fro, halfway between this page and the next.
void tick_under_finger(benchmark::State& state, int page)
{
    HomeScreen home;
    for (int i = 0; i < page; ++i) home.flick(HomeScreen::left);
    home.press(440, 400);
    home.drag_to(200);

    Cost cost;
    int step = 0;
    for (auto _ : state) cost.take_turn([&] { home.drag_to(200 + ++step % 2 * 9, 1); });
    state.counters["own milliseconds"] = cost.own_seconds * 1000;
    report_figure(state, "own share", cost.own_seconds / cost.all_seconds, 0.1);
    report_figure(state, "uploads", cost.uploads, 0);
    report_figure(state, "host calls", cost.host_calls, 0);
}
BENCHMARK_CAPTURE(tick_under_finger, sliding, 0)->Iterations(200);
BENCHMARK_CAPTURE(tick_under_finger, cube, 1)->Iterations(200);

}  // namespace
