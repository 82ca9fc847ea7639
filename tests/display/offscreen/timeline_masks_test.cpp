// Clip depths, seen as pixels.

#include <gtest/gtest.h>

#include "authoring/writers/movies/morph_writer.h"
#include "authoring/writers/movies/movie_writer.h"
#include "authoring/writers/movies/text_writer.h"
#include "content/library/resource_cache.h"
#include "display/render/draw_walk.h"
#include "display/render/update_walk.h"
#include "display/tree/actor_pool.h"
#include "script/script_engine.h"
#include "support/pixel_assertion.h"
#include "support/players/quiet_player.h"
#include "support/vector_canvas.h"

namespace {

constexpr int32_t kPixel = kUnitsPerPixel;

class Masks : public testing::Test {
protected:
    // Plays the next frame and draws what has changed.
    void show(QuietPlayer& player)
    {
        VgI& vgi = bridge_of(player.engine());
        ActorPool& pool = *vgi.actor_pool;
        if (pool.renderer.width == 0) {
            vgi.cache->parser = vgi.parser;
            pool.kernel.player->update_mode = UpdateMode::partial;
            pool.screen_rect = &screen;
            pool.renderer.width = pool.renderer.height = 100;
            pool.root->background_colour = 0xFFFFFF;
            pool.root->background_alpha = 255;
            q5_actorPoolFitScreen(pool);
        }
        player.tick();
        EXPECT_EQ(q5_actorPoolMakeAllRenderingObject(pool, *pool.root), 0);
        EXPECT_EQ(q5_actorPoolDraw(pool, true), 0);
        pool.dirty.clear();
    }

    void expect(int32_t x, int32_t y, const Pixel& color) const
    {
        EXPECT_TRUE(shows(canvas.at(x, y), color)) << "at " << x << ", " << y;
    }

    const VectorCanvas canvas{100, 100};
    const vsrect2 screen = {0, 0, 100 * kPixel, 100 * kPixel};
};

int box(MovieWriter& movie, uint32_t color, double x, double y, double width, double height)
{
    return movie.define_shape({{.fill = color, .outlines = {rectangle(x, y, width, height)}}});
}

}  // namespace

TEST_F(Masks, ShowWhatTheyCoverUpToTheirClipDepth)
{
    MovieWriter movie({.width = 100, .height = 100});
    const int mask = box(movie, 0, 10, 10, 30, 80);
    const int red = box(movie, 0xFF0000, 0, 0, 100, 40);
    const int green = box(movie, 0x00FF00, 0, 40, 100, 20);
    const int blue = box(movie, 0x0000FF, 0, 60, 100, 40);
    movie.place({.character = mask, .depth = 2, .clip_depth = 4});
    movie.place({.character = red, .depth = 1});
    movie.place({.character = green, .depth = 4});
    movie.place({.character = blue, .depth = 5});
    movie.show_frame();
    movie.place({.depth = 2, .x = 50});
    movie.show_frame();
    movie.remove(2);
    movie.show_frame();
    QuietPlayer player(movie.finish());

    show(player);
    expect(90, 20, kRed);  // below the mask
    expect(20, 50, kGreen);
    expect(90, 50, kWhite);
    expect(90, 80, kBlue);  // above its clip depth

    show(player);
    expect(20, 50, kWhite);
    expect(70, 50, kGreen);

    show(player);
    expect(20, 50, kGreen);
    expect(95, 50, kGreen);
}

TEST_F(Masks, InsideMasksShowWhatBothCover)
{
    MovieWriter movie({.width = 100, .height = 100});
    const int outer = box(movie, 0, 0, 0, 50, 100);
    const int inner = box(movie, 0, 0, 0, 100, 50);
    const int red = box(movie, 0xFF0000, 0, 0, 100, 100);
    const int clip = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = inner, .depth = 1, .clip_depth = 2});
        frames.place({.character = red, .depth = 2});
        frames.show_frame();
    });
    movie.place({.character = outer, .depth = 1, .clip_depth = 2});
    movie.place({.character = clip, .depth = 2});
    movie.show_frame();
    QuietPlayer player(movie.finish());
    show(player);
    expect(25, 25, kRed);
    expect(75, 25, kWhite);
    expect(25, 75, kWhite);
    expect(75, 75, kWhite);
}

