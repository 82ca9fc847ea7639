/*
 * Plays a main movie that loads a.swf and b.swf, and compares the names of all it prints, in
 * order. expect_prints() writes the three movies into a temporary folder with movie_of(), plays
 * main.swf, sends two events that run the functions `first` and `second`, and then gives a key, a
 * touch and some time.
 */
#include "movies/widgets/two_widgets.h"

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
                              const std::string& classes = {}, int swf_version = 8,
                              const std::string& package = {},
                              const std::string& later_classes = {})
{
    MovieWriter movie({.swf_version = swf_version});
    const int square = movie.define_shape({{.fill = 0, .outlines = {rectangle(0, 0, 20, 20)}}});
    const int icon = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = square});
        frames.script("fscommand2('icon of " + owner + "'); stop();");
        frames.show_frame();
    });
    export_assets(movie, {{icon, "icon"}});
    // The package name is exported for the square, while the class code below belongs to the icon.
    if (!package.empty()) export_assets(movie, {{square, "__Packages." + package}});
    if (!classes.empty()) init_actions(movie, icon, classes);
    movie.script(script + " stop();");
    movie.show_frame();
    // The script before ends with stop(), so these classes run only once the movie is sent on to
    // its second frame.
    if (!later_classes.empty()) {
        init_actions(movie, icon, later_classes);
        movie.show_frame();
    }
    return movie.finish();
}

}  // namespace

std::string once(const std::string& name, const std::string& definition)
{
    // The guard keeps a second widget from replacing a class that is already in `_global`.
    return "if (!_global." + name + ") { _global." + name + " = function () {}; " + definition +
           " }";
}

void expect_prints(const TwoWidgets& home)
{
    SCOPED_TRACE(home.behaviour);
    SCOPED_TRACE(home.outer);
    const TemporaryFolder folder;
    write_file(folder.path / "a.swf", movie_of("a", home.widget, home.classes, 8, home.package));
    write_file(folder.path / "b.swf",
               movie_of("b", home.other_widget, home.classes, 8, home.package));
    write_file(folder.path / "main.swf",
               movie_of("main", home.outer + R"(
        ExtendedEvents.First.addListener({onEvent: first});
        ExtendedEvents.Second.addListener({onEvent: second});)",
                        home.outer_classes, home.outer_version,
                        home.later_classes.empty() ? "" : home.package, home.later_classes));
    MoviePlayer player((folder.path / "main.swf").string());
    for (const char* const event : {"First", "Second"}) {
        // The ticks let what was loaded or closed before take effect before the next event changes
        // it.
        player.tick(2);
        player.send_event({event});
    }
    player.tick(2);
    player.key_down('A', 'a');
    player.touch_down(5, 40);
    // Time passes in four steps with a tick after each, so timers come due one after another and
    // not all at once.
    for (int i = 0; i < 4; ++i) {
        let_time_pass(100);
        player.tick();
    }
    std::ostringstream prints;
    // Arguments are left out, and each name is followed by a comma and a space, so the wanted text
    // ends with them too.
    for (const HostCommand& command : player.commands()) prints << command.name << ", ";
    EXPECT_EQ(prints.str(), home.prints);
}
