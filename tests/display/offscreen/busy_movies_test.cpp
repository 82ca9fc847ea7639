// The stage keeps much from tick to tick: the screen, pictures, masks, bounds. None of it may show.

#include <gtest/gtest.h>

#include "display/input/mouse_target.h"
#include "display/tree/tree_walk.h"
#include "support/cell_font.h"
#include "support/hostile/busy_movie.h"
#include "support/players/picture_stage.h"

namespace {

template <class Visit>
void for_all_actors(PictureStage& stage, Visit visit)
{
    walk_tree(
        *stage.pool().root, [](Actor&) { return true; }, visit);
}

void forget_what_is_kept(PictureStage& stage)
{
    for_all_actors(stage, [](Actor& actor) {
        actor.flags &= ~ActorFlag::only_moved;
        mark_changed(actor, ActorFlag::matrix_changed | ActorFlag::colour_changed |
                                ActorFlag::ratio_changed | ActorFlag::child_changed);
    });
    stage.pool().dirty.full_redraw = true;
}

// What is seen after a tick, and who would take a touch here and there, by depth.
struct Moment {
    std::vector<uint8_t> picture;
    std::vector<int32_t> targets;
};

Moment moment_of(PictureStage& stage)
{
    Moment moment = {stage.surface().pixels(), {}};
    for (int place = 0; place < kBusyWidth * kBusyHeight; place += 47) {
        stage.pool().mouse_position_fine = {place % kBusyWidth * kUnitsPerPixel,
                                            place / kBusyWidth * kUnitsPerPixel};
        const Actor* const target = q5_eventProcess_MouseEvent_FindTargetActor(stage.pool());
        moment.targets.push_back(target ? target->depth : -1);
    }
    return moment;
}

std::vector<Moment> play(uint32_t seed, bool forgets)
{
    const bool is_scaled = seed % 2 == 0;
    PictureStage stage(busy_movie(seed), is_scaled ? 150 : kBusyWidth,
                       is_scaled ? 90 : kBusyHeight);
    use_cell_font(stage.pool().kernel.kernel);
    std::vector<Moment> moments;
    for (int tick = 0; tick < kBusyFrames + 3; ++tick) {
        if (forgets) forget_what_is_kept(stage);
        stage.show();
        moments.push_back(moment_of(stage));
    }
    for_all_actors(stage, [](Actor& actor) { actor.stopped = true; });
    stage.show();
    EXPECT_FALSE(stage.show()) << "movie " << seed << " does not rest";
    return moments;
}

TEST(BusyMovies, LookAndFeelAsIfNothingWereKeptAndComeToRest)
{
    for (uint32_t seed = 1; seed <= 30; ++seed) {
        const std::vector<Moment> kept = play(seed, false), fresh = play(seed, true);
        for (size_t tick = 0; tick < kept.size(); ++tick) {
            SCOPED_TRACE("movie " + std::to_string(seed) + ", tick " + std::to_string(tick));
            ASSERT_TRUE(kept[tick].picture == fresh[tick].picture);
            ASSERT_EQ(kept[tick].targets, fresh[tick].targets);
        }
    }
}

}  // namespace
