// Drawing only what has changed gives the same pictures as drawing everything.

#include <gtest/gtest.h>

#include "support/dice.h"
#include "support/movie_player.h"
#include "support/movie_writer.h"

namespace {

constexpr int kWidth = 120, kHeight = 100;
constexpr int kDepths = 8;

// What scripts do to a clip.
constexpr const char* kChanges[] = {
    "clip._x = n;",
    "clip._y -= n / 4;",
    "clip._width = n;",
    "clip._yscale = 3 * n;",
    "clip._rotation += n;",
    "clip._alpha = n;",
    "clip._visible = !clip._visible;",
    "clip.inner._visible = !clip.inner._visible;",
    "clip.inner.inner._visible = !clip.inner.inner._visible;",
    "clip.swapDepths(n);",
    "clip.swapDepths(clip2);",
    "clip.removeMovieClip();",
    "clip.duplicateMovieClip(\"copy\", n);",
    "clip.play();",
    "clip.inner.nextFrame();",
    "clip.opaqueBackground = n * 0x20304;",
    "window.x = window.y = n / 8 - 5; window.width = window.height = n / 2; "
    "clip.scrollRect = window;",
    "clip.scrollRect = null;",
    "clip.setMask(clip2);",
    "clip2.setMask(clip); clip.cacheAsBitmap = clip2.cacheAsBitmap = n > 30;",
    "clip.setMask(clip.inner);",
    "clip.setMask(null);",
    "clip.cacheAsBitmap = !clip.cacheAsBitmap;",
    "_root.cacheAsBitmap = n > 50;",
    "clip._rotationxz = 4 * n; clip._rotateaxis = n % 3;",
    "clip.inner._rotationyz = 4 * n; clip.cacheAsBitmap = n > 50;",
    "clip._xrotation = n; clip._yrotation = 50 - n; clip._yaxis = n / 5;",
    "View._x = n;",
    "clip.filters = [new PerspectiveFilter(point(0, n), point(0, 100), point(120, 0), point(n, "
    "90))];",
    "clip.filters = n > 50 ? null : [];",
    "clip.lineStyle(n / 10, n * 0x10305, 80); clip.curveTo(-n, n, n / 3, 10); clip.lineTo(0, 12);",
    "clip.beginBitmapFill(bitmap); clip.lineTo(n, 0); clip.lineTo(0, 30);",
    "clip.clear();",
    "clip.attachBitmap(bitmap, n % 2);",
    "bitmap.fillRect(new flash.geom.Rectangle(0, 0, n / 3, 10), n * 0x2030405);",
    "bitmap.draw(clip);",
};

// A movie in which something happens to one or two clips or shapes in each frame. More would hide
// what was forgotten, since one rectangle around all changes is drawn.
class BusyMovie {
public:
    explicit BusyMovie(uint32_t seed) : dice_(seed)
    {
        define_characters();
        movie_.script(R"(window = new flash.geom.Rectangle();
                         bitmap = new flash.display.BitmapData(30, 20, true, 0xC0FF8000);
                         function point(x, y) { return new flash.geom.Point(x, y); })");
        for (int frame = 0; frame < 15; ++frame) {
            for (int i = frame == 0 ? 5 : dice_.below(2); i > 0; --i) change_timeline();
            for (int i = frame == 0 ? 8 : 1; i > 0; --i) change_by_script();
            movie_.show_frame();
        }
    }
    std::vector<uint8_t> finish() const { return movie_.finish(); }

private:
    void define_characters()
    {
        const int box =
            movie_.define_shape({{.fill = 0xFF0000, .outlines = {rectangle(0, 0, 20, 15)}}});
        const int ring = movie_.define_shape({{.fill = 0x00FF00,
                                               .fill_alpha = 128,
                                               .outlines = {circle(9, 9, 12), circle(9, 9, 5)}}});
        const int wedge = movie_.define_shape({{.fill = 0x0000FF,
                                                .line_width = 2,
                                                .line_color = 0x101010,
                                                .outlines = {{{0, 0}, {25, 5}, {10, 22}}}}});
        const int mover = movie_.define_sprite([=](TimelineWriter& frames) {
            frames.place({.character = box, .depth = 1});
            frames.script("stop();");
            frames.show_frame();
            frames.place({.depth = 1, .x = 8, .alpha = 0.5});
            frames.place({.character = ring, .depth = 3, .x = -5, .y = 9});
            frames.show_frame();
            frames.remove(3);
            frames.show_frame();
        });
        const int pair = movie_.define_sprite([=](TimelineWriter& frames) {
            frames.place({.character = mover, .depth = 1, .name = "inner"});
            frames.place({.character = mover, .depth = 2, .x = 10, .y = 10});
            frames.show_frame();
        });
        const int masked = movie_.define_sprite([=](TimelineWriter& frames) {
            frames.place({.character = pair, .depth = 1, .name = "inner", .clip_depth = 2});
            frames.place({.character = wedge, .depth = 2, .scale_x = 2});
            frames.show_frame();
        });
        characters_ = {box, ring, wedge, mover, pair, masked, masked};
    }

