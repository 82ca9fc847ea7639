/*
 * Plays small movies written in memory, tick by tick, and checks how a clip's frames build, move
 * and remove its children. The fixture has run the first tick before a test begins, so its movie
 * stands in frame 1. Frame scripts append to one variable of the main movie, which a test reads
 * and empties to learn what ran since it last asked. The tests without the fixture write their own
 * movie and read the outcome through a script variable or the child list.
 */
#include "display/timeline/timeline.h"

#include <gtest/gtest.h>

#include <optional>
#include <string>

#include "authoring/writers/movies/movie_writer.h"
#include "content/characters/clip_action_block.h"
#include "display/script_ops/clip_operations.h"
#include "display/script_ops/clip_properties.h"
#include "display/tree/actor_pool.h"
#include "display/tree/actor_removal.h"
#include "script/clips/frame_labels.h"
#include "script/script_engine.h"
#include "support/players/quiet_player.h"

namespace {

std::vector<ShapeArea> square()
{
    return {{.fill = 0xFF0000, .outlines = {rectangle(0, 0, 10, 10)}}};
}

// The children by depth: "1:wheel 5:instance2". Shapes have no name.
std::string children_of(const Actor& clip)
{
    std::string text;
    // Follows the next links and does not sort, so a wrong order in the list shows in the text as
    // well.
    for (const Actor* child = clip.first_child; child; child = child->next) {
        if (!text.empty()) text += ' ';
        text += std::to_string(child->depth) + ':' + std::string(child->name);
    }
    return text;
}

class Timeline : public testing::Test {
protected:
    // A movie of four frames: a clip stays from the first frame on, another one comes in frame 3.
    // Each frame notes its number.
    void SetUp() override
    {
        MovieWriter movie;
        const int shape = movie.define_shape(square());
        const int wheel = movie.define_sprite([&](TimelineWriter& frames) {
            frames.place({.character = shape, .depth = 1});
            // Goes through _root, as a plain log would be a variable of the wheel itself.
            frames.script("_root.log += \"w\";");
            frames.show_frame(2);
        });
        movie.place({.character = wheel, .depth = 1, .name = "stays"});
        // Creates the log only once. Otherwise coming round to frame 1 would throw away the notes
        // of the frames before.
        movie.script("if (log == undefined) log = \"\"; log += \"1\";");
        movie.show_frame();
        // Names no character, so it moves the clip that is at depth 1 already. This is what sets
        // frame 2 apart from frame 1.
        movie.place({.depth = 1, .x = 20});
        movie.script("log += \"2\";");
        movie.show_frame();
        movie.place({.character = wheel, .depth = 5, .name = "late"});
        movie.label("third");
        movie.script("log += \"3\";");
        movie.show_frame();
        movie.remove(5);
        movie.script("log += \"4\";");
        movie.show_frame();
        player.emplace(movie.finish());
        vgi = &bridge_of(player->engine());
        player->tick();
    }

    // What the frames have noted since the last question.
    std::string log()
    {
        // Copies and empties in one script, so that each answer holds only the notes made since
        // the last one.
        player->run("seen = log; log = \"\";");
        return player->text("seen");
    }

    Actor& main() { return player->main_movie(); }

    // Optional because the player needs the finished movie, which SetUp has to write first.
    std::optional<QuietPlayer> player;
    VgI* vgi = nullptr;
};

}  // namespace

TEST_F(Timeline, ComesRoundAgainWithTheClipsOfItsFirstFrame)
{
    const Actor* const stays = main().first_child;
    // The pool gives the record of a removed clip to a later one, so the same address does not
    // prove the same clip. The serial is compared too.
    const uint32_t serial = stays->serial;
    EXPECT_EQ(children_of(main()), "1:stays");
    player->tick();
    player->tick();
    EXPECT_EQ(children_of(main()), "1:stays 5:late");
    player->tick();
    EXPECT_EQ(children_of(main()), "1:stays");
    EXPECT_EQ(main().frame, 4u);
    // Frame 4 is the last, so this tick leads back to frame 1. The clip is kept and not made anew,
    // but the 20 pixels from frame 2 are undone.
    player->tick();
    EXPECT_EQ(main().frame, 1u);
    EXPECT_EQ(stays->serial, serial);
    EXPECT_EQ(stays->local_matrix.tx, 0);
}

