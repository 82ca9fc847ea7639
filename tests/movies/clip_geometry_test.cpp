// Clips are measured in the coordinates of the movie, whatever the size of the screen.

#include <gtest/gtest.h>

#include "authoring/writers/movies/movie_writer.h"
#include "support/players/movie_player.h"

namespace {

// Has a script ask for the bounds of a clip and take a point to global coordinates and back, and
// compares the commands it sends to the host. The same numbers must come out on a screen of the
// size of the movie and on one twice as wide and high.
TEST(ClipGeometry, IsThatOfTheMovie)
{
    MovieWriter movie({.width = 100, .height = 100});
    const int shape =
        movie.define_shape({{.fill = 0xFF0000, .outlines = {rectangle(0, 0, 20, 10)}}});
    const int clip = movie.define_sprite([=](TimelineWriter& timeline) {
        timeline.place({.character = shape});
        timeline.show_frame();
    });
    // The 20 x 10 shape spans 30 to 30 + 2 * 20 = 70 across and 40 to 50 down; measured in itself
    // it stays 0 to 20. The point (5, 6) goes to (30 + 2 * 5, 40 + 6) = (40, 46).
    movie.place({.character = clip, .x = 30, .y = 40, .scale_x = 2, .name = "box"});
    movie.script(R"(
        var b = box.getBounds(_root);
        fscommand2("Bounds", b.xMin, b.xMax, b.yMin, b.yMax);
        var own = box.getBounds(box);
        fscommand2("Own", own.xMin, own.xMax);
        var point = {x: 5, y: 6};
        box.localToGlobal(point);
        fscommand2("Global", point.x, point.y);
        box.globalToLocal(point);
        fscommand2("Local", point.x, point.y);
        stop();
    )");
    movie.show_frame();

    for (const ScreenSize size : {ScreenSize{100, 100}, ScreenSize{200, 200}}) {
        MoviePlayer player(movie.finish(), size);
        const std::vector<HostCommand> expected = {{"Bounds", {"30", "70", "40", "50"}},
                                                   {"Own", {"0", "20"}},
                                                   {"Global", {"40", "46"}},
                                                   {"Local", {"5", "6"}}};
        EXPECT_EQ(player.commands(), expected);
    }
}

}  // namespace
