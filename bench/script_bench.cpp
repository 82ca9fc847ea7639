// What scripts do most, beside the same statements in Lua 5.4, and what must not grow faster than
// its size.

#include <cmath>
#include <lua5.4/lua.hpp>
#include <stdexcept>
#include <string>

#include "ratio.h"
#include "script/engine_record.h"
#include "script/objects/ring_search.h"
#include "support/players/quiet_player.h"

namespace {

// ---- Beside Lua

struct Statements {
    std::string before;  // outside the function
    // These run once in each call of `loop`, before its first round.
    std::string locals;
    // A round may use `s` and `i`, which the loop around it declares. It must leave `i` alone, as
    // the loop counts with it.
    std::string round;
};

// One task written in both languages. The two versions must do the same work in each round, or
// their ratio says nothing.
struct Workload {
    const char* name;
    double goal;  // with locals in registers
    Statements script;
    Statements lua;
};

// Where the languages differ, the statements are chosen to fit both. The array elements, for
// example, use `(i & 1023) + 1`, which runs from 1 to 1024, because Lua fills its arrays from 1.
const Workload kWorkloads[] = {
    {"arithmetic",
     1.2,
     {"", "var x = 1;", "x = x * 0.5 + i - s; if (x > s) s = s + 1;"},
     {"", "local x = 1", "x = x * 0.5 + i - s; if x > s then s = s + 1 end"}},
    {"members",
     1.1,
     {"", "var o = {x: 0, y: 0, dx: 1, dy: 2};", "o.x = o.x + o.dx; o.y = o.y + o.dy; s = o.y;"},
     {"", "local o = {x = 0, y = 0, dx = 1, dy = 2}",
      "o.x = o.x + o.dx; o.y = o.y + o.dy; s = o.y"}},
    {"function_calls",
     1.5,
     {"function plus(a, b) { return a + b; }", "", "s = plus(s, i);"},
     {"function plus(a, b) return a + b end", "", "s = plus(s, i)"}},
    {"inherited_methods",
     1.2,
     {"function A() {} A.prototype.step = function (by) { this.n += by; return this.n; };"
      "function B() {} B.prototype = new A();",
      "var o = new B(); o.n = 0;", "s = o.step(2);"},
     {"A = {}; A.__index = A; function A:step(by) self.n = self.n + by; return self.n end "
      "B = setmetatable({}, A); B.__index = B",
      "local o = setmetatable({n = 0}, B)", "s = o:step(2)"}},
    {"new_objects",
     0.6,
     {"function Dot(x, y) { this.x = x; this.y = y; }", "var p;",
      "p = new Dot(i, 1); s = s + p.y;"},
     {"Dot = {}; Dot.__index = Dot; function Dot.new(x, y) "
      "local self = setmetatable({}, Dot); self.x = x; self.y = y; return self end",
      "local p", "p = Dot.new(i, 1); s = s + p.y"}},
    {"array_elements",
     1.7,
     {"", "var j; var a = []; for (j = 0; j <= 1024; j++) a[j] = 0;",
      "j = (i & 1023) + 1; a[j] = a[j] + 1; s = a[j];"},
     {"", "local j; local a = {}; for k = 1, 1024 do a[k] = 0 end",
      "j = (i & 1023) + 1; a[j] = a[j] + 1; s = a[j]"}},
    {"string_joins",
     0.9,
     {"", "var t;", "t = 'item' + i + '.png'; s = s + t.length;"},
     {"", "local t", "t = 'item' .. i .. '.png'; s = s + #t"}},
    {"clip_variables",
     1.2,
     {"u = 0; v = 0; step = 2;", "", "u = v + step; v = u - 1; s = v;"},
     {"u = 0; v = 0; step = 2", "", "u = v + step; v = u - 1; s = v"}},
};

class Lua {
public:
    Lua() { luaL_openlibs(state_); }
    ~Lua() { lua_close(state_); }

