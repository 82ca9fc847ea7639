// Lines of movies and scripts, ten times as large as they are drawn.

#include <gtest/gtest.h>

#include "authoring/writers/movies/morph_writer.h"
#include "support/players/picture_stage.h"

TEST(ThinLines, GrowUnlessTheirWidthIsZero)
{
    const auto line = [](double width) {
        return ShapePart{.lines = {{width, 0}},
                         .edges = {{.points = {{-9, 0}, {9, 0}, {9, 1}}, .line = 1}}};
    };
    MovieWriter movie({.width = 100, .height = 100});
    int depth = 0;
    for (const int character :
         {movie.define_shape_parts({line(0)}, 3), movie.define_shape_parts({line(1)}, 3),
          define_morph(movie, line(0), line(0)), define_morph(movie, line(0), line(1))}) {
        movie.place({.character = character,
                     .depth = ++depth,
                     .y = 15.0 * depth,
                     .scale_x = 10,
                     .scale_y = 10,
                     .ratio = 32768});
    }
    movie.show_frame();

    PictureStage stage(movie.finish(), 100, 100);
    stage.show();
    stage.show(R"(createEmptyMovieClip("c", 10); c._y = 75; c._xscale = c._yscale = 1000;
                  c.lineStyle(0); c.lineTo(9, 0);
                  c.createTextField("t", 1, 0, 1, 9, 9); c.t.embedFonts = c.t.border = true;)");
    std::string widths;
    int width = 0;
    for (int y = 0; y < 100; ++y) {
        if (stage.row(y)[5] == 'k') {
            ++width;
        } else if (width > 0) {
            widths += std::to_string(std::exchange(width, 0)) + ' ';
        }
    }
    EXPECT_EQ(widths, "1 10 1 5 1 1 ");
}
