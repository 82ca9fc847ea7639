// A benchmark that sets two pieces of work side by side: what is measured, and what it is held
// against. They run in turns, so that a busy machine slows both, and the quickest turn of each
// counts.
//
//     void sorting(benchmark::State& state)
//     {
//         compare(state, {.work = our_sort, .against = their_sort, .goal = 4});
//     }
//     RATIO_BENCHMARK(sorting);
//
// A turn should take between a tenth of a millisecond and a tenth of a second.

#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <functional>
#include <limits>
#include <string>

struct Comparison {
    std::function<void()> work;
    std::function<void()> against;
    double goal = 0;  // the highest ratio that we are content with
};

// Seconds of the processor that the work takes, in all threads: software GL has its own.
inline double processor_time_of(const std::function<void()>& work)
{
    const auto now = [] {
        timespec time;
        clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
        return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
    };
    const double start = now();
    work();
    return now() - start;
}

// How figures are named among the counters of a benchmark; table_main.cpp prints them.
inline const std::string kRatio = "ratio", kGoalOf = "goal of ";

// A further figure of the benchmark, such as a number of calls. The goal is the most it should be.
inline void report_figure(benchmark::State& state, const std::string& name, double value,
                          double goal)
{
    state.counters[name] = value;
    state.counters[kGoalOf + name] = goal;
}

// Also for figures that are no times, such as bytes.
inline void report_ratio(benchmark::State& state, double work, double against, double goal)
{
    report_figure(state, kRatio, work / against, goal);
}

inline constexpr int kTurns = 9;

// The quickest turn of either side, in seconds.
struct Timing {
    double work = std::numeric_limits<double>::infinity();
    double against = std::numeric_limits<double>::infinity();

    void take_turn(const Comparison& comparison)
    {
        work = std::min(work, processor_time_of(comparison.work));
        against = std::min(against, processor_time_of(comparison.against));
    }
};

inline void compare(benchmark::State& state, const Comparison& comparison)
{
    Timing timing;
    for (auto _ : state) timing.take_turn(comparison);
    report_ratio(state, timing.work, timing.against, comparison.goal);
}

#define RATIO_BENCHMARK(function) BENCHMARK(function)->Iterations(kTurns)