TEST_F(Timeline, GotoShowsTheFrameAsIfItHadBeenPlayed)
{
    // Drops the notes of the first tick, so that the log below holds only what the jump ran.
    log();
    // Frames count from 0 here, while main().frame counts from 1: 2 means the third frame.
    EXPECT_EQ(q5_vgGotoFrame(*vgi, main(), 2), 1);
    EXPECT_EQ(children_of(main()), "1:stays 5:late");
    // The move belongs to frame 2, which was passed over. Its placement was applied, yet its
    // script did not run, as the log has no 2.
    EXPECT_EQ(main().first_child->local_matrix.tx, 20 * kUnitsPerPixel);
    EXPECT_TRUE(main().stopped);
    EXPECT_EQ(log(), "w3");  // the new clip's first frame, then that of the destination

    // Going back takes away the clip that came in frame 3. The log has no w, so the clip that
    // stays did not begin anew.
    EXPECT_EQ(q5_vgGotoFrame(*vgi, main(), 1), 1);
    EXPECT_EQ(children_of(main()), "1:stays");
    EXPECT_EQ(log(), "2");
}

TEST_F(Timeline, GotoStopsAtTheEnds)
{
    log();
    // A number past the end leads to the last frame, and a negative one to the first.
    q5_vgGotoFrame(*vgi, main(), 99);
    EXPECT_EQ(main().frame, 4u);
    EXPECT_EQ(log(), "4");
    // The movie is in frame 4 already, so the jump does not run its script a second time.
    q5_vgGotoFrame(*vgi, main(), 99);
    EXPECT_EQ(main().frame, 4u);
    EXPECT_EQ(log(), "");
    q5_vgGotoFrame(*vgi, main(), -5);
    EXPECT_EQ(main().frame, 1u);
    q5_vgPreviousFrame(*vgi, main());
    EXPECT_EQ(main().frame, 1u);
}

TEST_F(Timeline, LabelsAreFoundBeforeTheirFrameWasPlayed)
{
    EXPECT_EQ(q5_vgGotoLabel(*vgi, main(), "nowhere"), 0);
    EXPECT_EQ(main().frame, 1u);
    // The label was written as "third", so case does not matter. The movie is still in frame 1 and
    // has not come to the frame with the label.
    EXPECT_EQ(q5_vgGotoLabel(*vgi, main(), "Third"), 1);
    EXPECT_EQ(main().frame, 3u);

    // A variable may hold the label.
    q5_vgGotoFrame(*vgi, main(), 0);
    // No frame is labelled "goal", so the text is taken as the name of a variable and its value is
    // looked up instead.
    player->run("goal = \"third\";");
    EXPECT_EQ(q5_vgGotoLabel(*vgi, main(), "goal"), 1);
    EXPECT_EQ(main().frame, 3u);
}

TEST_F(Timeline, CallRunsOnlyTheActionsOfOneFrame)
{
    player->tick();
    log();
    // Frames count from 1 here, unlike in q5_vgGotoFrame, and 99 again means the last one. Calling
    // frame 3 notes "3" but does not place its clip, and the movie stays in frame 2.
    for (const auto& [frame, actions] :
         {std::pair(3, "3"), std::pair(1, "1"), std::pair(2, "2"), std::pair(99, "4")}) {
        EXPECT_EQ(q5_vgCall(*vgi, main(), frame), 1);
        EXPECT_EQ(log(), actions) << "frame " << frame;
        EXPECT_EQ(main().frame, 2u);
        EXPECT_EQ(children_of(main()), "1:stays");
    }
    // The calls have not disturbed the playing: the next tick goes on from frame 2 to frame 3.
    player->tick();
    EXPECT_EQ(main().frame, 3u);
}

TEST_F(Timeline, KeepsWhatScriptsHavePlacedAboveItsOwnDepths)
{
    // A depth given by a script is kept with an offset: 7 becomes 16391, which is 16384 more. So
    // it cannot meet the depths 1 and 5 of the timeline.
    player->run("createEmptyMovieClip(\"made\", 7);");
    q5_vgGotoFrame(*vgi, main(), 3);
    q5_vgGotoFrame(*vgi, main(), 0);
    EXPECT_EQ(children_of(main()), "1:stays 16391:made");
}

TEST_F(Timeline, LeavesSwappedClipsAlone)
{
    player->run("stays.swapDepths(3);");
    const Actor* const stays = q5_vgFindActor(*vgi, main(), "stays");
    ASSERT_EQ(stays->depth, 3 + kScriptDepth);
    // Frame 2 moves what is at depth 1 by 20 pixels. The clip has left that depth, so it stays at
    // 0.
    player->tick();
    EXPECT_EQ(stays->local_matrix.tx, 0);
    EXPECT_EQ(stays->name, "stays");
}