TEST_F(Masks, OfMovingClipsFollowThem)
{
    MovieWriter movie({.width = 100, .height = 100});
    const int shape = box(movie, 0, 0, 0, 20, 20);
    const int red = box(movie, 0xFF0000, 0, 0, 100, 100);
    const int mask = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = shape, .depth = 1});
        frames.show_frame();
        frames.place({.depth = 1, .x = 60});
        frames.show_frame();
        frames.remove(1);
        frames.show_frame();
    });
    movie.place({.character = mask, .depth = 1, .clip_depth = 2});
    movie.place({.character = red, .depth = 2});
    movie.show_frame();
    QuietPlayer player(movie.finish());
    show(player);
    expect(10, 10, kRed);
    expect(70, 10, kWhite);
    show(player);
    expect(10, 10, kWhite);
    expect(70, 10, kRed);
    show(player);  // an empty mask hides all
    expect(10, 10, kWhite);
    expect(70, 10, kWhite);
}

TEST_F(Masks, AreMadeOfMorphsAndTextsToo)
{
    MovieWriter movie({.width = 100, .height = 100});
    const ShapePart start = filled({.color = 0}, rectangle(0, 0, 20, 20));
    const int morph = define_morph(movie, start, filled({.color = 0}, rectangle(0, 0, 40, 20)));
    const int font = define_font(movie, {.glyphs = {{'a', {rectangle(0, -1, 1, 1)}}}});
    const int text = define_text(
        movie, {.runs = {{.font = font, .size = 20, .color = 0, .y = 20, .glyphs = {{0}}}}});
    const int red = box(movie, 0xFF0000, 0, 0, 100, 100);
    const int mask = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = morph, .depth = 1});
        frames.place({.character = text, .depth = 2, .x = 60});
        frames.show_frame();
        frames.place({.depth = 1, .ratio = 65535});
        frames.show_frame();
    });
    movie.place({.character = mask, .depth = 1, .clip_depth = 2});
    movie.place({.character = red, .depth = 2});
    movie.show_frame();
    QuietPlayer player(movie.finish());
    show(player);
    expect(10, 10, kRed);
    expect(30, 10, kWhite);
    expect(70, 10, kRed);
    expect(90, 10, kWhite);
    show(player);
    expect(30, 10, kRed);
    expect(50, 10, kWhite);
}

TEST_F(Masks, TakeNoMoreMemoryThanThereIs)
{
    constexpr int masks = 1800;  // 72 MB, if all were kept
    MovieWriter movie({.width = 100, .height = 100});
    const int shape = box(movie, 0, 0, 0, 20, 20);
    const int red = box(movie, 0xFF0000, 0, 0, 100, 100);
    for (int i = 1; i < masks; ++i) {
        movie.place({.character = shape, .depth = 2 * i, .clip_depth = 2 * i + 1});
    }
    movie.place({.character = shape, .depth = 2 * masks, .x = 50, .clip_depth = 2 * masks + 1});
    movie.place({.character = red, .depth = 2 * masks + 1});
    movie.show_frame();
    QuietPlayer player(movie.finish());
    show(player);
    EXPECT_LE(bridge_of(player.engine()).cache->vmemory, (64u << 20) + 100 * 100 * 4);
    expect(60, 10, kRed);
    expect(10, 10, kWhite);
}

TEST_F(Masks, ChangeWithWhatIsVisibleOfThem)
{
    MovieWriter movie({.width = 100, .height = 100});
    const int shape = box(movie, 0, 0, 0, 20, 20);
    const int red = box(movie, 0xFF0000, 0, 0, 100, 100);
    const int part = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = shape, .depth = 1});
        frames.show_frame();
    });
    const int mask = movie.define_sprite([&](TimelineWriter& frames) {
        frames.place({.character = part, .depth = 1, .name = "left"});
        frames.place({.character = part, .depth = 2, .x = 50, .name = "right"});
        frames.show_frame();
    });
    movie.place({.character = mask, .depth = 1, .name = "mask", .clip_depth = 2});
    movie.place({.character = red, .depth = 2});
    movie.show_frame();
    QuietPlayer player(movie.finish());
    show(player);
    expect(10, 10, kRed);
    expect(60, 10, kRed);
    player.run("mask.left._visible = false;");
    show(player);
    expect(10, 10, kWhite);
    expect(60, 10, kRed);
    player.run("mask._visible = false;");  // no mask any more
    show(player);
    expect(10, 10, kRed);
    expect(90, 90, kRed);
}
