#include "display/input/hit_tests.h"

#include <gtest/gtest.h>

#include "display/masks/mask_targets.h"
#include "support/players/input_stage.h"

namespace {

TEST(HitTests, FollowTheOutline)
{
    // Clockwise: a top, a right side that curves out to x = 150, and a diagonal back. An edge
    // between two fills runs down through it.
    const CurveRecord curves[] = {
        {true, {0, 0}, {}, {100, 0}},
        {false, {100, 0}, {200, 50}, {100, 100}},
        {true, {100, 100}, {}, {0, 0}},
        {true, {100, 0}, {}, {100, 100}},
    };
    const StyleRun runs[] = {{.end = 3, .fill1 = 0}, {.end = 4, .fill0 = 1, .fill1 = 0}};
    const struct {
        vspoint point;
        bool is_hit;
    } cases[] = {
        {{49, 50}, false},  {{50, 50}, true},  {{90, 50}, true},  {{140, 50}, true},
        {{160, 50}, false}, {{140, 5}, false}, {{50, -1}, false},
    };
    for (const auto& c : cases) {
        for (const bool coarse : {false, true}) {
            EXPECT_EQ(q5_actorPoolShapeHitTestWithPointCoreFine({curves, runs}, c.point, coarse),
                      c.is_hit)
                << c.point.x << ", " << c.point.y;
        }
    }
}

TEST(HitTests, AClipIsHitAtItsHitArea)
{
    MovieWithSquare movie;
    movie.place_square("clip", 1, 0, 0);
    movie.place_square("other", 2, 100, 0);
    InputStage stage(movie.done());
    const Actor& clip = *stage.player().main_movie().first_child;
    const auto hits_after = [&](const std::string& script) {
        stage.run(script);
        stage.tick();
        std::string hits;
        for (const int x : {10, 60, 110, 160}) {
            const vspoint point = {x * kUnitsPerPixel, 10 * kUnitsPerPixel};
            hits += q5_spriteHitAreaPointIn(stage.pool(), clip, point) ? 'x' : '-';
        }
        return hits;
    };
    EXPECT_EQ(hits_after("clip.duplicateMovieClip('area', 1); area._x = 150;"), "x---");
    EXPECT_EQ(hits_after("clip.hitArea = area;"), "---x");
    EXPECT_EQ(hits_after("area.removeMovieClip();"), "xxx-") << "the movie's own bounds count";
    EXPECT_EQ(hits_after("clip.hitArea = null;"), "x---");
}

TEST(HitTests, AButtonsHitImageIsWhatItsMaskLeaves)
{
    const auto slab = [](int32_t left, int32_t right) {
        return make_shared_value<MaskSlab>(MaskSlab{
            .covered = {left * kUnitsPerPixel, 0, right * kUnitsPerPixel, 8 * kUnitsPerPixel}});
    };
    ButtonHitInfo info;
    EXPECT_FALSE(q5_actorPoolMakeButtonHitInfo2(info, slab(0, 5)));
    info.slab = slab(0, 20);
    EXPECT_FALSE(q5_actorPoolMakeButtonHitInfo2(info, nullptr));

    info.is_pending = true;
    EXPECT_TRUE(q5_actorPoolMakeButtonHitInfo2(info, nullptr));
    EXPECT_EQ(info.image.value().pixels, (vrect{0, 0, 20, 8}));
    EXPECT_TRUE(q5_actorPoolMakeButtonHitInfo2(info, slab(15, 40)));
    EXPECT_EQ(info.image.value().pixels, (vrect{15, 0, 20, 8}));
    EXPECT_TRUE(q5_actorPoolMakeButtonHitInfo2(info, slab(30, 40)));
    EXPECT_FALSE(info.image);
}

}  // namespace