    void change_timeline()
    {
        const int depth = dice_.between(1, kDepths);
        bool& is_used = is_used_[depth - 1];
        if (is_used && dice_.one_in(5)) {
            movie_.remove(depth);
            is_used = false;
            return;
        }
        if (is_used && dice_.one_in(5)) return movie_.replace(depth, dice_.one_of(characters_));

        Placement placement = {.character = is_used ? 0 : dice_.one_of(characters_),
                               .depth = depth,
                               .x = dice_.below(20 * kWidth) / 20.0 - 10,
                               .y = dice_.below(20 * kHeight) / 20.0 - 10,
                               .name = is_used ? "" : "clip" + std::to_string(depth)};
        if (dice_.one_in(3)) placement.rotation = dice_.below(360);
        if (dice_.one_in(3)) placement.alpha = dice_.below(5) / 4.0;
        if (!is_used && dice_.one_in(5)) placement.clip_depth = depth + dice_.between(1, 3);
        movie_.place(placement);
        is_used = true;
    }

    void change_by_script()
    {
        movie_.script("clip = clip" + std::to_string(dice_.between(1, kDepths)) +
                      "; n = " + std::to_string(dice_.below(100)) + "; " + dice_.one_of(kChanges));
    }

    Dice dice_;
    MovieWriter movie_{{.width = kWidth, .height = kHeight}};
    std::vector<int> characters_;
    bool is_used_[kDepths] = {};
};

// The pictures of so many ticks, pixel by pixel.
std::vector<Pixel> play(const std::vector<uint8_t>& movie, ScreenSize screen, int update_mode)
{
    constexpr int ticks = 20;
    MoviePlayer player(movie, screen);
    player.call("setFullupdateMode", "(I)I", update_mode);
    std::vector<Pixel> pictures;
    for (int tick = 0; tick < ticks; ++tick) {
        player.tick();
        for (int y = 0; y < screen.height; ++y) {
            for (int x = 0; x < screen.width; ++x) pictures.push_back(player.pixel(x, y));
        }
    }
    return pictures;
}

TEST(UpdateModes, ShowTheSamePictures)
{
    constexpr int only_changes = 0, everything = 1;
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        const std::vector<uint8_t> movie = BusyMovie(seed).finish();
        const ScreenSize screen = seed % 2 ? ScreenSize{kWidth, kHeight} : ScreenSize{150, 90};
        const std::vector<Pixel> partial = play(movie, screen, only_changes);
        const std::vector<Pixel> whole = play(movie, screen, everything);
        for (size_t i = 0; i < whole.size(); ++i) {
            const int place = int(i) % (screen.width * screen.height);
            ASSERT_TRUE(is_near(partial[i], whole[i], 0))
                << "movie " << seed << ", tick " << int(i) / (screen.width * screen.height)
                << ", at " << place % screen.width << ", " << place / screen.width << ": "
                << partial[i] << " in place of " << whole[i];
        }
    }
}

}  // namespace
