/*
 * Reads and writes the properties of one clip and compares them with what its timeline says and
 * with the matrix it ends up with. The fixture plays a movie of two frames and shows the first
 * before each test; a test ticks once more if it needs the second. Some tests go straight to the
 * engine's property calls and others run scripts on the same player. What they share is that exact
 * values are remembered beside the matrix, and both must agree after a change from either side.
 */
#include "display/script_ops/clip_properties.h"

#include <gtest/gtest.h>

#include "authoring/writers/movies/movie_writer.h"
#include "display/script_ops/clip_operations.h"
#include "display/tree/actor_pool.h"
#include "script/script_engine.h"
#include "support/players/quiet_player.h"

namespace {

// A clip with a shape of 100 x 50 pixels, whose corner is at its origin.
std::vector<uint8_t> movie_with_box()
{
    MovieWriter movie;
    const int shape = movie.define_shape({{.fill = 0, .outlines = {rectangle(0, 0, 100, 50)}}});
    const int clip = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = shape, .depth = 1});
        frames.show_frame();
    });
    // Twice the width of the shape makes the box 200 x 50. The second frame names no character, so
    // it changes the clip already at this depth: it moves it to 77, turns it and, as seen below,
    // brings the scale back to 100.
    movie.place({.character = clip, .depth = 1, .x = 10, .scale_x = 2, .name = "box"});
    movie.show_frame();
    movie.place({.depth = 1, .x = 77, .rotation = 30});
    movie.show_frame();
    return movie.finish();
}

class ClipProperties : public testing::Test {
protected:
    void SetUp() override { player.tick(); }

    double get(PropertyType id)
    {
        PropertyValue value;
        EXPECT_EQ(q5_vgGetActorProperty(vgi, box(), value, id), 1);
        // A value without a number becomes -777, which no test expects, so it shows up as a
        // failure.
        return value.number.value_or(-777);
    }
    void set(PropertyType id, double value)
    {
        EXPECT_EQ(q5_vgSetActorProperty(vgi, box(), {.number = value}, id), 1);
    }
    Actor& box() { return *q5_vgFindActor(vgi, player.main_movie(), "box"); }

    // The player has to stand before the reference, because members are set up in this order and
    // the reference is taken from the player's engine.
    QuietPlayer player{movie_with_box()};
    VgI& vgi = bridge_of(player.engine());
};

}  // namespace

TEST_F(ClipProperties, ReadWhatTheTimelineHasSet)
{
    using enum PropertyType;
    EXPECT_EQ(get(x), 10);
    EXPECT_EQ(get(x_scale), 200);
    EXPECT_EQ(get(width), 200);
    EXPECT_EQ(get(height), 50);
    EXPECT_EQ(get(alpha), 100);
    EXPECT_EQ(get(tab_index), -1);

    player.tick();
    EXPECT_EQ(get(x), 77);
    EXPECT_NEAR(get(rotation), 30, 0.01);
    EXPECT_NEAR(get(x_scale), 100, 0.01);
}

TEST_F(ClipProperties, KeepScaleAndRotationApart)
{
    using enum PropertyType;
    set(rotation, 90);
    EXPECT_EQ(get(x_scale), 200);
    // A quarter turn swaps the sides of the 200 x 50 box as seen from outside, while its scale
    // stays at 200.
    EXPECT_NEAR(get(width), 50, 0.1);
    EXPECT_NEAR(get(height), 200, 0.1);

    // Three quarters of a turn more lead back to where it began.
    set(rotation, 360);
    EXPECT_EQ(get(rotation), 0);
    EXPECT_EQ(get(width), 200);

    set(width, 50);
    // The width is turned into a scale of the shape: 50 of 100 pixels is 50 percent. A negative
    // width is refused further down and leaves the last one in place.
    EXPECT_EQ(get(x_scale), 50);
    set(x_scale, 105);
    EXPECT_EQ(get(x_scale), 105);
    set(width, 50);
    set(width, -1);
    EXPECT_EQ(get(width), 50);
}

TEST_F(ClipProperties, AreTakenFromTheTimelineOnceScriptsSetThem)
{
    using enum PropertyType;
    set(x, 10.7);
    // The matrix holds whole units, 32 to a pixel, so 10.7 becomes 342.4 and is cut to 342.
    // Reading back from there would give 10.6875, so the number must be kept as it was set.
    EXPECT_EQ(box().local_matrix.tx, 342);
    EXPECT_DOUBLE_EQ(get(x), 10.7);
    // The second frame would move the box to 77 and turn it by 30, but a script has set x and the
    // timeline no longer has a say, not even over the rotation.
    player.tick();
    EXPECT_DOUBLE_EQ(get(x), 10.7);
    EXPECT_EQ(get(rotation), 0);
}

TEST_F(ClipProperties, CountChangesOfTheSameFrame)
{
    // The parent's size follows at once, without an update of the stage.
    player.run("box._x = 0; w1 = _width; box._xscale = 100; w2 = _width; box.removeMovieClip();");
    EXPECT_EQ(player.text("w1"), "200");
    EXPECT_EQ(player.text("w2"), "100");
}

TEST_F(ClipProperties, FollowATransformTakenFromAnotherClip)
{
    // The scale is read once beforehand, so that a remembered 200 would show if the new transform
    // did not replace it.
    player.run(
        "size = box._xscale; copy = box.duplicateMovieClip(\"copy\", 1);"
        "copy._xscale = 50; box.transform = copy.transform; size2 = box._xscale;");
    EXPECT_EQ(player.text("size"), "200");
    EXPECT_EQ(player.text("size2"), "50");
}

TEST_F(ClipProperties, TellThePointerInTheClipsOwnCoordinates)
{
    ActorPool& pool = *vgi.actor_pool;
    // Without a scale on the stage the sum is plain: (50 - 10) / 2 = 20 across, and 20 down, where
    // nothing is moved or scaled.
    pool.root->world_matrix = {};
    pool.mouse_position = {50, 20};
    EXPECT_EQ(get(PropertyType::x_mouse), 20);
    EXPECT_EQ(get(PropertyType::y_mouse), 20);
}

TEST_F(ClipProperties, MoveTheContentUnderAScrollRectangle)
{
    const vsrect2 window = {5 * kUnitsPerPixel, 0, 20 * kUnitsPerPixel, 20 * kUnitsPerPixel};
    q5_vgSetActorProperty(vgi, box(), {.rectangle = window}, PropertyType::scroll_rect);
    // The matrix has the 10 of the clip less the 5 of the window, while x still reads 10. Setting
    // x to the same value again must not lose that shift, and an empty value takes the rectangle
    // away and the shift with it.
    EXPECT_EQ(box().local_matrix.tx, 5 * kUnitsPerPixel);
    EXPECT_EQ(get(PropertyType::x), 10);
    set(PropertyType::x, 10);
    EXPECT_EQ(box().local_matrix.tx, 5 * kUnitsPerPixel);
    PropertyValue value;
    q5_vgGetActorProperty(vgi, box(), value, PropertyType::scroll_rect);
    ASSERT_TRUE(value.rectangle);
    EXPECT_EQ(value.rectangle->w, window.w);
    q5_vgSetActorProperty(vgi, box(), {}, PropertyType::scroll_rect);
    EXPECT_EQ(get(PropertyType::x), 10);
    EXPECT_EQ(box().local_matrix.tx, 10 * kUnitsPerPixel);
}
