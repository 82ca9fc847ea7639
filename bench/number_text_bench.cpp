// Numbers to text and back, by kinds that scripts use.

#include <benchmark/benchmark.h>

#include <random>
#include <vector>

#include "script/values/number_text.h"

namespace {

using Values = std::vector<double>;

template <class Make>
Values values(Make make)
{
    std::mt19937 random(1);
    Values result(1000);
    for (double& value : result) value = make(random);
    return result;
}

const Values kIndexes = values([](auto& random) { return double(random() % 10000); });
const Values kFractions = values([](auto& random) { return double(random()) / 4096 - 300000; });
const Values kLargeFractions = values([](auto& random) { return double(random()) * 1000.37; });
const Values kSmall = values([](auto& random) { return double(random()) * 1e-20; });

void write(benchmark::State& state, const Values& numbers)
{
    for (auto _ : state) {
        for (const double number : numbers)
            benchmark::DoNotOptimize(convert_double_to_string(number));
    }
    state.SetItemsProcessed(int64_t(state.iterations() * numbers.size()));
}

void read(benchmark::State& state, const Values& numbers)
{
    Vector<String> texts;
    for (const double number : numbers) texts.push_back(convert_double_to_string(number));
    for (auto _ : state) {
        for (const String& text : texts)
            benchmark::DoNotOptimize(convert_string_to_double_strict(text));
    }
    state.SetItemsProcessed(int64_t(state.iterations() * numbers.size()));
}

BENCHMARK_CAPTURE(write, indexes, kIndexes);
BENCHMARK_CAPTURE(write, fractions, kFractions);
BENCHMARK_CAPTURE(write, large_fractions, kLargeFractions);
BENCHMARK_CAPTURE(write, small, kSmall);
BENCHMARK_CAPTURE(read, indexes, kIndexes);
BENCHMARK_CAPTURE(read, fractions, kFractions);
BENCHMARK_CAPTURE(read, large_fractions, kLargeFractions);
BENCHMARK_CAPTURE(read, small, kSmall);

}  // namespace
