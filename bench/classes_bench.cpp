// The built-in classes, against what a script does by itself: a call of one of its own functions,
// and an object literal.

#include <algorithm>
#include <string>
#include <vector>

#include "ratio.h"
#include "script/objects/array_access.h"
#include "support/hostile/dice.h"
#include "support/players/quiet_player.h"
#include "support/vector_canvas.h"

namespace {

constexpr int kRounds = 20000;
constexpr const char* kCall = "o.f(i);";
constexpr const char* kLiteral = "var v = {x: i, y: 2, length: 3};";

// The body can use the counter `i`, which is local to the function.
std::string loop(const std::string& body, int rounds = kRounds)
{
    return "function() { for (var i = 0; i < " + std::to_string(rounds) + "; i++) { " + body +
           " } }";
}

// Both are the sources of functions. What is prepared runs first.
void compare_functions(benchmark::State& state, const std::string& prepare, const std::string& work,
                       const std::string& against, double goal)
{
    QuietPlayer player(8);
    // `o.f` is there for every comparison, since `kCall` is the baseline of many.
    player.run("o = {f: function(x) { return 1; }};" + prepare);
    // The loops become functions before the timing starts, so a turn only runs the short text that
    // calls one of them.
    player.run("work = " + work + "; against = " + against + ";");
    compare(state, {.work = [&] { player.run("work();"); },
                    .against = [&] { player.run("against();"); },
                    .goal = goal});
}

// Both bodies get the same 20000 rounds, so the ratio of the loops stands for that of single
// calls, with the cost of the loop itself on both sides.
void method_calls(benchmark::State& state, const char* prepare, const char* body,
                  const char* against, double goal)
{
    const VectorCanvas canvas;  // for bitmaps
    compare_functions(state, prepare, loop(body), loop(against), goal);
}

// Four times the text against once.
void strings(benchmark::State& state, const std::string& character)
{
    // `text` is the name of a script variable, not its content.
    const auto walk = [](const std::string& text) {
        return "function() { var s = " + text +
               "; for (var i = 0; i < s.length; i++) s.charAt(i); }";
    };
    // 13 doublings make 2^13 = 8192 characters, and `four` has 32768.
    const std::string prepare = "once = '" + character +
                                "'; for (i = 0; i < 13; i++) once += once;" +
                                "four = once + once + once + once;";
    // If finding a character takes the same time at any index, the ratio is about 4. If each
    // search began at the start of the text, it would be near 16, far above the goal.
    compare_functions(state, prepare, walk("four"), walk("once"), 4.5);
}

void arrays_sort_against_stable_sort(benchmark::State& state)
{
    Dice dice(1);
    std::vector<double> numbers(40000);
    // 40000 numbers below 5000 give about eight of each value, so the sort meets many equal
    // elements.
    for (double& number : numbers) number = dice.below(5000);
    QuietPlayer player(8);
    // Sorting happens in place, so each turn needs an unsorted list of its own, and so does the
    // baseline with its copies.
    player.run("lists = []; for (i = 0; i < " + std::to_string(kTurns) + "; i++) lists.push([]);");
    for (const ScriptValue& list : get_elements(*player.value("lists").object())) {
        for (const double number : numbers) append_element(*list.object(), number);
    }
    std::vector<std::vector<double>> copies(kTurns, numbers);
    size_t turn = 0;
    // Only the baseline advances `turn`, so the work has to run before it in each turn for both to
    // use the same index. Neither may run more than `kTurns` times. The 16 asks for a numeric
    // order, where the default would compare the elements as strings.
    compare(state, {.work = [&] { player.run("lists[" + std::to_string(turn) + "].sort(16);"); },
                    .against = [&] { std::ranges::stable_sort(copies[turn++]); },
                    .goal = 4});
}

// A document `x` with 2 to that power of children.
std::string with_children(int power)
{
    // Each round doubles the text, so a power of 15 gives 32768 siblings and 10 gives 1024.
    return "s = '<a/>'; for (i = 0; i < " + std::to_string(power) +
           "; i++) s += s; x = new XML(s);";
}

void xml_children_next_sibling(benchmark::State& state)
{
    const std::string walk = "function() { var n = x.firstChild; for (var i = 0; i < " +
                             std::to_string(kRounds) + "; i++) n = n.nextSibling; }";
    // The walk takes 20000 steps among 32768 children, so it does not run off the end. A step that
    // searched the parent's list for its place would grow with the position and miss the goal.
    compare_functions(state, with_children(15), walk, loop(kLiteral), 1.2);
}

// Always the same child, so that they stay some thousand.
void xml_children_append_to_1000(benchmark::State& state)
{
    // Both loops take 2000 rounds instead of the default, which keeps the ratio that of one append
    // to one literal.
    compare_functions(state, with_children(10) + "last = x.lastChild;",
                      loop("x.appendChild(last);", 2000), loop(kLiteral, 2000), 100);
}

BENCHMARK_CAPTURE(method_calls, abs, "", "Math.abs(i);", kCall, 0.7)->Iterations(kTurns);
BENCHMARK_CAPTURE(method_calls, charCodeAt, "s = 'text';", "s.charCodeAt(2);", kCall, 0.7)
    ->Iterations(kTurns);
BENCHMARK_CAPTURE(method_calls, getTime, "d = new Date(0);", "d.getTime();", kCall, 0.7)
    ->Iterations(kTurns);
// The array is never emptied, so it grows by another 20000 elements each turn.
BENCHMARK_CAPTURE(method_calls, push, "a = [];", "a.push(i);", kCall, 0.7)->Iterations(kTurns);
BENCHMARK_CAPTURE(method_calls, setPixel, "b = new flash.display.BitmapData(8, 8);",
                  "b.setPixel(1, 2, i);", kCall, 0.7)
    ->Iterations(kTurns);
// The package is put in a variable first, so that the loop looks up `geom.Point` and not the
// longer path. The baseline is a literal, since each round makes an object.
BENCHMARK_CAPTURE(method_calls, new_Point, "geom = flash.geom;", "var v = new geom.Point(i, 2);",
                  kLiteral, 1.5)
    ->Iterations(kTurns);
BENCHMARK_CAPTURE(method_calls, Point_add, "p = new flash.geom.Point(1, 2);", "var v = p.add(p);",
                  kLiteral, 1.5)
    ->Iterations(kTurns);
BENCHMARK_CAPTURE(strings, ascii, "a")->Iterations(kTurns);
// In UTF-8 this character takes three bytes and the `a` above takes one, so here an index is not a
// byte offset.
BENCHMARK_CAPTURE(strings, korean, "가")->Iterations(kTurns);
RATIO_BENCHMARK(arrays_sort_against_stable_sort);
RATIO_BENCHMARK(xml_children_next_sibling);
RATIO_BENCHMARK(xml_children_append_to_1000);

}  // namespace
