// What belongs to a movie stays its own when other movies are around it, and ends with its clip.

#include <gtest/gtest.h>

#include <sstream>

#include "authoring/writers/movies/asset_writer.h"
#include "authoring/writers/movies/movie_writer.h"
#include "movies/widgets/test_clock.h"
#include "support/players/movie_player.h"
#include "support/temporary_folder.h"

namespace {

// Has a symbol "icon", which tells of whom it is.
std::vector<uint8_t> movie_of(const std::string& owner, const std::string& script)
{
    MovieWriter movie;
    const int icon = movie.define_sprite([&](TimelineWriter& frames) {
        frames.script("fscommand2('icon of " + owner + "'); stop();");
        frames.show_frame();
    });
    export_assets(movie, {{icon, "icon"}});
    movie.script(script + " stop();");
    movie.show_frame();
    return movie.finish();
}

struct Case {
    const char* behaviour;
    std::string outer;   // its functions `first` and `second` run one after the other
    std::string widget;  // a.swf; b.swf is a movie with nothing but its icon
    std::string prints;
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

TEST(Neighbours, KeepToThemselves)
{
    for (const Case& c : cases()) {
        SCOPED_TRACE(c.behaviour);
        SCOPED_TRACE(c.outer);
        const TemporaryFolder folder;
        write_file(folder.path / "a.swf", movie_of("a", c.widget));
        write_file(folder.path / "b.swf", movie_of("b", ""));
        write_file(folder.path / "main.swf", movie_of("main", c.outer + R"(
            ExtendedEvents.First.addListener({onEvent: first});
            ExtendedEvents.Second.addListener({onEvent: second});)"));
        MoviePlayer player((folder.path / "main.swf").string());
        for (const char* const event : {"First", "Second"}) {
            player.tick(2);
            player.send_event({event});
        }
        player.tick(2);
        player.key_down('A', 'a');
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
