// What scripts do most: names, members, calls, objects, elements, properties of clips.

#include <benchmark/benchmark.h>

#include <string>

#include "support/quiet_player.h"

namespace {

constexpr int kRounds = 20000;

// Runs `body` in a loop inside a function. Functions keep their variables by name before SWF 7, and
// in registers from then on.
void run_loop(benchmark::State& state, const char* prepare, const char* body)
{
    QuietPlayer player(int(state.range(0)));
    player.run(prepare);
    player.run("loop = function() { for (var i = 0; i < " + std::to_string(kRounds) + "; i++) { " +
               body + " } };");
    for (auto _ : state) player.run("loop();");
    state.SetItemsProcessed(state.iterations() * kRounds);
}

void script_bench(const char* name, const char* prepare, const char* body)
{
    benchmark::RegisterBenchmark(name, run_loop, prepare, body)
        ->ArgName("swf")
        ->Arg(6)
        ->Arg(7)
        ->Unit(benchmark::kMillisecond);
}

const int registered = [] {
    script_bench("empty loop", "", "");
    script_bench("clip variables", "a = 1; b = 2;", "a = b + 1;");
    script_bench("members", "o = {a: 1, b: 2};", "o.a = o.b + 1;");
    script_bench("function calls", "f = function(x) { return x; };", "f(i);");
    script_bench("inherited methods",
                 "function A() {} A.prototype.m = function() {}; o = new A(); o.own = 1;",
                 "o.m();");
    script_bench("new objects", "", "var o = {x: i, y: i};");
    script_bench("array elements", "a = [];", "a[i] = i;");
    script_bench("clip properties", "this.createEmptyMovieClip('c', 1);", "c._x = i;");
    script_bench("texts", "", "var s = 'item' + i;");
    return 0;
}();

}  // namespace
