#include <gtest/gtest.h>

#include <thread>

#include "authoring/writers/movies/asset_writer.h"
#include "support/players/input_stage.h"

namespace {

std::vector<uint8_t> movie_with_clip(const std::string& script_of_clip = "")
{
    MovieWithSquare movie;
    const int clip = movie.define_sprite([&](TimelineWriter& frames) {
        frames.script(script_of_clip);
        frames.show_frame();
    });
    movie.place({.character = clip, .name = "clip"});
    return movie.done();
}

TEST(Timers, FireOnceATickAtMostAndNeverEarly)
{
    InputStage stage(movie_with_clip());
    stage.run("id = setInterval(note, 100, 'i'); _global.setTimeout(note, 80, 't');");
    const struct {
        uint32_t milliseconds;
        const char* fired;
    } ticks[] = {{40, ""}, {40, ""}, {40, "i t"}, {100, ""}, {1, "i"}, {1000, "i"}, {0, ""}};
    for (const auto& tick : ticks) EXPECT_EQ(stage.tick(tick.milliseconds), tick.fired);

    EXPECT_EQ(stage.value("[clearInterval(), clearInterval(77), id]"), "true,true,1");
    EXPECT_EQ(stage.tick(101), "i");
    stage.run("var clear = clearTimeout; clear(id);");
    EXPECT_EQ(stage.tick(101), "");
}

TEST(Timers, CanBeClearedUntilTheirCallBegins)
{
    InputStage stage(movie_with_clip());
    stage.run(
        "function clear() { clearInterval(own); clearInterval(step); clearTimeout(once); }"
        "own = setInterval(function () { clear(); note('whole'); }, 1);"
        "step = setInterval(note, 1, 'step'); once = setTimeout(note, 1, 'once');"
        "setTimeout(note, 1, 'other');");
    EXPECT_EQ(stage.tick(2), "whole other");
    EXPECT_EQ(stage.tick(2), "");

    // A key comes before the timers of its tick. Nobody has the number undefined.
    stage.run(
        "keys = {onKeyDown: function () { clearInterval(step); clearInterval(none); }};"
        "Key.addListener(keys); Key.addListener({onKeyDown: function () { note('key'); }});"
        "step = setInterval(note, 1, 'step');");
    *stage.pool().clock.paused_at += 2;
    EXPECT_EQ(stage.key_down('a'), "key");
}

TEST(Timers, TakeAFunctionOrAMethod)
{
    InputStage stage(movie_with_clip());
    EXPECT_EQ(stage.value("[setInterval(note), setInterval({}, 'f'), setTimeout('note', 1)]"),
              "undefined,undefined,undefined");
    stage.run(
        "function f(a, b) { note('clip' + this.n + a + b); }"
        "o = {n: 1}; setInterval(o, 'f', -5, 2, 3);");
    EXPECT_EQ(stage.tick(1), "clip123");
    stage.run("o.f = function() { note('own' + this.n); }; o = null;");
    EXPECT_EQ(stage.tick(1), "own1");
}

TEST(Timers, TakeAClassWithAStaticMethod)
{
    InputStage stage(movie_with_clip());
    stage.run(
        "function Tween(a) { note('new' + a); } Tween.n = 4;"
        "setTimeout(Tween, 'step', 1, 5); setTimeout(Tween, 'none', 1);"
        "setTimeout(Tween, '1', 'text'); setTimeout(Tween, '', 'empty');"
        "Tween.step = function (a) { note('static' + this.n + a); };");
    EXPECT_EQ(stage.tick(2), "static45 newtext newempty");
}

TEST(Timers, CallBuiltInMethods)
{
    InputStage stage(movie_with_clip());
    stage.run(
        "setInterval(clip, 'swapDepths', 1, 7); list = [3, 1]; setInterval(list, 'push', 1, 2);"
        "setTimeout(list.sort, 1, function (a, b) { note(a + '?' + b); return a - b; });"
        "setTimeout(list.push, 1, 0); function push() { note('own'); }");
    EXPECT_EQ(stage.tick(2), "3?1 1?2 3?2");
    EXPECT_EQ(stage.value("[clip.getDepth(), list]"), "7,1,2,3,0");
}

TEST(Timers, EndWithTheirClipUnlessItWasRemovedBefore)
{
    InputStage stage(movie_with_clip(
        "setInterval(note, 10, 'early');"
        "function leave() { this.removeMovieClip(); setTimeout(note, 10, 'late'); }"));
    EXPECT_EQ(stage.tick(11), "early");
    stage.run("clip.swapDepths(1); clip.leave();");
    EXPECT_EQ(stage.tick(11), "late");
    EXPECT_EQ(stage.tick(11), "");
}

// The button lies in a clip that the next frame does not have.
TEST(Timers, OfAnObjectOutliveTheClipWhoseButtonHasStartedIt)
{
    MovieWithSquare movie;
    init_actions(movie, movie.square, R"(
        _global.Game = function () {};
        Game.prototype.start = function () { setInterval(this, 'tick', 10); };
        Game.prototype.tick = function () { note('tick'); };
        setInterval(note, 10, 'class');
    )");
    const int intro = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = movie.square, .name = "button"});
        frames.script(
            "button.onPress = function () { _root.game.start(); _root.gotoAndStop(2); };");
        frames.show_frame();
    });
    movie.place({.character = intro, .name = "intro"});
    movie.script("game = new Game(); stop();");
    movie.show_frame();
    movie.remove(1);
    InputStage stage(movie.done());
    stage.tick();
    EXPECT_EQ(stage.tick(11), "class");
    stage.press(10, 10);
    EXPECT_EQ(stage.value("intro"), "undefined");
    EXPECT_EQ(stage.tick(11), "class tick");
}

TEST(MovieClock, StandsStillWhilePaused)
{
    MovieClock clock;
    clock.pause();
    const uint32_t paused = clock.now();
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    clock.pause();
    EXPECT_EQ(clock.now(), paused);
    clock.resume();
    EXPECT_GE(clock.base_tick, 5u);
}

}  // namespace
