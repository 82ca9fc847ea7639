#include "display/tree/stage.h"

#include <gtest/gtest.h>

#include "display/tree/actor_pool.h"
#include "script/script_engine.h"
#include "support/players/quiet_player.h"

namespace {

constexpr int32_t kPixel = kUnitsPerPixel;
using enum StageAlign;
using enum StageScaleMode;

}  // namespace

TEST(Stage, LaysTheMovieOntoTheScreen)
{
    QuietPlayer player(8);
    VgI& vgi = bridge_of(player.engine());
    ActorPool& pool = *vgi.actor_pool;
    pool.frame_rect = {0, 0, 100 * kPixel, 50 * kPixel};
    const vsrect2 screen = {0, 0, 400 * kPixel, 100 * kPixel};
    pool.screen_rect = &screen;
    q5_actorPoolFitScreen(pool);

    // The screen is four times as wide as the movie and twice as high.
    const struct {
        StageScaleMode mode;
        StageAlign align;
        int32_t x_scale, y_scale;
        double x, y;  // pixels
    } cases[] = {
        {exact_fit, top_left, 4, 2, 0, 0},   {show_all, centre, 2, 2, 100, 0},
        {show_all, right, 2, 2, 200, 0},     {no_border, centre, 4, 4, 0, -50},
        {no_border, bottom, 4, 4, 0, -100},  {no_scale, top_left, 1, 1, 0, 0},
        {no_scale, centre, 1, 1, 150, 25},   {no_scale, bottom_right, 1, 1, 300, 50},
        {no_scale, top_right, 1, 1, 300, 0}, {no_scale, left, 1, 1, 0, 25},
    };
    for (const auto& c : cases) {
        EXPECT_TRUE(q5_vgStageSetScaleMode(vgi, c.mode));
        EXPECT_TRUE(q5_vgStageSetAlign(vgi, c.align));
        const vmatrix expected = {
            c.x_scale * kFixedOne, 0, 0, c.y_scale * kFixedOne, int32_t(c.x * kPixel),
            int32_t(c.y * kPixel)};
        EXPECT_EQ(pool.root->world_matrix, expected)
            << "scale mode " << int(c.mode) << ", align " << int(c.align);
    }
}

TEST(Stage, ShowsNothingBesideAMovieThatIsShownWhole)
{
    QuietPlayer player(8);
    VgI& vgi = bridge_of(player.engine());
    ActorPool& pool = *vgi.actor_pool;
    pool.frame_rect = {10 * kPixel, 0, 110 * kPixel, 50 * kPixel};
    const vsrect2 screen = {0, 0, 400 * kPixel, 100 * kPixel};
    pool.screen_rect = &screen;
    q5_actorPoolFitScreen(pool);

    // A rectangle ends where its last pixel begins.
    const int32_t left = 100 * kPixel;
    const vsrect visible = {left, 0, left + 199 * kPixel, 99 * kPixel};
    EXPECT_EQ(pool.stage_clip, visible);
    // The movie begins at x = 10, which now stands at the edge of what can be seen.
    EXPECT_EQ(pool.root->world_matrix.tx, left - 20 * kPixel);
    EXPECT_EQ(q5_vgStageGetWidth(vgi), 100);
    q5_vgStageSetScaleMode(vgi, no_scale);
    EXPECT_EQ(q5_vgStageGetWidth(vgi), 400);
}

TEST(Stage, SurvivesAMovieWithoutExtent)
{
    QuietPlayer player(8);
    VgI& vgi = bridge_of(player.engine());
    vgi.actor_pool->frame_rect = {};
    q5_actorPoolFitScreen(*vgi.actor_pool);
    EXPECT_FALSE(q5_vgStageSetAlign(vgi, top_left));
    EXPECT_EQ(player.tick(), 1);
}
