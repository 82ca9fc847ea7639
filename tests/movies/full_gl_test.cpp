// Pictures of every origin on a GL that has no memory left for textures.

#include <GLES2/gl2.h>
#include <dlfcn.h>
#include <gtest/gtest.h>

#include "authoring/writers/movies/asset_writer.h"
#include "authoring/writers/movies/picture_writer.h"
#include "authoring/writers/pictures/jpeg_writer.h"
#include "base/scoped_value.h"
#include "content/library/resource_cache.h"
#include "host/device.h"
#include "kernel/player_handle.h"
#include "player/player_wrapper.h"
#include "support/players/movie_player.h"
#include "support/temporary_folder.h"

namespace {

bool is_gl_full = false;

}  // namespace

GLenum glGetError()
{
    static const auto of_gl = reinterpret_cast<decltype(&glGetError)>(dlsym(RTLD_NEXT, __func__));
    const GLenum error = of_gl();
    return is_gl_full ? GL_OUT_OF_MEMORY : error;
}

namespace {

constexpr Pixel kWhite{255, 255, 255}, kGrey{90, 90, 90};

// Shows four grey squares: a loaded photo, a picture of the movie, a bitmap of a script and a text.
constexpr char kScript[] = R"(
    function show_pictures(photo) {
        createEmptyMovieClip("loaded", 1).loadMovie(photo);
        attachMovie("picture", "own", 2)._x = 50;
    }
    function show_drawings() {
        createEmptyMovieClip("drawn", 3)._x = 100;
        drawn.attachBitmap(new flash.display.BitmapData(40, 40, false, 0x5A5A5A), 1);
        createTextField("written", 4, 150, 0, 40, 40);
        written.background = true;
        written.backgroundColor = 0x5A5A5A;
    }
    onEnterFrame = function() {
        if (wish == "show") show_pictures(photo), show_drawings();
        if (wish == "hide") own.removeMovieClip();
        if (wish == "show again") show_pictures(photo), drawn._y = written._y = 1;
        wish = "";
    };
)";

}  // namespace

TEST(FullGL, LeavesPicturesEmptyUntilTheyAreShownAgain)
{
    const TemporaryFolder folder;
    const Bytes photo = write_jpeg({40, 40, JCS_RGB, Bytes(4800, 90)});
    write_file(folder.path / "photo.jpg", photo);

    MovieWriter movie({.width = 200, .height = 200});
    const int picture = define_jpeg(movie, photo);
    const int square =
        movie.define_shape_parts({filled({.picture = picture}, rectangle(0, 0, 40, 40))}, 3);
    const int clip = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = square});
        frames.show_frame();
    });
    export_assets(movie, {{clip, "picture"}});
    movie.script(kScript);
    movie.show_frame();

    MoviePlayer player(movie.finish());
    player.setFlashVar("photo", folder.path / "photo.jpg");
    const auto expect_colour_after = [&](const char* wish, Pixel colour) {
        player.setFlashVar("wish", wish);
        player.tick(3);
        ASSERT_TRUE(player.is_playing());
        for (int x = 20; x < 200; x += 50) {
            EXPECT_TRUE(is_near(player.pixel(x, 20), colour)) << wish << ", at " << x;
        }
    };
    {
        const ScopedValue full(is_gl_full, true);
        expect_colour_after("show", kWhite);
        expect_colour_after("hide", kWhite);
    }
    if (HasFatalFailure()) return;
    q5_cacheCompact(*device().player->player->cache);  // as when another picture comes
    expect_colour_after("show again", kGrey);
}
