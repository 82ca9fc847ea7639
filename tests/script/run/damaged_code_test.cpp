// Byte code comes from files, and memory may end anywhere. Whatever goes wrong, a run ends, and
// what it has left can be searched for rings and used by the next one.

#include <gtest/gtest.h>

#include "authoring/compiler/script_compiler.h"
#include "base/results.h"
#include "script/objects/ring_search.h"
#include "script/run/script_run.h"
#include "support/hostile/damaged_bytes.h"
#include "support/players/quiet_player.h"

namespace {

// Calls come more than once, since the first on each level takes the long way.
constexpr const char* kScript = R"(
    function A(a, b) { this.n = a; super(); }
    A.prototype.m = function (x) {
        try { if (x > 2) throw x; return this.n + x; } catch (e) { return e; } finally { n++; }
    };
    A.prototype.addProperty('p', function () { return this.n; }, function (v) { this.n = v; });
    function ring(t) { var o = {t: t}; o.f = function () { return o.t += arguments.length; }; return o; }
    function fib(p) { return p < 2 ? p : fib(p - 1) + p; }
    n = 0; s = 'a';
    for (var i = 0; i < 4; i++) {
        o = new A(1, [1, 'b', {c: 3}]); o.p += o.m(i); with (o) { n -= 1; }
        kept = ring(s += i); kept.f(1, 2);
    }
    for (var k in o) { delete o[k]; }
    list = [3, 1, 2]; list.sort(function (a, b) { return a - b; });
    _root.createEmptyMovieClip('clip', 1).onEnterFrame = kept.f;
    tellTarget('clip') { gotoAndStop(1); this._x = 5; }
    clip.duplicateMovieClip('copy', 2, kept); clip.removeMovieClip();
    r = fib(3) + typeof o + chr(65) + list + kept.f();
)";

void expect_alive(QuietPlayer& player)
{
    free_rings(player.engine());
    player.run("r = 'alive';");
    EXPECT_EQ(player.text("r"), "alive");
}

// After a script without end nothing runs any more.
TEST(DamagedCode, EveryRunEnds)
{
    set_longest_run(100);
    for (const int swf_version : {6, 8}) {
        read_damaged(
            compile_script(kScript, swf_version),
            [&](std::span<const uint8_t> damaged) {
                QuietPlayer player(swf_version);
                if (player.run_actions(damaged) != kOutOfTime) expect_alive(player);
            },
            150);
    }
    set_longest_run(15'000);
}

#ifdef KETU_FAILING_ALLOCATIONS
// False when the script needs more allocations. The search behind it gets what is left of them.
bool runs_with(int64_t allocations, std::span<const uint8_t> code, int swf_version)
{
    QuietPlayer player(swf_version);
    int32_t result = kOutOfMemory;
    fail_allocations_after(allocations);
    try {
        result = player.run_actions(code);
    } catch (const std::bad_alloc&) {
    }
    free_rings(player.engine());
    fail_allocations_after(-1);

    if (result != 1) {
        EXPECT_EQ(result, kOutOfMemory);
        expect_alive(player);
        EXPECT_EQ(player.run_actions(code), 1);
    }
    EXPECT_EQ(player.text("r"), "6objectA1,2,3a012320") << "after " << allocations;
    return result == 1;
}

TEST(LackOfMemory, EndsTheRunAndLeavesNothingBehind)
{
    for (const int swf_version : {6, 8}) {
        const auto code = compile_script(kScript, swf_version);
        ASSERT_TRUE(runs_with(-1, code, swf_version));
        const size_t blocks = live_block_count();
        for (int64_t allocations = 0; !runs_with(allocations, code, swf_version); ++allocations) {
            ASSERT_EQ(live_block_count(), blocks) << "after " << allocations;
            ASSERT_FALSE(HasFailure());
        }
    }
}
#endif

}  // namespace
