// From changes of the tree to pixels: what an update reports as dirty, and what is drawn.

#include <gtest/gtest.h>

#include <optional>

#include "authoring/writers/movies/movie_writer.h"
#include "content/library/resource_cache.h"
#include "display/render/draw_walk.h"
#include "display/render/update_walk.h"
#include "display/script_ops/clip_operations.h"
#include "display/script_ops/clip_properties.h"
#include "display/tree/actor_pool.h"
#include "script/script_engine.h"
#include "support/pixel_assertion.h"
#include "support/players/quiet_player.h"
#include "support/vector_canvas.h"

namespace {

// Bounds, matrices and dirty areas count in these units, while the tests think in pixels.
constexpr int32_t kPixel = kUnitsPerPixel;

// Two clips side by side, each with a black square of 10 pixels.
std::vector<uint8_t> movie_with_squares()
{
    MovieWriter movie({.width = 200, .height = 100});
    const int shape = movie.define_shape({{.fill = 0, .outlines = {rectangle(0, 0, 10, 10)}}});
    const int clip = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = shape, .depth = 1});
        frames.show_frame();
    });
    movie.place({.character = clip, .depth = 1, .x = 20, .y = 20, .name = "left"});
    movie.place({.character = clip, .depth = 2, .x = 60, .y = 20, .name = "right"});
    movie.show_frame();
    return movie.finish();
}

// A stage of 200 by 100 pixels with an opaque white background. SetUp runs the first tick and
// takes away the dirt it made, so that a test sees only its own changes.
class Update : public testing::Test {
protected:
    void SetUp() override
    {
        vgi.cache->parser = vgi.parser;  // shapes are read when they are needed
        pool.screen_rect = &screen;
        pool.renderer.width = 200;
        pool.renderer.height = 100;
        pool.root->background_colour = 0xFFFFFF;
        pool.root->background_alpha = 255;
        // Comes after the sizes above have been set, as the stage is fitted to them.
        q5_actorPoolFitScreen(pool);
        player.tick();
        update();
    }

    // Brings the stage up to date and returns what became dirty, in pixels.
    std::optional<vsrect> update()
    {
        EXPECT_EQ(q5_actorPoolMakeAllRenderingObject(pool, *pool.root), 0);
        // Copied before the pool's own record is cleared, so each call reports only what has
        // changed since the last.
        const DirtyRectList dirty = pool.dirty;
        pool.dirty.clear();
        if (!dirty.is_dirty) return std::nullopt;
        return vsrect{dirty.area.x1 / kPixel, dirty.area.y1 / kPixel, dirty.area.x2 / kPixel,
                      dirty.area.y2 / kPixel};
    }
    Actor& clip(const char* name) { return *q5_vgFindActor(vgi, player.main_movie(), name); }

    // Only what became dirty is drawn.
    void draw()
    {
        // Does not go through update(), which would clear the dirty area before anything was
        // drawn.
        EXPECT_EQ(q5_actorPoolMakeAllRenderingObject(pool, *pool.root), 0);
        EXPECT_EQ(q5_actorPoolDraw(pool, true), 0);
        pool.dirty.clear();
    }

    const VectorCanvas canvas{200, 100};
    // The pool keeps a pointer to this, so it is declared before the player and outlives it.
    const vsrect2 screen = {0, 0, 200 * kPixel, 100 * kPixel};
    QuietPlayer player{movie_with_squares()};
    VgI& vgi = bridge_of(player.engine());
    ActorPool& pool = *vgi.actor_pool;
};

// Optional like the result of update(), so that the two can be compared directly.
std::optional<vsrect> rect(int32_t x1, int32_t y1, int32_t x2, int32_t y2)
{
    return vsrect{x1, y1, x2, y2};
}

}  // namespace

