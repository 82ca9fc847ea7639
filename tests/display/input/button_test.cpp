// Buttons and clip actions under the pointer and under keys.

#include <gtest/gtest.h>

#include "authoring/writers/movies/button_writer.h"
#include "content/characters/clip_action_block.h"
#include "display/input/focus.h"
#include "display/script_ops/clip_operations.h"
#include "support/players/input_stage.h"

namespace {

// Its looks tell its state by their depths: 1 up, 2 over, 3 over and down, 4 down. It is seen at
// (0, 0) to (20, 20) and touched at (10, 10) to (30, 30).
int define_telling_button(MovieWithSquare& movie, std::vector<ButtonAction> actions)
{
    // The last look is the touch area and is not shown, so depth 5 does not turn up in the states.
    // One look at depth 3 serves two states, which lets a test see whether it survives the change
    // between them.
    return define_button(movie,
                         {.looks = {{movie.shape, ButtonLook::up, 1},
                                    {movie.shape, ButtonLook::over, 2},
                                    {movie.square, ButtonLook::over | ButtonLook::down, 3},
                                    {movie.shape, ButtonLook::down, 4},
                                    {movie.shape, ButtonLook::hit_area, 5, {.x = 10, .y = 10}}},
                          .actions = std::move(actions)});
}

// Joins the depths in the order of the children, so "23" means the looks at 2 and 3. This can be
// read back only while each depth has one digit.
std::string looks_of(const Actor& button)
{
    std::string depths;
    for (const Actor* look = button.first_child; look; look = look->next) {
        depths += std::to_string(look->depth);
    }
    return depths;
}

TEST(Buttons, ShowTheirStatesAndRunTheirActionsInTheParent)
{
    MovieWithSquare movie;
    const int button = define_telling_button(
        movie,
        {{.on = ButtonAction::press, .script = "note('press:' + _name);"},
         {.on = ButtonAction::release | ButtonAction::release_outside, .script = "note('up');"}});
    // The button sits inside a panel at 50, so that its parent is not the main movie. It is then
    // touched from 60 to 80 across and from 10 to 30 down.
    const int panel = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = button, .name = "button"});
        frames.show_frame();
    });
    movie.place({.character = panel, .x = 50, .name = "panel"});
    movie.script("panel.button.onPress = function() { note('handler:' + this._name); };");
    InputStage stage(movie.done());
    const Actor& placed = *stage.player().main_movie().first_child->first_child;

    // This point is on the visible picture but outside the touch area, so nothing happens. The
    // next one, at (78, 28), is the other way round.
    EXPECT_EQ(stage.press(55, 5), "");
    EXPECT_EQ(looks_of(placed), "1");
    stage.hover(78, 28);
    EXPECT_EQ(looks_of(placed), "23");
    // The look at depth 3 is the last one here and the first once the button is down. It must be
    // the same actor both times, not a new one made for the new state.
    const ActorRef shared_look = placed.last_child;
    // The button's action runs in the panel and sees its name, while the handler has the button
    // itself as this.
    EXPECT_EQ(stage.press(78, 28), "press:panel handler:button");
    EXPECT_EQ(looks_of(placed), "34");
    EXPECT_EQ(placed.first_child, shared_look.get());
    // Pulled off while held, the button shows its over look, and coming back it shows its down
    // look again.
    stage.move(100, 100);
    EXPECT_EQ(looks_of(placed), "23");
    stage.move(78, 28);
    EXPECT_EQ(looks_of(placed), "34");
    EXPECT_EQ(stage.release(78, 28), "up");
    EXPECT_EQ(looks_of(placed), "23");

    stage.press(78, 28);
    // The panel leaves from under the pointer, as the touch area now begins at 110. The release
    // then counts as one outside, which has the same action, and the button goes back to its up
    // look.
    stage.run("panel._x = 100;");
    EXPECT_EQ(stage.release(78, 28), "up");
    EXPECT_EQ(looks_of(placed), "1");
    EXPECT_EQ(stage.press(128, 28), "press:panel handler:button");
}

TEST(Buttons, AreHitByTheClipsThatTouchThem)
{
    MovieWithSquare movie;
    movie.place(
        {.character = define_telling_button(movie, {}), .depth = 1, .x = 50, .name = "button"});
    // This square reaches from 40 to 60 across and from 10 to 30 down, and so covers a part of the
    // button's picture, which begins at 50. The other square is far from both picture and touch
    // area.
    movie.place_square("near", 2, 40, 10);
    movie.place_square("far", 3, 100, 100);
    InputStage stage(movie.done());
    EXPECT_EQ(stage.value("[near.hitTest(button), far.hitTest(button)]"), "true,false");
}

TEST(Buttons, OneThatLeavesWhilePressedAndFocusedIsForgotten)
{
    MovieWithSquare movie;
    // The press action focuses the button and at once leaves for the frame in which it is removed.
    // Another button of the same kind stands there at the same place, so the release does land on
    // a button, but not on the one that was pressed: its action must not run.
    const int button = define_telling_button(
        movie, {{.on = ButtonAction::press, .script = "Selection.setFocus(b); nextFrame();"},
                {.on = ButtonAction::release, .script = "note('release');"}});
    movie.place({.character = button, .name = "b"});
    movie.script("stop(); b.onPress = function() { note('late'); };");
    movie.show_frame();
    movie.remove(1);
    movie.place({.character = button, .depth = 2});
    InputStage stage(movie.done());
    stage.press(15, 15);
    EXPECT_EQ(stage.release(15, 15), "");
    EXPECT_EQ(focused_actor(stage.pool()), nullptr);
}

