// What scripts do to clips as a whole, also to very many.

#include <gtest/gtest.h>

#include <map>

#include "display/render/bounds_update.h"
#include "display/script_ops/clip_operations.h"
#include "display/tree/clip_content.h"
#include "support/hostile/dice.h"
#include "support/players/input_stage.h"
#include "support/script_results.h"

namespace {

TEST(ClipOperations, TheMainMovieStays)
{
    // After the attempts to move and remove it, the main movie must still answer with its one
    // frame. A copy of it is refused with undefined, and its name is empty while its target is a
    // slash.
    expect_results({8},
                   {
                       {"_root.swapDepths(5); _root.removeMovieClip(); r = _totalframes;", "1"},
                       {"r = _root.duplicateMovieClip('d', 1);", "undefined"},
                       {"r = '<' + _name + '>' + _target;", "<>/"},
                   });
}

TEST(ClipOperations, TheTargetOfAnInnerClipIsThatOfADropOnIt)
{
    // The piece lies at the same spot as the box inside the shelf. The pointer is put there first,
    // so the drag has something beneath it at once. The answer must be the box and not the shelf
    // around it, written just as the box's own _target is.
    MovieWithSquare movie;
    const int shelf = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = movie.square, .name = "box"});
        frames.show_frame();
    });
    movie.place({.character = shelf, .name = "shelf"});
    movie.place_square("piece", 2, 0, 0);
    InputStage stage(movie.done());
    stage.hover(5, 5);
    EXPECT_EQ(stage.run("piece.startDrag(); note(piece._droptarget); note(shelf.box._target);"),
              "/shelf/box /shelf/box");
}

TEST(ClipOperations, ALevelIsATopOfItsOwn)
{
    InputStage stage(MovieWithSquare().done());
    // The level's target is a bare slash, like that of the main movie, with no trace of its
    // number.
    make_level_clip(stage.pool(), 12);
    EXPECT_EQ(stage.value("_level12._target"), "/");
}

// `c` is removed by its own handler, which goes on with it; then it is dead; then it never was one,
// though its `_x` is that of the main movie.
TEST(ClipOperations, AreRefusedForAClipThatIsGone)
{
    MovieWithSquare movie;
    movie.place_square("a", 1, 0, 0);
    // The clip serves both as the one acted on and as the argument of the living `a`, since either
    // way could reach a clip that is gone. The first note drops each undefined from the joined
    // results, so it is empty when all four calls are refused. That is why the expected text
    // starts with a blank: an empty note, then "true".
    movie.script(R"(
        function use(c) {
            c.play(); c.stop(); c.nextFrame(); c.prevFrame(); c.gotoAndPlay(1); c.gotoAndStop('x');
            c.beginFill(0); c.lineStyle(1); c.moveTo(1, 1); c.lineTo(90, 90); c.curveTo(1, 2, 3, 4);
            c.endFill(); c.setMask(a); a.setMask(c); c.swapDepths(a); a.swapDepths(c);
            c.startDrag(true); c.getBounds(a); c.attachBitmap(new flash.display.BitmapData(5, 5), 3);
            note([c.createEmptyMovieClip('e', 1), c.duplicateMovieClip('d', 2), c.getInstanceAtDepth(1),
                  c.createTextField('t', 4, 0, 0, 5, 5)].join('').split('undefined').join(''));
            note(!c.hitTest(a) && !a.hitTest(c) && !c.hitTest(5, 5) && !c.getDepth());
            c.loadMovie('x'); c.loadVariables('x'); c.unloadMovie(); c.getBytesTotal();
            var loader = new MovieClipLoader();
            loader.loadClip('x', c); loader.getProgress(c); loader.unloadClip(c);
            var colour = new Color(c); colour.setRGB(5); colour.getTransform();
            c.beginBitmapFill(new flash.display.BitmapData(5, 5)); c.clear(); c.getSWFVersion();
            c.removeMovieClip();
        }
        kept = a.duplicateMovieClip('c', 0);
        c.onPress = function() { this.removeMovieClip(); use(this); };
        stop();)");
    InputStage stage(movie.done());
    EXPECT_EQ(stage.press(5, 5), " true");
    // Two uses make four notes, empty and "true" in turn, hence the double blank in the middle.
    EXPECT_EQ(stage.run("use(kept); made = new MovieClip(); made._x = 7; use(made);"),
              " true  true");
    // A drag that had taken hold in spite of all would now pull something along with the pointer.
    // The main movie's _x must still be the 7 set through `made`. Its width of 20 is that of `a`
    // alone, without the line to 90, and `a` still has its timeline depth, 1 - 16384 = -16383, so
    // no swap went through.
    stage.move(50, 50);
    EXPECT_EQ(stage.value("[_x, _width, a.getDepth()]"), "7,20,-16383");
    EXPECT_FALSE(is_a_mask(*stage.player().main_movie().first_child));
}

TEST(ClipOperations, AreRefusedForAFieldThatIsGone)
{
    InputStage stage(MovieWithSquare().done());
    // The press gives the field the focus, and its handler removes it and then goes on using it.
    // Setting the focus to the removed field must leave it at null, and reading _x must give
    // undefined.
    stage.run(R"(
        function use(t) {
            t.replaceText(0, 1, 'x'); t.replaceSel('x'); t.text = 'x'; Selection.setFocus(t);
            t.setTextFormat(new TextFormat()); t.setNewTextFormat(new TextFormat());
            t.getTextFormat(); t.getNewTextFormat(); t.removeTextField();
            note([t._x, Selection.getFocus()]);
        }
        createTextField('t', 1, 0, 0, 50, 20); kept = t;
        t.onSetFocus = function() { this.removeTextField(); use(this); };)");
    const std::string nothing = "undefined,null";
    EXPECT_EQ(stage.press(5, 5), nothing);
    // The press has not been released yet, so this move comes while the field it began on is gone.
    stage.move(9, 5);
    EXPECT_EQ(stage.run("use(kept);"), nothing);
}

