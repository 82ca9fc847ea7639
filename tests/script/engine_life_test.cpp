#include <gtest/gtest.h>

#include "base/memory.h"
#include "script/lookup/member_access.h"
#include "script/script_engine.h"
#include "support/players/quiet_player.h"

namespace {

TEST(ScriptEngine, LeavesNothingBehind)
{
    const auto play = [] {
        QuietPlayer player(7);
        player.run(R"(
            this.createEmptyMovieClip("clip", 1);
            clip.self = clip;
            clip.onEnterFrame = function() { this.count++; };
            clip.onUnload = function() { _root.last = this; };
            function make() { var inner = function() { return inner; }; return inner; }
            kept = make();
            ring = {next: {}};
            ring.next.next = ring;
            ring.addProperty("g", function() { return 1; }, null);
            Object.registerClass("symbol", make);
            method = clip.gotoAndPlay;
        )");
        player.tick();
    };
    play();
    const size_t blocks = live_block_count();
    for (int i = 0; i < 3; ++i) play();
    EXPECT_EQ(live_block_count(), blocks);
}

TEST(ScriptEngine, RunsUnloadHandlersOnceBeforeItEnds)
{
    QuietPlayer player(7);
    player.run(R"(
        last = "";
        function open()
        {
            _root.createEmptyMovieClip("clip", 1).onUnload = function() {
                _root.last += this + " " + _root.other.mark;
                open();
            };
        }
        open();
        this.createEmptyMovieClip("other", 2).mark = "still there";
    )");
    q5_scriptEnginePreDestroy(player.engine());
    EXPECT_EQ(player.text("last"), "_level0.clip still there");
}

TEST(GlobalObjects, AreThereFromTheStart)
{
    QuietPlayer player(7);
    const struct {
        const char* expression;
        const char* value;
    } cases[] = {
        {"_global._global == _global", "true"},
        {"_root == _level0", "true"},
        {"$version", "OEM 8,0,55,0"},
        {"Math.PI + Math.E", "5.859872"},
        {"Number.MAX_VALUE", "1.79769313486231e+308"},
        {"Key.LEFT", "37"},
        {"Infinity - Infinity", "NaN"},
        {"typeof flash.geom.Point", "object"},
        {"View._x * 2 == System.capabilities.screenResolutionX", "true"},
        {"typeof Object.prototype", "object"},
    };
    for (const auto& c : cases) {
        player.run("r = " + std::string(c.expression) + ";");
        EXPECT_EQ(player.text("r"), c.value) << c.expression;
    }
}

TEST(GlobalObjects, OldMoviesHaveNoClasses)
{
    QuietPlayer player(4);
    ScriptObject& global = global_object(player.engine());
    EXPECT_TRUE(get_member(global, "Math").is_undefined());
    EXPECT_TRUE(get_member(global, "_root").is_object());
}

}  // namespace