TEST(Buttons, OldOnesTakeTheirColoursAndSoundsFromLaterTags)
{
    MovieWithSquare movie;
    const int sound = define_sound(movie, {.sample_count = 1, .data = {0, 0}});
    // The colours are given one for each look in order, 0x11 of red for the first and 0x22 for the
    // second. One look serves for both up and touch area, so it still takes just one of them.
    const int button =
        define_button(movie, {.looks = {{movie.shape, ButtonLook::up | ButtonLook::hit_area},
                                        {movie.shape, ButtonLook::over}},
                              .actions = {{}},
                              .form = 1});
    define_button_colors(movie, button, {0x110000, 0x220000});
    // Of the four places for sounds the second is filled, and it plays as the pointer comes over
    // the button. Until then the list of sounds must be empty.
    define_button_sounds(movie, button, {{{}, {sound}, {}, {}}});
    movie.place({.character = button});
    InputStage stage(movie.done());
    const Actor& placed = *stage.player().main_movie().first_child;

    EXPECT_EQ(placed.first_child->local_colour.red_addition, 0x11);
    EXPECT_TRUE(stage.pool().event_sounds.entries.empty());
    stage.hover(5, 5);
    EXPECT_EQ(placed.first_child->local_colour.red_addition, 0x22);
    EXPECT_EQ(stage.pool().event_sounds.entries.size(), 1u);
}

TEST(Keys, RunClipActionsAndTheFirstActionThatWaitsForThem)
{
    MovieWithSquare movie;
    // Two kinds of waiting for a key: the first hears every key down and up, the second only X.
    const auto actions = [](const std::string& name) {
        return std::vector<ClipAction>{
            {ClipEventFlags::key_down | ClipEventFlags::key_up, "note('" + name + "');"},
            {ClipEventFlags::key_press, "note('X:" + name + "');", 'X'}};
    };
    movie.place({.character = movie.square, .depth = 1, .name = "a", .actions = actions("a")});
    movie.place({.character = movie.square, .depth = 2, .name = "b", .actions = actions("b")});
    InputStage stage(movie.done());
    // Plain key events reach both clips, the one at the higher depth first. The action for X runs
    // in one clip only, here in `a`, after the plain ones.
    EXPECT_EQ(stage.key_down('Y'), "b a");
    EXPECT_EQ(stage.key_down('X'), "b a X:a");
    EXPECT_EQ(stage.key_up('X'), "b a");
    // A hidden clip still hears the plain events but no longer takes the X, which then goes to
    // `b`.
    stage.run("a._visible = false;");
    EXPECT_EQ(stage.key_down('X'), "b a X:b");
}

TEST(Keys, ClickTheFocusedButtonUnlessAnActionWaitsForThem)
{
    MovieWithSquare movie;
    // Both buttons wait for X, yet the action runs once. The listener still hears that key.
    const int button =
        define_telling_button(movie, {{.on = ButtonAction::release, .script = "note('release');"},
                                      {.key = 'X', .script = "note('X');"}});
    movie.place({.character = button, .depth = 1, .x = 50, .name = "first"});
    movie.place({.character = button, .depth = 2, .x = 100, .name = "second"});
    movie.script("Key.addListener({onKeyDown: function() { note('listener'); }}); stop();");
    InputStage stage(movie.done());
    const Actor& first = *stage.player().main_movie().first_child;

    stage.send({.type = PlayerEventType::focus_next});
    EXPECT_EQ(looks_of(first), "23");
    EXPECT_EQ(stage.key_down('X'), "X listener");
    // No action waits for Y, so it clicks the focused button instead. The listener is not told,
    // and 89, the code of Y, does not count as held down. After the click the focus is on the
    // second button and the first is back to its up look.
    EXPECT_EQ(stage.key_down('Y'), "release");
    EXPECT_EQ(stage.value("[Selection.getFocus(), Key.isDown(89)]"), "_level0.second,false");
    EXPECT_EQ(looks_of(first), "1");
}

// The record of the button is used again for one of the new clips.
TEST(Buttons, OneWhoseClipChangesAsItUnloadsLeavesNoTrace)
{
    MovieWithSquare movie;
    // The clip moves itself while it is being unloaded, a change that comes as the button holding
    // it is already going.
    const int clip = movie.define_sprite([&](TimelineWriter& frames) {
        frames.script("onUnload = function() { this._x++; };");
        frames.show_frame();
    });
    movie.place({.character = define_button(movie, {.looks = {{clip, ButtonLook::up}}})});
    movie.show_frame();
    movie.remove(1);
    movie.script("stop();");
    InputStage stage(movie.done());
    stage.tick();
    // Several clips are made, because it is not known which one gets the old record. Each comes
    // after a tick of its own, and each must make the root ask for an update, or it would not be
    // brought up to date.
    for (int depth = 0; depth < 4; ++depth) {
        stage.tick();
        q5_vgCreateEmptyMovieclip(*stage.pool().vgi, *stage.pool().level0, "new", depth);
        EXPECT_TRUE(stage.pool().root->needs_update) << depth;
    }
}

}  // namespace
