// What belongs to a movie stays its own when other movies are around it, and ends with its clip.

#include <gtest/gtest.h>

#include <sstream>

#include "authoring/writers/movies/asset_writer.h"
#include "authoring/writers/movies/movie_writer.h"
#include "movies/widgets/test_clock.h"
#include "support/players/movie_player.h"
#include "support/temporary_folder.h"

namespace {

// Has a symbol "icon", a square which tells of whom it is, and the classes.
std::vector<uint8_t> movie_of(const std::string& owner, const std::string& script,
                              const std::string& classes = {}, int swf_version = 8)
{
    MovieWriter movie({.swf_version = swf_version});
    const int square = movie.define_shape({{.fill = 0, .outlines = {rectangle(0, 0, 20, 20)}}});
    const int icon = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = square});
        frames.script("fscommand2('icon of " + owner + "'); stop();");
        frames.show_frame();
    });
    export_assets(movie, {{icon, "icon"}});
    if (!classes.empty()) init_actions(movie, icon, classes);
    movie.script(script + " stop();");
    movie.show_frame();
    return movie.finish();
}

struct Case {
    const char* behaviour;
    std::string outer;   // its functions `first` and `second` run one after the other
    std::string widget;  // a.swf
    std::string prints;
    std::string other_widget = {};  // b.swf
    std::string classes = {};       // of both widgets
    std::string outer_classes = {};
    int outer_version = 8;
};

const std::string kLoadWidget = "createEmptyMovieClip('place', 1).loadMovie('a.swf');";

// The widget saves its state when it ends.
Case saving(const std::string& ending)
{
    return {"unload handlers find their movie as it was",
            kLoadWidget + "function first() { " + ending + " }",
            R"(state = 7;
               attachMovie('icon', 'hand', 1).onUnload = function () { fscommand2('hand ' + state); };
               onUnload = function () { fscommand2('movie ' + state); };)",
            "icon of a, hand 7, movie 7, "};
}

std::vector<Case> cases()
{
    return {
        {"a symbol has the class of its own movie, and else the latest", kLoadWidget + R"(
             createEmptyMovieClip('other', 2).loadMovie('b.swf');
             function Mine() { fscommand2('class of main'); }
             function first() {
                 Object.registerClass('icon', Mine);
                 place.attachMovie('icon', 'i', 1);
             }
             function second() { other.attachMovie('icon', 'i', 1); })",
         "Object.registerClass('icon', function () { fscommand2('class of a'); });",
         "class of a, icon of a, class of main, icon of b, "},
        {"a clip whose load has failed, or that was emptied, attaches from the movie around it",
         kLoadWidget + "function first() { place.show(); }",
         R"(createEmptyMovieClip('failed', 1).loadMovie('nothing.swf');
            createEmptyMovieClip('emptied', 2).unloadMovie();
            function show() {
                failed.attachMovie('icon', 'i', 1);
                emptied.attachMovie('icon', 'i', 1);
            })",
         "icon of a, icon of a, "},
        {"timers and listeners of a removed clip end",
         R"(function begin(clip) {
                clip.onKeyDown = function () { fscommand2('key ' + this._name); };
                clip.tick = function () { fscommand2('tick ' + this._name); };
                Key.addListener(clip);
                setInterval(clip, 'tick', 350);
            }
            begin(createEmptyMovieClip('gone', 1));
            begin(createEmptyMovieClip('there', 2));
            function first() { gone.removeMovieClip(); })",
         "", "key there, tick there, "},
        saving("place.unloadMovie();"),
        saving("place.loadMovie('b.swf');"),
        saving("place.loadMovie('nothing.swf');"),
        saving("place.removeMovieClip();"),
        {"a movie goes only to the clip that asked for it",
         R"(function first() {
                createEmptyMovieClip('place', 1).loadMovie('a.swf');
                place.removeMovieClip();
                createEmptyMovieClip('place', 1);
            }
            function second() { fscommand2('place ' + place.getBytesTotal()); })",
         "fscommand2('a');", "place -1, "},
    };
}

