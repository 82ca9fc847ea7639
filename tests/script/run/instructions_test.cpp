// What could go wrong between the byte code and the instructions that are made of it: operands that
// are read late, guesses that are out of date, and calls that go past the scheduler.

#include <gtest/gtest.h>

#include "script/code/code_block.h"
#include "script/run/scheduler.h"
#include "support/script_results.h"

TEST(Instructions, OperandsKeepTheValueThatWasPushed)
{
    expect_results(
        {6, 8},
        {
            {"function f(a) { return a + (a = 5) + a; } r = f(1);", "11"},
            {"function f(a) { return a++ + '' + a++ + a; } r = f(1);", "123"},
            {"function f(a, b) { var c = a; a = b; b = c; return [a, b]; } r = f(1, 2);", "2,1"},
            {"function g() { x = 9; return 1; } x = 2; r = x + g() + x;", "12"},
            {"function f(a) { return !!!a ? 'no' : 'yes'; } r = f(0) + f('1') + f({});",
             "noyesyes"},
            {"function f() { return arguments.join(''); } r = f(1, 2, 3, 4, 5, 6, 7, 8);",
             "12345678"},
            {"function f(a) { return a+(a*a+(a*a+(a*a+(a*a+(a*a+(a*a+(a*a+(a*a+(a*a+(a*a+(a*a+"
             "(a*a+(a*a+(a*a+(a*a+(a*a+(a*a+a*a))))))))))))))))); } r = f(2);",
             "74"},
        });
}

TEST(Instructions, RememberedPlacesAreOnlyGuesses)
{
    expect_results(
        {6, 8},
        {
            {"function f(o) { return o.b; } r = '' + f({a: 1, b: 2}) + f({b: 3, a: 4}) + f({b: "
             "5});",
             "235"},
            {"function f() { return v; } u = 1; v = 2; w = 3; r = f(); delete u; r += f();"
             "delete v; _global.v = 10; r += f();",
             "14"},
            {"function f() { return v; } _global.v = 1; r = '' + f(); MovieClip.prototype.v = 2;"
             "r += f(); with ({v: 3}) r += v; _global._x = _global._level0 = 4; r += _x + '' + "
             "_level0;",
             "1230_level0"},
            {"o = {x: 1}; function f() { return o.x; } r = f();"
             "o.addProperty('x', function () { return 20; }, null); r += f();",
             "21"},
            {"function f(v) { return v.slice(1); } r = f([1, 2]) + f('ab') + f([3, 4]);", "2b4"},
            {"function f(v) { return v.slice(1); } a = [1, 2]; r = '' + f(a);"
             "a.slice = function () { return 'own'; }; r += f(a);",
             "2own"},
        });
}

TEST(Instructions, ATextGrowsOnlyForWhoHoldsIt)
{
    expect_results(
        {6, 8},
        {
            {"s = 'a' + 1; t = s; s += 'b'; s += 'c'; r = t + s;", "a1a1bc"},
            {"function f() { var s = 'a' + 1; var t = s; s += s; s += s; return t + s; }"
             "r = f();",
             "a1a1a1a1a1"},
            {"o = {s: 'k' + 1}; p = {}; p[o.s] = 5; o.s += 'x'; r = p.k1 + o.s;", "5k1x"},
            {"s = 'a' + 1; s += 'b'; n = s.length; s += 'c'; r = n + ':' + s.length;", "3:4"},
            {"s = ''; for (i = 0; i < 200000; i++) s += 'x'; r = s.length;", "200000"},
        });
}

// Eight actions a round.
TEST(Instructions, ALoopWithoutEndStopsAtTheSameCountEverywhere)
{
    QuietPlayer player(8);
    EXPECT_EQ(player.run("i = 0; while (true) i++;"), 1);
    EXPECT_NEAR(player.value("i").number(), 1250000, 1);
}

// Each byte of the first half begins a long Push of its own, and the second half jumps to all.
TEST(Instructions, DecodedCodeStaysInProportionToItsBlock)
{
    constexpr int kPlaces = 2000;
    std::vector<uint8_t> code;
    const auto jump_to = [&](size_t target) {
        const auto offset = uint16_t(target - code.size() - 5);
        code.insert(code.end(), {0x99, 2, 0, uint8_t(offset), uint8_t(offset >> 8)});
    };
    for (int i = 0; i < kPlaces; ++i) {
        const int length = 3 * (kPlaces - i - 1) + 5 * i;  // up to the jump to the next one
        code.insert(code.end(), {0x96, uint8_t(length), uint8_t(length >> 8)});
    }
    for (int i = 1; i < kPlaces; ++i) jump_to(3 * size_t(i));

    QuietPlayer player(8);
    const Shared<CodeBlock> block = make_code_block(code);
    q5_scriptInsertByteCode(player.engine(), block, player.main_movie(), RunWhen::in_turn);
    EXPECT_EQ(q5_scriptProcess(player.engine()), 1);
    EXPECT_GT(block->whole.runs.size(), 20u);
    EXPECT_LT(block->decoded_bytes, 40 * code.size());
}

// A name that is computed takes the long way.
TEST(Instructions, StoresAskTheClassesOfPrototypesOnEitherWay)
{
    expect_results(
        {6, 8},
        {
            {"p = new flash.geom.Point(0, 0); o = {x: 1}; o.__proto__ = p; k = 'x';"
             "o[k] = 5; r = '' + o.x + p.x; o.x = 6; r += ' ' + o.x + p.x;",
             "15 16"},
            {"p = new XML('<a/>').firstChild.attributes; a = [1]; a.__proto__ = p; a[0] = 5;"
             "r = a[0] + p[0];",
             "15"},
        });
}

TEST(Instructions, AJumpToTheEndOfAFunctionIsItsEnd)
{
    expect_results(
        {6, 8},
        {
            {"function f(a) { if (a) return 1; } r = '' + f(1) + typeof f(0) + f(1);",
             "1undefined1"},
            {"function C(a) { if (a) this.n = a; } new C(); r = typeof new C(0);", "object"},
            {"function f(a) { try { throw 1; } finally { if (a) r = 'x'; } }"
             "for (i = 0; i < 2; i++) try { r = 'lost'; f(0); } catch (e) { r = e; }",
             "1"},
        });
}
