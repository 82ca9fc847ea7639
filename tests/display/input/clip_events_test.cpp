#include "display/input/clip_events.h"

#include <gtest/gtest.h>

#include "authoring/writers/movies/asset_writer.h"
#include "authoring/writers/movies/movie_writer.h"
#include "display/tree/actor_pool.h"
#include "support/players/input_stage.h"
#include "support/players/quiet_player.h"

TEST(ClipEvents, ReachHandlersInTheOrderOfTheTimelines)
{
    QuietPlayer player(8);
    player.run(
        "log = '';"
        "createEmptyMovieClip('a', 1); a.createEmptyMovieClip('b', 1); createEmptyMovieClip('c', "
        "2);"
        "a.onEnterFrame = function() { _root.log += 'a'; };"
        "a.b.onEnterFrame = function() { _root.log += 'b'; };"
        "c.onEnterFrame = function() { _root.log += 'c'; };");
    player.tick();
    EXPECT_EQ(player.text("log"), "cba");

    player.run("log = ''; delete a.onEnterFrame; c.removeMovieClip();");
    player.tick();
    EXPECT_EQ(player.text("log"), "b");
}

TEST(ClipEvents, ClipActionsComeBeforeTheHandlerOfTheSameEvent)
{
    MovieWithSquare movie;
    movie.place({.character = movie.square,
                 .name = "clip",
                 .actions = {{ClipEventFlags::enter_frame, "note('frame');"},
                             {ClipEventFlags::mouse_move, "note('move');"},
                             {ClipEventFlags::mouse_up, "note('up');"}}});
    InputStage stage(movie.done());
    stage.run("clip.onMouseMove = function () { note('onMouseMove'); };");
    EXPECT_EQ(stage.tick(), "frame");
    EXPECT_EQ(stage.move(50, 50), "move onMouseMove frame");
    EXPECT_EQ(stage.release(50, 50), "up frame");
}

TEST(ClipEvents, UnloadHandlersRunWhenTheClipIsGone)
{
    MovieWriter movie;
    const int clip = movie.define_sprite([](TimelineWriter& frames) { frames.show_frame(); });
    movie.place({.character = clip, .depth = 1, .name = "a"});
    movie.show_frame();
    movie.remove(1);
    movie.show_frame();
    QuietPlayer player(movie.finish());
    player.tick();
    player.run("a.word = 'bye'; a.onUnload = function() { _root.log = this.word; };");
    player.tick();
    EXPECT_EQ(player.text("log"), "bye");
    EXPECT_EQ(player.main_movie().first_child, nullptr);

    player.run(
        "createEmptyMovieClip('b', 1).onUnload = function() { _root.log += ' ' + this.word; };"
        "b.word = 'and again'; b.removeMovieClip();");
    EXPECT_EQ(player.text("log"), "bye and again");
}

TEST(ClipEvents, ButtonConditionsBecomeEventFlags)
{
    using Flags = ClipEventFlags;
    const struct {
        uint16_t condition;
        uint32_t flags;
    } cases[] = {
        {0x0000, 0},
        {0x0008, Flags::release},
        {0x0081, Flags::roll_over | Flags::drag_over},
        {13 << 9, Flags::key_press},
        {13 << 9 | 0x0004, Flags::key_press | Flags::press},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(q5_eventProcess_Util_ConvertEventFlag(c.condition), c.flags) << c.condition;
    }
}

TEST(ClipEvents, HandlersAndListenersReachTheirSuperclassOnce)
{
    for (const int swf_version : {6, 8}) {
        MovieWithSquare movie(swf_version);
        export_assets(movie, {{movie.square, "Square"}});
        InputStage stage(movie.done());
        stage.run(
            "function Base() {} function Middle() {} function Heir() {}"
            "Base.prototype = new MovieClip(); Middle.prototype = new Base();"
            "Heir.prototype = new Middle();"
            "Base.prototype.onRelease = function () { note('base ' + this._name); };"
            "Middle.prototype.onRelease = function () { note('middle'); super.onRelease(); };"
            "Object.registerClass('Square', Heir); attachMovie('Square', 'clip', 1);");
        stage.press(5, 5);
        EXPECT_EQ(stage.release(5, 5), "middle base clip");

        stage.run(
            "clip.removeMovieClip(); Base.prototype.onKeyDown = function () { note('base'); };"
            "Middle.prototype.onKeyDown = function () { note('middle'); super.onKeyDown(); };"
            "Key.addListener(new Heir());");
        EXPECT_EQ(stage.key_down('A'), "middle base");
    }
}