TEST_F(Update, QuietStageIsClean)
{
    EXPECT_FALSE(pool.root->needs_update);
    // The movie has a single frame and no scripts, so a tick changes nothing and must not mark the
    // tree.
    player.tick();
    EXPECT_FALSE(pool.root->needs_update);
    EXPECT_EQ(update(), std::nullopt);
}

TEST_F(Update, ReportsWhereAnActorWasAndWhereItIs)
{
    // The clip covered 20 to 30 and now covers 40 to 50. One rectangle encloses both places.
    player.run("left._x = 40;");
    EXPECT_EQ(update(), rect(20, 20, 50, 30));
    player.run("right._visible = false;");
    EXPECT_EQ(update(), rect(60, 20, 70, 30));
    player.run("right._visible = true;");
    EXPECT_EQ(update(), rect(60, 20, 70, 30));
    player.run("left._alpha = 50;");
    EXPECT_EQ(update(), rect(40, 20, 50, 30));
    // Scripts can only remove clips at script depths, so the clip is brought to one first. Both
    // changes concern the same place and give one rectangle.
    player.run("right.swapDepths(5); right.removeMovieClip();");
    EXPECT_EQ(update(), rect(60, 20, 70, 30));
    EXPECT_EQ(update(), std::nullopt);
}

TEST_F(Update, LeavesOutWhatNobodySees)
{
    // 500 is beyond the stage, which is 200 wide. Only the place that the clip has left is
    // reported, and the next two changes happen wholly outside.
    player.run("left._x = 500;");
    EXPECT_EQ(update(), rect(20, 20, 30, 30));
    player.run("left._x = 600;");
    EXPECT_EQ(update(), std::nullopt);
    player.run("left._alpha = 50;");
    EXPECT_EQ(update(), std::nullopt);
    player.run("left._x = 0;");
    EXPECT_EQ(update(), rect(0, 20, 10, 30));
}

TEST_F(Update, ClipsToTheScrollRectanglesAbove)
{
    const vsrect2 window = {0, 0, 5 * kPixel, 5 * kPixel};
    q5_vgSetActorProperty(vgi, clip("left"), {.rectangle = window}, PropertyType::scroll_rect);
    update();
    Actor& shape = *clip("left").first_child;
    // Marks the shape inside the clip, not the clip. The shape is 10 pixels wide, but only the
    // part within the window of the clip above may be reported.
    mark_changed(shape, ActorFlag::colour_changed);
    EXPECT_EQ(update(), rect(20, 20, 24, 24));
}

TEST_F(Update, GivesChildrenThePlaceAndColoursOfTheirParents)
{
    // Half of half the alpha leaves a quarter, which is 64 where 256 is full. The places add up to
    // 7 + 20 = 27 pixels, and 300 percent gives a scale of 3.
    player.run("_alpha = 50; left._alpha = 50; _x = 7; left._xscale = 300;");
    update();
    const Actor& shape = *clip("left").first_child;
    EXPECT_EQ(shape.world_colour.alpha_multiplier, 64);
    EXPECT_EQ(shape.world_matrix.tx, 27 * kPixel);
    EXPECT_EQ(shape.world_matrix.a, 3 * kFixedOne);
    // The shape is the only child, so the clip's bounds are those of the shape.
    EXPECT_EQ(clip("left").screen_bounds, shape.screen_bounds);
}

TEST_F(Update, DrawsOnlyTheDirtyArea)
{
    pool.kernel.player->update_mode = UpdateMode::partial;
    // The first drawing has to fill the whole canvas, as later ones leave what is outside the
    // dirty area as it was.
    pool.dirty.full_redraw = true;
    draw();
    EXPECT_TRUE(shows(canvas.at(25, 25), kBlack));
    EXPECT_TRUE(shows(canvas.at(65, 25), kBlack));
    EXPECT_TRUE(shows(canvas.at(45, 25), kWhite));

    // Set directly, so the change itself makes nothing dirty. Red then shows just where the stage
    // was drawn again.
    pool.root->background_colour = 0xFF0000;
    // The move from 20 to 30 makes 20 to 40 dirty. At 25 the clip has gone and the new red shows,
    // while 45 lies outside and keeps the old white.
    player.run("left._x = 30;");
    draw();
    EXPECT_TRUE(shows(canvas.at(25, 25), kRed));
    EXPECT_TRUE(shows(canvas.at(35, 25), kBlack));
    EXPECT_TRUE(shows(canvas.at(45, 25), kWhite));
    EXPECT_TRUE(shows(canvas.at(65, 25), kBlack));
}

