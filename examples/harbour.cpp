// A harbour: a sun behind a hill, a windmill that turns by its own timeline, and a boat that a
// script sails from shore to shore. At each shore it tells the host.

#include "authoring/writers/movies/movie_writer.h"

namespace {

constexpr double kWidth = 320, kHeight = 240;

// Four blades, turned a little further in each frame.
int define_windmill(MovieWriter& movie)
{
    const int blade = movie.define_shape({{
        .fill = 0xFFFFFF,
        .line_width = 1,
        .line_color = 0x555555,
        .outlines = {{{0, 0}, {6, -12}, {6, -48}, {-4, -48}, {-4, -12}}, rectangle(-1, -44, 4, 28)},
    }});
    // A blade turns 3 degrees a frame and stands at 87 in the last one. The next step would be 90,
    // where each blade takes the place of its neighbour, so the jump back to the first frame does
    // not show.
    constexpr int frames = 30;
    return movie.define_sprite([=](TimelineWriter& timeline) {
        for (int frame = 0; frame < frames; ++frame) {
            for (int depth = 1; depth <= 4; ++depth) {
                // Only the first frame names the blade. Later ones pass 0 with the same depth and
                // give a new rotation to what stands there: depth 2 in frame 10 has 180 + 30 = 210
                // degrees.
                timeline.place({
                    .character = frame == 0 ? blade : 0,
                    .depth = depth,
                    .rotation = depth * 90.0 + frame * 90.0 / frames,
                });
            }
            timeline.show_frame();
        }
    });
}

int define_boat(MovieWriter& movie)
{
    const int hull = movie.define_shape({
        {.fill = 0xFFFFFF, .outlines = {{{34, -8, {{30, -40}}}, {0, -8}, {0, -60}}}},
        {.fill = 0xD03030, .outlines = {{{-4, -52}, {-4, -8}, {-28, -8}}}},
        {.fill = 0x7A4A20, .outlines = {{{-40, -4}, {40, -4}, {28, 14}, {-28, 14}}}},
    });
    return movie.define_sprite([=](TimelineWriter& timeline) {
        timeline.place({.character = hull});
        timeline.show_frame();
    });
}

void place_landscape(MovieWriter& movie)
{
    const int sun =
        movie.define_shape({{.fill = 0xFFD040, .outlines = {circle(0, 0, 28), circle(0, 0, 20)}},
                            {.fill = 0xFFB000, .outlines = {circle(0, 0, 16)}}});
    const int hill = movie.define_shape({{
        .fill = 0x60A050,
        .outlines =
            {{{0, 170}, {0, 120}, {150, 120, {{75, 60}}}, {320, 150, {{240, 150}}}, {320, 170}}},
    }});
    const int tower = movie.define_shape({{
        .fill = 0xC0B090,
        .line_width = 1,
        .line_color = 0x555555,
        .outlines = {{{-8, 0}, {8, 0}, {13, 50}, {-13, 50}}, rectangle(-3, 28, 6, 10)},
    }});
    // At depth 10 the sea lies in front of the boat at 9, and its alpha of 200 lets the hull show
    // through. It begins at y = 160, while the hill reaches down to 170, so no gap opens between
    // them.
    const int sea = movie.define_shape(
        {{.fill = 0x2060A0, .fill_alpha = 200, .outlines = {rectangle(0, 0, kWidth, 80)}}});
    movie.place({.character = sun, .depth = 1, .x = 140, .y = 88});
    movie.place({.character = hill, .depth = 2});
    movie.place({.character = tower, .depth = 3, .x = 60, .y = 60});
    movie.place({.character = sea, .depth = 10, .y = 160});
}

}  // namespace

// The first argument is the path of the movie to write, and must be given.
int main(int, char** arguments)
{
    MovieWriter movie(
        {.width = kWidth, .height = kHeight, .background = 0xB0E0F0, .signature = "CWS"});
    place_landscape(movie);
    movie.place(
        {.character = define_windmill(movie), .depth = 4, .x = 60, .y = 62, .name = "windmill"});
    movie.place({.character = define_boat(movie), .depth = 9, .x = 160, .y = 162, .name = "boat"});
    // From x = 160 the boat reaches 271 after 37 steps. The speed becomes -3 and the picture is
    // mirrored before the host is told, so a negative speed means "east". The next step leads to
    // 268, within the limits again, so each shore is reported once. The tilt runs from -4 to
    // almost 4 degrees over each 40 pixels.
    movie.script(R"(
        boat.speed = 3;
        boat.onEnterFrame = function() {
            this._x += this.speed;
            this._rotation = (this._x % 40 - 20) / 5;
            if (this._x > 270 || this._x < 50) {
                this.speed = -this.speed;
                this._xscale = -this._xscale;
                fscommand2("ShoreReached", this.speed > 0 ? "west" : "east");
            }
        };
    )");
    movie.show_frame();
    write_file(arguments[1], movie.finish());
}
