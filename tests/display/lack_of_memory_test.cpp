#include <gtest/gtest.h>

#include "authoring/writers/movies/movie_writer.h"
#include "content/library/resource_cache.h"
#include "display/render/update_walk.h"
#include "display/timeline/timeline.h"
#include "display/tree/actor_pool.h"
#include "display/tree/tree_walk.h"
#include "script/script_engine.h"
#include "support/hostile/failing_memory.h"
#include "support/players/quiet_player.h"

#ifdef KETU_FAILING_ALLOCATIONS

namespace {

// Clips in clips that come and go, each with scripts.
std::vector<uint8_t> busy_movie()
{
    MovieWriter movie;
    const int shape = movie.define_shape({{.fill = 0, .outlines = {rectangle(0, 0, 10, 10)}}});
    const int inner = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = shape, .depth = 1});
        frames.script("onEnterFrame = function() {};");
        frames.show_frame();
    });
    const int outer = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = inner, .depth = 1, .name = "a clip with a long name"});
        frames.show_frame();
        frames.remove(1);
        frames.show_frame();
    });
    movie.place({.character = outer, .depth = 1});
    movie.show_frame();
    movie.place({.character = outer, .depth = 2});
    movie.show_frame();
    return movie.finish();
}

// One tick and a goto, up to the first lack of memory.
void play(QuietPlayer& player, ActorPool& pool)
{
    try {
        player.tick();
        q5_actorPoolMakeAllRenderingObject(pool, *pool.root);
        q5_vgGotoFrame(*pool.vgi, *pool.level0, 1);
        q5_vgGotoFrame(*pool.vgi, *pool.level0, 0);
    } catch (const std::bad_alloc&) {
    }
}

}  // namespace

TEST(LackOfMemory, LeavesTheDisplayListWhole)
{
    const std::vector<uint8_t> movie = busy_movie();
    bool was_short = true;
    for (int64_t allocations = 0; was_short; ++allocations) {
        QuietPlayer player(movie);
        ActorPool& pool = *bridge_of(player.engine()).actor_pool;
        pool.cache.parser = pool.parser;
        fail_allocations_after(allocations);
        play(player, pool);
        was_short = is_memory_used_up();
        fail_allocations_after(-1);

        SCOPED_TRACE(testing::Message() << "after " << allocations << " allocations");
        EXPECT_FALSE(pool.current_parent.is_set());
        EXPECT_FALSE(pool.replay.is_running());
        EXPECT_EQ(pool.running_first_frames, 0u);
        EXPECT_TRUE(pool.clip_stack.lists.empty());
        const auto check_links = [](const Actor& actor) {
            const Actor* before = nullptr;
            for (const Actor* child = actor.first_child; child; child = child->next) {
                EXPECT_EQ(child->parent, &actor);
                EXPECT_EQ(child->prev, before);
                before = child;
            }
            EXPECT_EQ(actor.last_child, before);
            return true;
        };
        walk_tree(*pool.root, check_links, [](Actor&) {});
        for (int tick = 0; tick < 3; ++tick) EXPECT_EQ(player.tick(), 1);
    }
}

#endif
