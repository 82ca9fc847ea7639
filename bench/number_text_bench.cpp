// Numbers to text and back, by kinds that scripts use, beside the C library.

#include <cstdio>
#include <cstdlib>
#include <random>
#include <vector>

#include "ratio.h"
#include "script/values/number_text.h"

namespace {

using Values = std::vector<double>;

template <class Make>
Values values(Make make)
{
    // The seed is fixed, so the numbers are the same in each run, and all four sets are made from
    // the same random sequence.
    std::mt19937 random(1);
    Values result(10000);
    for (double& value : result) value = make(random);
    return result;
}

const Values kIndexes = values([](auto& random) { return double(random() % 10000); });
// These lie between -300,000 and about 748,576, in steps of 1/4096, so most have a fraction of
// several digits.
const Values kFractions = values([](auto& random) { return double(random()) / 4096 - 300000; });
// Up to about 4.3e12, which leaves few of 15 digits for the fraction.
const Values kLargeFractions = values([](auto& random) { return double(random()) * 1000.37; });
// None is above 4.3e-11, so apart from a zero they are written with an exponent.
const Values kSmall = values([](auto& random) { return double(random()) * 1e-20; });

void write(benchmark::State& state, const Values& numbers)
{
    const auto ours = [&] {
        for (const double number : numbers)
            benchmark::DoNotOptimize(convert_double_to_string(number));
    };
    const auto theirs = [&] {
        // The longest text of this format is a sign, 15 digits, a point and an exponent such as
        // "e-308": 22 characters and the final zero, so 32 are enough.
        char text[32];
        for (const double number : numbers)
            benchmark::DoNotOptimize(std::snprintf(text, sizeof text, "%.15g", number));
    };
    // A goal of 1 means that the engine may not be slower than the C library.
    compare(state, {ours, theirs, 1});
}

void read(benchmark::State& state, const Values& numbers)
{
    // The texts are made before the timing, and both sides read the same ones, in the form in
    // which the engine writes them.
    Vector<String> texts;
    for (const double number : numbers) texts.push_back(convert_double_to_string(number));
    const auto ours = [&] {
        for (const String& text : texts)
            benchmark::DoNotOptimize(convert_string_to_double_strict(text));
    };
    const auto theirs = [&] {
        for (const String& text : texts)
            benchmark::DoNotOptimize(std::strtod(text.c_str(), nullptr));
    };
    compare(state, {ours, theirs, 1});
}

BENCHMARK_CAPTURE(write, indexes, kIndexes)->Iterations(kTurns);
BENCHMARK_CAPTURE(write, fractions, kFractions)->Iterations(kTurns);
BENCHMARK_CAPTURE(write, large_fractions, kLargeFractions)->Iterations(kTurns);
BENCHMARK_CAPTURE(write, small, kSmall)->Iterations(kTurns);
BENCHMARK_CAPTURE(read, indexes, kIndexes)->Iterations(kTurns);
BENCHMARK_CAPTURE(read, fractions, kFractions)->Iterations(kTurns);
BENCHMARK_CAPTURE(read, large_fractions, kLargeFractions)->Iterations(kTurns);
BENCHMARK_CAPTURE(read, small, kSmall)->Iterations(kTurns);

}  // namespace
