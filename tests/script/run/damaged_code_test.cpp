// Byte code comes from files. Whatever is wrong with it, a run ends, and the next one works.

#include <gtest/gtest.h>

#include "support/damaged_bytes.h"
#include "support/quiet_player.h"
#include "support/script_compiler.h"

TEST(DamagedCode, EveryRunEnds)
{
    const auto code = compile_script(
        "function A(a, b) { this.n = a; super(); } A.prototype.m = function (x) {"
        "    try { if (x > 2) throw x; return this.n + x; } catch (e) { return e; } finally { n++; "
        "} };"
        "n = 0; var o = new A(1, [1, 'b', {c: 3}]);"
        "for (var i = 0; i < 5; i++) { n += o.m(i); with (o) { n -= 1; } }"
        "for (var k in o) { delete o[k]; } _root.createEmptyMovieClip('clip', 1);"
        "tellTarget('clip') { gotoAndStop(1); this._x = 5; } clip.removeMovieClip();"
        "r = fib(3) + typeof o + chr(65) + String(n); function fib(p) { return p < 2 ? p : fib(p - "
        "1); }",
        8);

    read_damaged(
        code,
        [](std::span<const uint8_t> damaged) {
            QuietPlayer player(8);
            player.run_actions(damaged);
            player.run("r = 'alive';");
            EXPECT_EQ(player.text("r"), "alive");
        },
        300);
}