TEST(ClipOperations, MeasureATextThatHasJustChanged)
{
    InputStage stage(MovieWithSquare().done());
    stage.run(
        "createEmptyMovieClip('c', 1).createTextField('t', 1, 0, 0, 10, 10);"
        "c.t.autoSize = true;");
    // No tick lies between the change and the question, so the size must follow the text at once.
    // Eight letters of 6 pixels and 3 more make 51, and the point at 30 is inside. Four letters
    // make 27, so it must shrink as well.
    EXPECT_EQ(stage.run("c.t.text = 'abcdefgh'; note([c.getBounds(c).xMax, c.hitTest(30, 5)]);"),
              "51,true");
    EXPECT_EQ(stage.run("c.t.text = 'abcd'; note(c._width);"), "27");
}

TEST(ClipOperations, ADuplicateHasWhatScriptsHaveSet)
{
    MovieWithSquare movie;
    movie.place({.character = movie.square, .name = "c", .clip_depth = 2});
    InputStage stage(movie.done());
    // Every value set here differs from that of a fresh clip, so the checks can tell what the
    // duplicate takes over from what it starts anew: visibility, _lockroot and tabIndex are not
    // passed on.
    stage.run(
        "c.enabled = c.useHandCursor = c._visible = false; c.focusEnabled = c._lockroot = true;"
        "c.opaqueBackground = 255; c.tabIndex = 3; c.duplicateMovieClip('d', 1);");
    EXPECT_EQ(stage.value("[d.enabled, d.useHandCursor, d.focusEnabled, d.opaqueBackground]"),
              "false,false,true,255");
    EXPECT_EQ(stage.value("[d._visible, d._lockroot, d.tabIndex]"), "true,false,undefined");
    // The mask depth comes from the timeline and not from a script, and is copied too.
    EXPECT_EQ(stage.player().main_movie().last_child->clip_depth, 2);
}

TEST(ClipOperations, SizesSaturateAndOldClipsTrackAsMenus)
{
    MovieWithSquare movie(5);
    movie.place_square("a", 1, 0, 0);
    movie.place_square("b", 2, 0, 0);
    InputStage stage(movie.done());
    // Positions are 32-bit numbers with 32 units to a pixel, so they end near 6.7e7 pixels. The
    // first clip is far beyond that and the second just within, and the distance between them does
    // not fit either. A sum that wrapped round would give a small or negative width. Setting
    // trackAsMenu has no effect here, so it still reads true.
    stage.run("a._x = -1e9; b._x = 6e7; a.trackAsMenu = false;");
    EXPECT_EQ(stage.value("[_width > 6e7, a.trackAsMenu]"), "true,true");
}

// Depths are looked up and sizes are kept from one question to the next. Both must agree with a
// plain list, whatever happens in between.
TEST(ClipOperations, DepthsAndSizesOfManyClipsStayRight)
{
    MovieWithSquare movie;
    movie.place_square("model", 1, 0, 0);
    InputStage stage(movie.done());
    VgI& vgi = *stage.pool().vgi;
    Actor& parent = stage.player().main_movie();
    Actor& model = *parent.first_child;

    Dice dice(9);
    // The plain list. Asking it for a depth not yet used adds a null entry, which means the same
    // as no clip there.
    std::map<int32_t, Actor*> clips;
    for (int step = 0; step < 4000; ++step) {
        const int32_t depth = dice.below(200), other = dice.below(200);
        Actor* const clip = clips[depth];
        ASSERT_EQ(q5_vgGetSpriteNameAtDepth(vgi, parent, depth), clip) << step;
        if (!clip || dice.one_in(4)) {
            // This also happens at a depth that is taken. The new clip then replaces the old one,
            // and the list forgets the old pointer with it.
            clips[depth] = q5_vgDuplicateMovieclip(vgi, model, "c", depth);
            change_local_matrix(*clips[depth], {.tx = dice.below(step + 1)});
        } else if (dice.one_in(3)) {
            // The entry is emptied in the same step, so the list keeps no pointer to a removed
            // clip.
            q5_vgRemoveMovieclip(vgi, *std::exchange(clips[depth], nullptr));
        } else if (dice.one_in(2)) {
            // The other depth may be empty, and then the clip just moves there and leaves its own
            // depth free. It may also be the same depth, which changes nothing.
            q5_vgSwapDepth(vgi, *clip, other);
            std::swap(clips[depth], clips[other]);
        } else {
            change_local_matrix(*clip, {.tx = dice.below(step + 1)});
        }
        // Some steps go without a look at the size, so that several changes pile up before the
        // next one.
        if (dice.one_in(3)) continue;
        if (dice.one_in(20)) stage.tick();

        // The model stays at 0 and is not in the list, so the right edge is at least its own
        // width.
        int32_t rightmost = 0;
        for (const auto& [_, each] : clips) {
            if (each) rightmost = std::max(rightmost, each->local_matrix.tx);
        }
        q5_actorPoolBoundaryUpdate(stage.pool(), parent);
        // Each clip is a copy of the square, 20 pixels wide, so the one farthest right decides the
        // edge: at a tx of 64 it is 64 + 640 = 704 units.
        ASSERT_EQ(parent.own_bounds.x2, rightmost + 20 * kUnitsPerPixel) << step;
    }
}

}  // namespace
