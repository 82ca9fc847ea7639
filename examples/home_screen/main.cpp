// A home screen: pages of icons over a wallpaper, a dock and a clock. This program lays out the
// stage; all that moves is the work of scripts/.
//
//     home_screen SCRIPTS_FOLDER TARGET_FOLDER
//
// It writes the movie, and beside it the icons that the host hands to it.

#include <filesystem>
#include <fstream>
#include <sstream>

#include "authoring/writers/movies/asset_writer.h"
#include "pictures.h"

namespace {

// A clip that shows the picture, with the picture's middle at the point.
int define_clip(MovieWriter& movie, const Canvas& canvas, Point middle = {})
{
    const PictureSource picture = canvas.picture();
    const double x = middle.x - picture.width / 2.0, y = middle.y - picture.height / 2.0;
    const FillLook fill = {
        .picture = define_picture(movie, picture), .is_clipped = true, .place = {x, y}};
    const int shape =
        movie.define_shape_parts({filled(fill, rectangle(x, y, picture.width, picture.height))}, 3);
    return movie.define_sprite([=](TimelineWriter& timeline) {
        timeline.place({.character = shape});
        timeline.show_frame();
    });
}

int define_clock(MovieWriter& movie)
{
    const Placement parts[] = {
        {.character = define_clip(movie, paint_clock_face()), .depth = 1},
        {.character = define_clip(movie, paint_hand(40, 7)), .depth = 2, .name = "hours"},
        {.character = define_clip(movie, paint_hand(62, 5.5)), .depth = 3, .name = "minutes"},
        {.character = define_clip(movie, paint_second_hand()), .depth = 4, .name = "seconds"},
    };
    return movie.define_sprite([&](TimelineWriter& timeline) {
        for (const Placement& part : parts) timeline.place(part);
        timeline.show_frame();
    });
}

void lay_out_stage(MovieWriter& movie)
{
    const Placement stage[] = {
        {.character = define_clip(movie, paint_wallpaper(), {280, 400}),
         .depth = 1,
         .name = "wallpaper"},
        {.character = define_clock(movie), .depth = 2, .x = 116, .y = 128, .name = "clock"},
        {.character = define_clip(movie, paint_glass(456, 108, rgb(0xFFFFFF, 0.12)), {240, 54}),
         .depth = 3,
         .y = 678},
    };
    for (const Placement& placement : stage) movie.place(placement);

    // What scripts attach, by these names.
    export_assets(
        movie, {{define_clip(movie, paint_glass(456, 388, rgb(0x1A1040, 0.3)), {240, 194}), "page"},
                {define_clip(movie, paint_glass(104, 116, rgb(0xFFFFFF, 0.22)), {0, 12}), "halo"},
                {define_clip(movie, paint_dot()), "dot"}});
}

std::string text_of(const std::filesystem::path& file)
{
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

}  // namespace

int main(int count, char** arguments)
{
    if (count != 3) return 2;
    const std::filesystem::path scripts = arguments[1], target = arguments[2];

    MovieWriter movie(
        {.width = 480, .height = 800, .frame_rate = 30, .background = 0, .signature = "CWS"});
    lay_out_stage(movie);
    for (const char* name : {"labels.as", "clock.as", "cube.as", "pages.as", "apps.as"}) {
        movie.script(text_of(scripts / name));
    }
    movie.show_frame();
    write_file(target / "home_screen.swf", movie.finish());

    int number = 0;
    for (const Canvas& icon : paint_icons()) {
        write_file(target / ("icon-" + std::to_string(number++) + ".png"), icon.png_file());
    }
}
