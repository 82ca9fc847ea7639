// Movies share classes, each of which one of them has defined. It works for all, and what it sets
// up for one ends with that one.

#include <gtest/gtest.h>

#include <vector>

#include "movies/widgets/two_widgets.h"

namespace {

// One list of all that moves, and one clip that beats for it.
const std::string kTween = once("Tween", R"(
    Tween.add = function (clip) {
        if (!_root.beat) {
            Tween.clips = [];
            _root.createEmptyMovieClip('beat', 99).onEnterFrame = function () { Tween.step(); };
        }
        Tween.clips.push(clip);
    };
    Tween.step = function () {
        for (var i = 0; i < Tween.clips.length; i++) Tween.clips[i]._x++;
    };)");

// The same with an object that serves all.
const std::string kMover = once("Mover", R"(
    Mover.get = function () {
        if (!Mover.only) Mover.only = new Mover();
        return Mover.only;
    };
    Mover.prototype.add = function (clip) {
        if (!_root.beat) {
            this.clips = [];
            _root.createEmptyMovieClip('beat', 99).onEnterFrame = function () { Mover.get().step(); };
        }
        this.clips.push(clip);
    };
    Mover.prototype.step = function () {
        for (var i = 0; i < this.clips.length; i++) this.clips[i]._x++;
    };)");

// All that a program does for the movie that it belongs to.
const std::string kProgram = once("Program", R"(
    Program.main = function (name) { _root.program = new Program(); _root.program.name = name; };
    Program.prototype.start = function () {
        _root.attachMovie('icon', 'icon', 9);
        Key.addListener(this);
        setInterval(this, 'tick', 350);
    };
    Program.prototype.onKeyDown = function () { fscommand2('key ' + this.name); };
    Program.prototype.tick = function () { fscommand2('tick ' + this.name); };)");

std::vector<TwoWidgets> cases()
{
    const std::string moving_page =
        "createEmptyMovieClip('page', 3); function move() { Tween.add(page); }";
    return {
        {.behaviour = "all that moves by one list of a class keeps its pace",
         .outer = kLoadBoth + R"(
             createEmptyMovieClip('page', 3);
             function first() { Tween.add(page); a.move(); b.move(); }
             function second() { fscommand2([page._x, a.page._x, b.page._x]); })",
         .widget = moving_page,
         .prints = "2,2,2, ",
         .other_widget = moving_page,
         .classes = kTween,
         .outer_classes = kTween},
        {.behaviour = "a class goes on for others when the movie that has defined it is gone",
         .outer = kLoadBoth + R"(
             createEmptyMovieClip('page', 3);
             function first() { b.move(); b.unloadMovie(); a.move(); Tween.add(page); }
             function second() { fscommand2([page._x, a.page._x]); })",
         .widget = moving_page,
         .prints = "2,2, ",
         .other_widget = moving_page,
         .classes = kTween},
        {.behaviour = "so does an object that the class has made for all",
         .outer = kLoadBoth + R"(
             createEmptyMovieClip('page', 3);
             function first() { b.move(); b.unloadMovie(); a.move(); Mover.get().add(page); }
             function second() { fscommand2([page._x, a.page._x]); })",
         .widget = "createEmptyMovieClip('page', 3); function move() { Mover.get().add(page); }",
         .prints = "2,2, ",
         .other_widget = "function move() { Mover.get().add(this); }",
         .classes = kMover},
        {.behaviour = "a program works for its own movie, and ends with it, whoever has started it",
         .outer = kLoadBoth + R"(
             Program.main('of main'); _global.outer = program;
             function first() { a.program.start(); b.program.start(); b.start(); }
             function second() { a.unloadMovie(); })",
         .widget = "Program.main('of a');",
         .prints = "icon of a, icon of b, icon of main, key of b, key of main, tick of b, "
                   "tick of main, ",
         .other_widget = "Program.main('of b'); function start() { _global.outer.start(); }",
         .classes = kProgram,
         .outer_classes = kProgram},
    };
}

TEST(SharedClasses, ServeEachMovieForAsLongAsItIsThere)
{
    for (const TwoWidgets& home : cases()) expect_prints(home);
}

}  // namespace
