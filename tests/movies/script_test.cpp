// What scripts do to a movie, as the user and the host see it.

#include <gtest/gtest.h>

#include "authoring/writers/movies/asset_writer.h"
#include "authoring/writers/movies/movie_writer.h"
#include "content/characters/clip_action_block.h"
#include "support/players/movie_player.h"

namespace {

using Commands = std::vector<HostCommand>;

// A movie with a red square, named "square", in a clip.
MovieWriter movie_with_square()
{
    MovieWriter movie({.width = 200, .height = 200});
    const int red = movie.define_shape({{.fill = 0xFF0000, .outlines = {rectangle(0, 0, 20, 20)}}});
    const int clip = movie.define_sprite([=](TimelineWriter& timeline) {
        timeline.place({.character = red});
        timeline.show_frame();
    });
    movie.place({.character = clip, .name = "square"});
    return movie;
}

TEST(Scripts, ReachTheHostWithTheirArguments)
{
    MovieWriter movie;
    movie.script(R"(
        var total = 0;
        for (var i = 1; i <= 10; i++) total += i;
        fscommand2("Sum", total, "of " + 10);
        fscommand2("Done");
        stop();
    )");
    movie.show_frame();

    MoviePlayer player(movie.finish());
    EXPECT_EQ(player.commands(), (Commands{{"Sum", {"55", "of 10"}}, {"Done", {}}}));
    player.tick(5);
    EXPECT_EQ(player.commands().size(), 2u) << "a stopped movie runs its frame once";
}

TEST(Scripts, HearOfAChangedTextOnceWithTheNextTick)
{
    MovieWriter movie;
    movie.script(R"(
        createTextField("t", 1, 0, 0, 90, 20);
        t.onChanged = function () { fscommand2("Changed", t.text); };
        t.replaceSel("a"); t.replaceSel("b");
        stop();
    )");
    movie.show_frame();

    MoviePlayer player(movie.finish());
    player.tick(2);
    EXPECT_EQ(player.commands(), (Commands{{"Changed", {"ab"}}}));
}

TEST(Scripts, SteerClips)
{
    MovieWriter movie = movie_with_square();
    movie.script(R"(
        square._y = 100;
        square.onEnterFrame = function() { this._x += 10; };
        stop();
    )");
    movie.show_frame();

    MoviePlayer player(movie.finish());
    player.tick(9);
    // One tick was part of the launch.
    EXPECT_TRUE(is_near(player.pixel(110, 110), {255, 0, 0})) << player.pixel(110, 110);
    EXPECT_TRUE(is_near(player.pixel(95, 110), {255, 255, 255}));
}

TEST(Scripts, GoToFramesAndLabels)
{
    MovieWriter movie;
    movie.script("fscommand2(\"first\"); gotoAndPlay(\"goal\");");
    movie.show_frame();
    movie.script("fscommand2(\"skipped\");");
    movie.show_frame();
    movie.label("goal");
    movie.script("fscommand2(\"goal\"); stop();");
    movie.show_frame();

    MoviePlayer player(movie.finish());
    player.tick(4);
    EXPECT_EQ(player.commands(), (Commands{{"first", {}}, {"goal", {}}}));
}

// The order by which every class is there before the first clip that it makes.
TEST(Scripts, OfASymbolRunFromItsInitActionsToItsFrame)
{
    MovieWriter movie;
    const int ball = movie.define_sprite([](TimelineWriter& frames) {
        frames.script("fscommand2('frame'); stop();");
        frames.show_frame();
    });
    const int late = movie.define_sprite([](TimelineWriter& frames) { frames.show_frame(); });
    export_assets(movie, {{ball, "ball"}});
    init_actions(movie, ball, R"(
        fscommand2('init');
        Ball = function() { fscommand2('constructor'); };
        Ball.prototype = new MovieClip();
        Ball.prototype.onLoad = function() { fscommand2('onLoad'); };
        Object.registerClass('ball', Ball);
    )");
    movie.place({.character = ball,
                 .actions = {{ClipEventFlags::unload, "fscommand2('unload');"},
                             {ClipEventFlags::load, "fscommand2('load');"},
                             {ClipEventFlags::construct, "fscommand2('construct');"},
                             {ClipEventFlags::initialize, "fscommand2('initialize');"}}});
    movie.script("fscommand2('main');");
    movie.show_frame();
    init_actions(movie, late, "fscommand2('late init');");
    movie.remove(1);
    movie.show_frame();

    MoviePlayer player(movie.finish());
    std::string order;  // of three frames, which the launch plays
    for (const HostCommand& command : player.commands()) order += command.name + ", ";
    const std::string round = "initialize, construct, constructor, load, onLoad, frame, main, ";
    EXPECT_EQ(order, "init, " + round + "late init, unload, " + round);
}

TEST(Scripts, RemoveTheClipTheyRunIn)
{
    MovieWriter movie = movie_with_square();
    movie.script(R"(
        square.onEnterFrame = function() {
            this.removeMovieClip();
            this._x = 50;
            this.gotoAndStop(1);
            fscommand2("still here");
        };
        square.swapDepths(100);
        stop();
    )");
    movie.show_frame();

    MoviePlayer player(movie.finish());
    player.tick(5);
    EXPECT_TRUE(player.is_playing());
    EXPECT_EQ(player.commands(), (Commands{{"still here", {}}}));
    EXPECT_TRUE(is_near(player.pixel(10, 10), {255, 255, 255}));
}

// Clip actions may ask for it, functions may not. The argument only has to be there.
TEST(Scripts, DrawInTheMiddleOfAnEvent)
{
    MovieWriter movie;
    const int red = movie.define_shape({{.fill = 0xFF0000, .outlines = {rectangle(0, 0, 20, 20)}}});
    const int clip = movie.define_sprite([=](TimelineWriter& timeline) {
        timeline.place({.character = red});
        timeline.show_frame();
    });
    const std::string move = "_root.square._x += 20; updateAfterEvent(1); _root.square._x += 20;";
    movie.place(
        {.character = clip, .name = "square", .actions = {{ClipEventFlags::mouse_down, move}}});
    movie.script("onMouseUp = function () { " + move + " }; stop();");
    movie.show_frame();

    MoviePlayer player(movie.finish());
    const int shown = player.shown_frames();
    player.touch_down(100, 100);
    player.tick();
    EXPECT_EQ(player.shown_frames(), shown + 2);
    player.touch_up(100, 100);
    player.tick();
    EXPECT_EQ(player.shown_frames(), shown + 3);
}

}  // namespace