TEST(OtherForms, PlaceClipsWithActionsAndACacheAndRemoveThem)
{
    MovieWriter movie;
    const int clip = movie.define_sprite([](TimelineWriter& frames) { frames.show_frame(); });
    const ClipAction note = {ClipEventFlags::enter_frame, "hears = true;"};
    movie.place({.character = clip, .depth = 1, .name = "a", .form = 3, .actions = {note}});
    movie.place({.character = clip,
                 .depth = 2,
                 .name = "b",
                 .form = 3,
                 .is_cached = true,
                 .actions = {note}});
    movie.show_frame(2);
    constexpr int remove_object = 5;
    // This older form of removal names the character and then the depth, each as 16 bits with the
    // low byte first. Both clips have the same character, so depth 1 decides that "a" goes.
    movie.tag(remove_object, {uint8_t(clip), 0, 1, 0});
    movie.show_frame();
    QuietPlayer player(movie.finish());
    // Two ticks pass the two frames in which both clips stand. The removal belongs to the third.
    player.tick();
    player.tick();
    player.run("r = [a.hears, a.cacheAsBitmap, b.hears, b.cacheAsBitmap];");
    EXPECT_EQ(player.text("r"), "true,false,true,true");
    player.tick();
    EXPECT_EQ(children_of(player.main_movie()), "2:b");
}

// Tools write each step of an animated clip as a removal and a new placement.
TEST(PlacedAnew, ClipsOfTheSameNameStayAndGoWhereScriptsHaveNotMovedThem)
{
    MovieWriter movie;
    const int clip = movie.define_sprite([](TimelineWriter& frames) { frames.show_frame(); });
    const auto place = [&](int depth, const char* name, double x) {
        movie.place({.character = clip, .depth = depth, .x = x, .name = name, .ratio = 5});
    };
    place(1, "free", 0);
    place(2, "moved", 0);
    place(3, "old", 0);
    // The variable own marks the clips themselves: a clip made anew would not have it. Setting _x
    // by script takes "moved" out of the hands of the timeline.
    movie.script("free.own = moved.own = old.own = 1; moved._x = 7;");
    movie.show_frame();
    for (const int depth : {1, 2, 3}) movie.remove(depth);
    place(1, "free", 20);
    place(2, "moved", 20);
    place(3, "fresh", 20);
    movie.show_frame();
    QuietPlayer player(movie.finish());
    player.tick();
    player.tick();
    player.run("r = [free.own, free._x, moved.own, moved._x, fresh.own, fresh._x];");
    // "free" is kept and goes to 20, "moved" is kept and stays at the 7 of the script. "fresh" has
    // another name than the clip before it at depth 3, so it is a new clip without own.
    EXPECT_EQ(player.text("r"), "1,20,1,7,undefined,20");
}

TEST(RenamedClip, IsFoundByItsNewNameAlone)
{
    MovieWriter movie;
    const int clip = movie.define_sprite([](TimelineWriter& frames) { frames.show_frame(); });
    movie.place({.character = clip, .name = "before"});
    movie.script("before.own = 1;");
    movie.show_frame();
    // Without a character this changes the clip that is there. It keeps its variables, so own is
    // still 1 under the new name.
    movie.place({.name = "after"});
    movie.show_frame();
    QuietPlayer player(movie.finish());
    player.tick();
    player.tick();
    player.run("r = [before, after, after.own];");
    EXPECT_EQ(player.text("r"), "undefined,_level0.after,1");
}

TEST(EndlessMovie, SpritesDoNotStandInThemselves)
{
    // Sprite 2 holds sprite 3, which holds sprite 2.
    MovieWriter movie;
    // Takes number 1, so that the sprites below get the numbers 2 and 3 which the placements use.
    movie.define_shape(square());
    movie.define_sprite([](TimelineWriter& frames) {
        frames.place({.character = 3, .depth = 1, .name = "inner"});
        frames.show_frame();
    });
    movie.define_sprite([](TimelineWriter& frames) {
        frames.place({.character = 2, .depth = 1, .name = "outer"});
        frames.show_frame();
    });
    movie.place({.character = 2, .depth = 1, .name = "top"});
    movie.show_frame();
    QuietPlayer player(movie.finish());
    EXPECT_EQ(player.tick(), 1);
    const Actor* const top = player.main_movie().first_child;
    ASSERT_TRUE(top && top->first_child);
    EXPECT_EQ(top->first_child->name, "inner");
    // The chain ends where sprite 2 would come a second time: "top" is sprite 2, "inner" is sprite
    // 3, and "outer" is not made.
    EXPECT_EQ(top->first_child->first_child, nullptr);
}