const std::string kLoadBoth = R"(
    createEmptyMovieClip('a', 1).loadMovie('a.swf');
    createEmptyMovieClip('b', 2).loadMovie('b.swf');)";

// As compilers write classes: whoever comes first defines them.
std::string once(const std::string& name, const std::string& definition)
{
    return "if (!_global." + name + ") { _global." + name + " = function () {}; " + definition +
           " }";
}

// Of the two widgets b.swf is the first to play, and defines the classes.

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

std::vector<Case> cases_of_shared_classes()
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
        {.behaviour = "what a movie adds to all clips works for those of others when it is gone",
         .outer = kLoadBoth + R"(
             function first() { a.pulse(); b.pulse(); a.use(); }
             function second() { b.unloadMovie(); })",
         .widget = R"(function beat() { fscommand2('beat of a'); }
                      function use() { setInterval(tool, 350); })",
         .prints = "beat of a, tool, ",
         .other_widget = R"(
             MovieClip.prototype.pulse = function () { setInterval(this, 'beat', 350); };
             _global.tool = function () { fscommand2('tool'); };
             function beat() { fscommand2('beat of b'); })"},
        {.behaviour = "what a movie adds to all objects is not found among the members of others",
         .outer = kLoadBoth + R"(
             function second() {
                 var names = [];
                 for (var name in {own: 1}) names.push(name);
                 for (var index in ['first']) names.push(index);
                 fscommand2([1, 2, 3].length + ' ' + names);
             })",
         .widget = R"(var model = {};
                      model.prototype.addProperty('length', function () {}, null);
                      Object.prototype.added = Array.prototype.added = 1;)",
         .prints = "3 own,0, "},
        {.behaviour = "a new page lies below the levels, and no level loads into it",
         .outer = R"(
             var loader = new MovieClipLoader();
             loader.loadClip('a.swf', 1);
             function first() {
                 createEmptyMovieClip('page', getNextHighestDepth());
                 page.state = 'there';
                 loader.loadClip('b.swf', 2);
             }
             function second() { fscommand2(page.getDepth() + ' ' + page.state); })",
         .widget = "",
         .prints = "0 there, "},
        {.behaviour = "handlers of buttons know the variables of their movie in a home of SWF 5",
         .outer = kLoadWidget,
         .widget = R"(score = 'score of a';
                      attachMovie('icon', 'i', 1).onPress = function () { fscommand2(score); };)",
         .prints = "icon of a, score of a, ",
         .outer_version = 5},
    };
}

TEST(Neighbours, KeepToThemselves)
{
    std::vector<Case> all = cases();
    for (Case& c : cases_of_shared_classes()) all.push_back(std::move(c));
    for (const Case& c : all) {
        SCOPED_TRACE(c.behaviour);
        SCOPED_TRACE(c.outer);
        const TemporaryFolder folder;
        write_file(folder.path / "a.swf", movie_of("a", c.widget, c.classes));
        write_file(folder.path / "b.swf", movie_of("b", c.other_widget, c.classes));
        write_file(folder.path / "main.swf", movie_of("main", c.outer + R"(
            ExtendedEvents.First.addListener({onEvent: first});
            ExtendedEvents.Second.addListener({onEvent: second});)",
                                                      c.outer_classes, c.outer_version));
        MoviePlayer player((folder.path / "main.swf").string());
        for (const char* const event : {"First", "Second"}) {
            player.tick(2);
            player.send_event({event});
        }
        player.tick(2);
        player.key_down('A', 'a');
        player.touch_down(5, 40);
        for (int i = 0; i < 4; ++i) {
            let_time_pass(100);
            player.tick();
        }
        std::ostringstream prints;
        for (const HostCommand& command : player.commands()) prints << command.name << ", ";
        EXPECT_EQ(prints.str(), c.prints);
    }
}

}  // namespace