    void run(const std::string& source)
    {
        // The macro compiles and runs the text, and gives true on an error. Throwing keeps a
        // workload that fails at once from passing as a very quick one.
        if (luaL_dostring(state_, source.c_str())) throw std::runtime_error(source);
    }

private:
    // This initialiser runs before the body of the constructor, which already needs the state.
    lua_State* state_ = luaL_newstate();
};

// The pieces are joined as plain text, so each must be complete in itself. "arithmetic" becomes "
// function loop(n) { var s = 0; var x = 1; for (var i = 0; i < n; i++) { ... } }". Running that
// text defines the function but does not call it.
std::string script_loop(const Statements& script)
{
    return script.before + " function loop(n) { var s = 0; " + script.locals +
           " for (var i = 0; i < n; i++) { " + script.round + " } }";
}

// Functions keep their variables by name before SWF 7, and in registers from then on.
Timing time_workload(const Workload& workload, int swf_version)
{
    QuietPlayer player(swf_version);
    player.run(script_loop(workload.script));
    Lua lua;
    // Lua gets a `while` loop, which tests and raises `i` in statements of its own as the script
    // does. Its numeric `for` would do that in a single instruction and tilt the comparison.
    lua.run(workload.lua.before + " function loop(n) local s = 0; " + workload.lua.locals +
            " local i = 0 while i < n do " + workload.lua.round + " i = i + 1 end end");
    const Comparison loops{.work = [&] { player.run("loop(100000);"); },
                           .against = [&] { lua.run("loop(100000)"); }};
    Timing timing;
    // All turns are taken here rather than by the benchmark library, so the benchmarks that call
    // this ask for one iteration.
    for (int turn = 0; turn < kTurns; ++turn) timing.take_turn(loops);
    return timing;
}

void beside_lua(benchmark::State& state, const Workload& workload)
{
    for (auto _ : state) {
        // Version 7 keeps locals in registers, which is what the goals of the workloads are set
        // for.
        const Timing timing = time_workload(workload, 7);
        report_ratio(state, timing.work, timing.against, workload.goal);
    }
}

void mean_beside_lua(benchmark::State& state, int swf_version, double goal)
{
    for (auto _ : state) {
        // The products start at 1 and gather the times of all workloads. Their eighth roots give
        // the geometric mean of the eight ratios, in which each workload weighs the same however
        // long it takes: ratios of 2 and 0.5 cancel out.
        Timing product{1, 1};
        for (const Workload& workload : kWorkloads) {
            const Timing timing = time_workload(workload, swf_version);
            product = {product.work * timing.work, product.against * timing.against};
        }
        const double root = 1.0 / std::size(kWorkloads);
        report_ratio(state, std::pow(product.work, root), std::pow(product.against, root), goal);
    }
}

// The initialiser does the registering, before `main` runs, and its value means nothing. It has to
// stand below `kWorkloads`, since the variables of a file are initialised in their order.
const int registered = [] {
    for (const Workload& workload : kWorkloads) {
        benchmark::RegisterBenchmark(workload.name, beside_lua, workload)->Iterations(1);
    }
    return 0;
}();
BENCHMARK_CAPTURE(mean_beside_lua, swf_7, 7, 1.0)->Iterations(1);
// Before version 7 variables are found by name, so the goal is twice as high.
BENCHMARK_CAPTURE(mean_beside_lua, swf_6, 6, 2.0)->Iterations(1);

// ---- Against itself

void growing_text(benchmark::State& state, const char* locals, const char* round)
{
    // Four times the rounds should take about four times as long. If each join copied the whole
    // text, the ratio would tend to 16. The locals empty the text in each call, so turns do not
    // build on each other.
    QuietPlayer player(7);
    player.run(script_loop({"", locals, round}));
    compare(state, {.work = [&] { player.run("loop(40000);"); },
                    .against = [&] { player.run("loop(10000);"); },
                    .goal = 5});
}
BENCHMARK_CAPTURE(growing_text, register, "var t = '';", "t += '0123456789';")->Iterations(kTurns);
// Without `var` the text is not a local of the function, so it is found by name even in version 7.
BENCHMARK_CAPTURE(growing_text, variable, "t = '';", "t += '0123456789';")->Iterations(kTurns);
BENCHMARK_CAPTURE(growing_text, member, "var o = {t: ''};", "o.t += '0123456789';")
    ->Iterations(kTurns);

// The most memory in use up to 100,000 ticks, against that up to 10,000.
void rings_in_every_tick(benchmark::State& state)
{
    QuietPlayer player(7);
    // Each tick makes a new clip 'm' at the same depth. The clip holds its handler, and the
    // handler holds the clip through the variable `m` of the function around it. Such a ring is
    // not freed by counting references alone.
    player.run(
        "onEnterFrame = function () {"
        "    var m = _root.createEmptyMovieClip('m', 1); m.onRelease = function () { m; }; };");
    size_t most = 0;
    // The highest figure is kept between calls, so the second call covers all 100,000 ticks and
    // its result is never below the first.
    const auto most_after = [&](int ticks) {
        for (int i = 0; i < ticks; ++i) {
            player.tick();
            most = std::max(most, heap_memory_in_use());
        }
        return double(most);
    };
    for (auto _ : state) {
        // This must come first, as the later call goes on with the same player. The ratio is one
        // of bytes, not of times.
        const double early = most_after(10'000);
        report_ratio(state, most_after(90'000), early, 1.2);
    }
}
BENCHMARK(rings_in_every_tick)->Iterations(1);

void ring_search(benchmark::State& state)
{
    QuietPlayer player(7);
    // `all` is no local, so the array outlives the call and keeps its 100,000 objects alive. From
    // the second on, each also refers to the first one, which gives the search many references to
    // follow.
    player.run(script_loop({"", "all = [];", "all[i] = {x: i, first: all[0]};"}));
    ScriptEngine& engine = player.engine();
    const auto make = [&] {
        // The largest possible value is there to keep a search from starting by itself while the
        // objects are made, which would count its time on the wrong side.
        engine.heap.next_ring_search = SIZE_MAX;
        player.run("loop(100000);");
    };
    for (auto _ : state) {
        const double making = processor_time_of(make);
        // The search runs on the objects just made, and may take no longer than making them did.
        report_ratio(state, processor_time_of([&] { free_rings(engine); }), making, 1);
    }
}
BENCHMARK(ring_search)->Iterations(1);

}  // namespace