TEST_F(Update, DrawsTheWindowOfAScrollRectangle)
{
    const vsrect2 window = {2 * kPixel, 2 * kPixel, 4 * kPixel, 4 * kPixel};
    q5_vgSetActorProperty(vgi, clip("left"), {.rectangle = window}, PropertyType::scroll_rect);
    clip("right").has_opaque_background = true;
    clip("right").opaque_background = 0x00FF00;
    // Twice the width makes the clip reach from 60 to 80, so 75 lies in the stretched part. The
    // opaque background is drawn there although the clip has no alpha left.
    player.run("right._xscale = 200; right._alpha = 0;");
    pool.dirty.full_redraw = true;
    draw();
    // The corner of the window comes to the clip's own place at 20, 20, not 2 pixels further in.
    // 25, 25 would be black without the window.
    EXPECT_TRUE(shows(canvas.at(21, 21), kBlack));
    EXPECT_TRUE(shows(canvas.at(25, 25), kWhite));
    EXPECT_TRUE(shows(canvas.at(75, 25), kGreen));
}

TEST_F(Update, DrawsARectangleAroundTheFocus)
{
    Actor& left = clip("left");
    left.focus_rect = 1;
    pool.focused_actor = &left;
    pool.show_focus_rect = true;
    pool.dirty.full_redraw = true;
    draw();
    constexpr Pixel yellow = {255, 255, 0, 255};
    // The outline lies on the edges of the square, here the left and the lower one. The middle
    // stays black and 18 is outside already.
    EXPECT_TRUE(shows(canvas.at(20, 25), yellow));
    EXPECT_TRUE(shows(canvas.at(25, 30), yellow));
    EXPECT_TRUE(shows(canvas.at(25, 25), kBlack));
    EXPECT_TRUE(shows(canvas.at(18, 25), kWhite));
}

TEST(DirtyRegion, EnclosesAllThatIsAddedOnTheStage)
{
    QuietPlayer player(8);
    ActorPool& pool = *bridge_of(player.engine()).actor_pool;
    pool.stage_clip = {0, 0, 9 * kPixel, 9 * kPixel};
    pool.dirty.clear();
    // Begins at 10 pixels, past the stage, which ends at 9, so nothing becomes dirty.
    q5_actorPoolAddDirtyRect(pool, 10 * kPixel, 0, 20 * kPixel, kPixel);
    EXPECT_FALSE(pool.dirty.needs_draw());
    // Edges go outwards to whole pixels: the left one from a little over 2 down to 2, the lower
    // one from a little over 4 up to 5.
    q5_actorPoolAddDirtyRect(pool, 2 * kPixel + 31, 3 * kPixel, 3 * kPixel, 4 * kPixel + 16);
    EXPECT_EQ(pool.dirty.area, (vsrect{2 * kPixel, 3 * kPixel, 3 * kPixel, 5 * kPixel}));
    // The left edge rounds down to 9, the very end of the stage, and still counts. The upper edge
    // is cut from -1 to 0 and the right one from 20 to 9, so the area grows up to 0 and right to
    // 9.
    q5_actorPoolAddDirtyRect(pool, 9 * kPixel + 31, -kPixel, 20 * kPixel, kPixel);
    EXPECT_EQ(pool.dirty.area, (vsrect{2 * kPixel, 0, 9 * kPixel, 5 * kPixel}));
}
