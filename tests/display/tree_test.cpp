/*
 * Works on the tree of actors directly, mostly without a movie's timeline: children are placed
 * through the pool and then read back from the links of the main movie. Siblings form a list in
 * both directions ordered by depth, and a second list keeps the order of placement. Removal has
 * two steps, as an actor leaves the tree at once but its record is only given back when the pool
 * clears its removed actors.
 */
#include <gtest/gtest.h>

#include <vector>

#include "display/render/update_walk.h"
#include "display/script_ops/clip_operations.h"
#include "display/tree/actor_pool.h"
#include "display/tree/actor_removal.h"
#include "display/tree/placement.h"
#include "script/script_engine.h"
#include "support/players/quiet_player.h"

namespace {

class Tree : public testing::Test {
protected:
    Actor* place(int32_t depth, PlacementMode mode = PlacementMode::script)
    {
        // The record names no parent. The pool takes the current one, which this sets for the
        // length of the function.
        const CurrentParentScope parent(pool, &player.main_movie());
        PlacementRecord record;
        record.type = ActorTypeCode::sprite;
        record.script_made = ActorOrigin::empty_clip;
        record.depth = depth;
        Actor* actor = nullptr;
        EXPECT_EQ(q5_actorPoolSet(pool, std::move(record), mode, actor), 1);
        return actor;
    }

    // Checks the links in both directions on the way.
    std::vector<int32_t> depths()
    {
        std::vector<int32_t> found;
        const Actor* before = nullptr;
        for (Actor* child = player.main_movie().first_child; child; child = child->next) {
            EXPECT_EQ(child->prev, before);
            before = child;
            found.push_back(child->depth);
        }
        // With no children before is still null, so this also checks that an empty list has no
        // last child.
        EXPECT_EQ(player.main_movie().last_child, before);
        return found;
    }

    // The two references below are taken from the player, so it must be declared before them.
    QuietPlayer player{8};
    VgI& vgi = bridge_of(player.engine());
    ActorPool& pool = *vgi.actor_pool;
};

using Depths = std::vector<int32_t>;

}  // namespace

TEST_F(Tree, ChildrenStandByDepth)
{
    for (int32_t depth : {5, 1, 9, 3, 7, 2}) place(depth);
    EXPECT_EQ(depths(), (Depths{1, 2, 3, 5, 7, 9}));

    // A new actor of the same depth goes below, unless it takes the place of the old one.
    Actor* const first = player.main_movie().first_child;
    // Inserting keeps both actors of depth 1, with the new one first. The plain placement at 9
    // further down replaces, so 9 is listed once.
    Actor* const inserted = place(1, PlacementMode::insert);
    EXPECT_EQ(player.main_movie().first_child, inserted);
    EXPECT_EQ(inserted->next, first);
    place(9);
    EXPECT_EQ(depths(), (Depths{1, 1, 2, 3, 5, 7, 9}));
}

TEST_F(Tree, ExchangesDepthsAndKeepsTheOrderOfTimelines)
{
    std::vector<Actor*> clips;
    for (int32_t depth : {1, 2, 3, 4}) clips.push_back(place(depth + kScriptDepth));
    const auto swap = [&](int a, int b) { q5_vgSwapDepth(vgi, *clips[a], *clips[b]); };
    // By index the clips begin at 1, 2, 3, 4. The three exchanges give 3, 4, 2, 1, and the last
    // clip then goes from 1 to the free depth 9. In order of depth that is 2, 3, 4, 9.
    swap(0, 3);
    swap(1, 2);
    swap(0, 1);
    q5_vgSwapDepth(vgi, *clips[3], 9);
    EXPECT_EQ(depths(),
              (Depths{2 + kScriptDepth, 3 + kScriptDepth, 4 + kScriptDepth, 9 + kScriptDepth}));
    EXPECT_EQ(player.main_movie().last_child, clips[3]);

    std::vector<Actor*> newest_first;
    for (Actor* each = player.main_movie().placement_head; each; each = each->placement_next) {
        // Putting each one in front turns the list round. Being equal to clips thus means that the
        // placement list runs from newest to oldest, whatever the exchanges did to the depths.
        newest_first.insert(newest_first.begin(), each);
    }
    EXPECT_EQ(newest_first, clips);
}

TEST_F(Tree, ReferencesToARemovedClipDieWithTheTick)
{
    Actor* const clip = place(1);
    const ActorRef reference = clip;
    q5_actorPoolRemoveActorAndLink(pool, *clip);
    EXPECT_TRUE(depths().empty());
    // The clip is out of the tree, but its record lives on, so code that still holds the reference
    // can use it until the pool is cleared.
    EXPECT_EQ(reference.get(), clip);

    // It takes nothing in any more.
    EXPECT_EQ(q5_vgCreateEmptyMovieclip(vgi, *clip, "late", 1), nullptr);

    q5_actorPoolRemoveTempActor(pool);
    EXPECT_EQ(reference.get(), nullptr);
    // The reference still tells that it was set, though it no longer leads to an actor.
    EXPECT_TRUE(reference.is_set());

    // The record comes back for another clip, which the reference does not mean.
    Actor* const next = place(1);
    // Same address, other clip: a reference has to compare more than the pointer, or it would now
    // lead to the new one.
    EXPECT_EQ(next, clip);
    EXPECT_EQ(reference.get(), nullptr);
}

TEST_F(Tree, BranchesMayBeOfAnyDepth)
{
    Actor* clip = &player.main_movie();
    clip->flags |= ActorFlag::no_events;  // the paths of such clips are too long for scripts
    // Walks that call themselves once for each level could run out of stack here. The tick, the
    // update, the removal and the clearing below each have to cope with the whole branch.
    for (int32_t level = 0; level < 100000; ++level) {
        clip = q5_vgCreateEmptyMovieclip(vgi, *clip, "inner", 1);
        ASSERT_TRUE(clip);
    }
    EXPECT_EQ(player.tick(), 1);
    EXPECT_EQ(q5_actorPoolMakeAllRenderingObject(pool, *pool.root), 0);
    q5_actorPoolRemoveActorAndLink(pool, *player.main_movie().first_child);
    EXPECT_TRUE(depths().empty());
    q5_actorPoolRemoveTempActor(pool);
}
