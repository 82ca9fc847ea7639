// What a moving stage costs, on a screen of 480 x 800 pixels. Each tick ends when GL has done its
// work.

#include <benchmark/benchmark.h>

#include <string>

#include "authoring/writers/movies/movie_writer.h"
#include "content/library/resource_cache.h"
#include "content/shapes/shape_object.h"
#include "display/render/update_walk.h"
#include "display/script_ops/drawing_api.h"
#include "gl_calls.h"
#include "ratio.h"
#include "support/bare_drawing.h"
#include "support/players/picture_stage.h"

namespace {

constexpr int kWidth = 480, kHeight = 800;

void tick(PictureStage& stage, int count)
{
    for (int i = 0; i < count; ++i) {
        // Asks for the whole stage each time, so the cost does not depend on how much has changed
        // since the last tick.
        stage.pool().dirty.full_redraw = true;
        stage.show();
        ovgFinish();
    }
}

// One stage holds the clips `work` and `against`. Each turn shows one of them, which scripts know
// as `shown`.
void compare_clips(benchmark::State& state, PictureStage& stage, double goal)
{
    const auto ticks_of = [&](const std::string& clip) {
        // The name is copied because the returned function outlives the argument, while the stage
        // is shared by reference.
        return [&stage, clip] {
            // Both clips are hidden before one is shown, so whichever side ran last leaves nothing
            // behind on the screen.
            stage.player().run("work._visible = against._visible = false; shown = " + clip +
                               "; shown._visible = true;");
            tick(stage, 10);
        };
    };
    compare(state, {ticks_of("work"), ticks_of("against"), goal});
}

void moving_shapes(benchmark::State& state)
{
    MovieWriter movie({.width = kWidth, .height = kHeight});
    const int shape = movie.define_shape({{.fill = 0x3060C0, .outlines = {circle(0, 0, 8)}}});
    const int mover = movie.define_sprite([=](TimelineWriter& timeline) {
        for (int frame = 0; frame < 20; ++frame) {
            // Only the first frame names a character. The others pass 0 and move the one already
            // at depth 1, from x = 0 to 38.
            timeline.place({.character = frame == 0 ? shape : 0, .depth = 1, .x = 2.0 * frame});
            timeline.show_frame();
        }
    });
    std::vector<BarePlace> places;
    for (int i = 0; i < 500; ++i) {
        // 20 columns and 25 rows, with whole-number division for the row: i = 45 lies at x = 10 +
        // 5 * 22 = 120 and y = 20 + 2 * 30 = 80.
        const BarePlace place =
            places.emplace_back(float(10 + i % 20 * 22), float(20 + i / 20 * 30));
        movie.place({.character = mover, .depth = i + 1, .x = place.x, .y = place.y});
    }
    movie.show_frame();
    PictureStage stage(movie.finish(), kWidth, kHeight);
    // Comes before the count, so that objects made on first showing do not add calls to it.
    tick(stage, 2);

    const int64_t calls_before = gl_calls();
    tick(stage, 1);
    report_figure(state, "GL calls a shape",
                  double((gl_calls() - calls_before) / std::ssize(places)), 4);

    // Goes from the root level to the first mover and on to the circle in it, so the baseline
    // fills the very path that the player uses.
    const ShapeObject& drawn = *stage.pool().level0->first_child->first_child->render_object;
    const Shared<VectorPath> path = drawn.sub_shapes[0].fill_paths.entries[0].path;
    const auto bare = [&] {
        // Five drawings, each with its own finish, to match the five ticks on the other side.
        for (int i = 0; i < 5; ++i) {
            clear_and_fill_bare(path->get(), places);
            ovgFinish();
        }
    };
    compare(state, {[&] { tick(stage, 5); }, bare, 1.1});
}
RATIO_BENCHMARK(moving_shapes);

void moving_masks(benchmark::State& state)
{
    const bool are_round = state.range(0);
    PictureStage stage(kWidth, kHeight);
    // The step changes its sign in each frame, so the clips swing by 3 pixels and stay on the
    // screen however many ticks run. Only the shown side moves.
    stage.show(std::string("round = ") + (are_round ? "true" : "false") + R"(;
        createEmptyMovieClip("work", 1); createEmptyMovieClip("against", 2);
        for (var i = 0; i < 40; i++) {
            var x = i % 5 * 90, y = int(i / 5) * 90;
            box(against, "c" + i, RED, x, y, 50, 50);
            var clip = box(work, "c" + i, RED, x, y, 50, 50);
            clip.setMask(round ? disc(clip, "m", 0, 25, 25, 20) : box(clip, "m", 0, 5, 5, 40, 40));
        }
        step = 3;
        onEnterFrame = function() {
            step = -step;
            for (var i = 0; i < 40; i++) shown["c" + i]._x += step;
        };)");
    // A round mask may cost ten times as much as no mask, an upright rectangle only half as much
    // again.
    compare_clips(state, stage, are_round ? 10 : 1.5);
    if (!are_round) return;

    // The comparison may have ended with the other clip, so the masked one is chosen again for the
    // figures.
    stage.player().run("work._visible = true; shown = work;");
    // The turns above have already drawn these masks, so ten more ticks should find all the
    // framebuffers they need.
    const int64_t before = gl_calls("glGenFramebuffers");
    tick(stage, 10);
    report_figure(state, "new framebuffers", double(gl_calls("glGenFramebuffers") - before), 0);
    // One screen is 4 * 480 * 800 = 1,536,000 bytes, so the goal of 4 allows 6,144,000.
    report_figure(state, "screens of memory", stage.pool().cache.vmemory / (4.0 * kWidth * kHeight),
                  4);
}
RATIO_BENCHMARK(moving_masks)->ArgName("round")->Arg(0)->Arg(1);

// Both lists are equally long.
void masked_scrolling(benchmark::State& state)
{
    MovieWriter movie({.width = kWidth, .height = kHeight});
    const int line =
        movie.define_shape({{.fill = 0xFF0000, .outlines = {rectangle(40, 0, 400, 3)}}});
    const auto list_of = [&](int count) {
        return movie.define_sprite([=](TimelineWriter& frames) {
            for (int i = 0; i < count; ++i) {
                // The first line is at 0 and the last at 1996 for any count above 1: 500 lines are
                // 4 apart, 5 lines are 499 apart. A count of 1 would divide by zero.
                frames.place({.character = line, .depth = i + 1, .y = i * 1996.0 / (count - 1)});
            }
            frames.show_frame();
        });
    };
    movie.place({.character = list_of(500), .depth = 1, .name = "work"});
    movie.place({.character = list_of(5), .depth = 2, .name = "against"});
    movie.show_frame();
    PictureStage stage(movie.finish(), kWidth, kHeight);
    stage.show();
    // Both lists are cached as bitmaps and masked alike, so scrolling should cost the same whether
    // 500 or 5 lines went into the bitmap.
    stage.show(R"(work.cacheAsBitmap = against.cacheAsBitmap = true;
                  work.setMask(box(this, "m1", 0, 40, 100, 400, 600));
                  against.setMask(box(this, "m2", 0, 40, 100, 400, 600));
                  onEnterFrame = function() { shown._y -= 3; };)");
    compare_clips(state, stage, 1.2);
}
RATIO_BENCHMARK(masked_scrolling);

void wide_lines(benchmark::State& state)
{
    const VectorCanvas canvas(kWidth, kHeight);
    // Either a single slanting line or the four sides of an upright square.
    const VGHandle path = canvas.path(state.range(0) ? "M 100 100 L 380 380"
                                                     : "M 100 100 L 380 100 L 380 380 L 100 380 Z");
    const VGHandle black = canvas.color(0x000000FF);
    const auto often = [](auto draw) {
        return [draw] {
            // One finish follows all hundred strokes, so waiting for GL weighs little on each of
            // them.
            for (int i = 0; i < 100; ++i) draw();
            ovgFinish();
        };
    };
    compare(state, {often([&] { canvas.stroke(path, black, 2); }),
                    often([&] { stroke_bare(path, 2); }), 1.2});
}
RATIO_BENCHMARK(wide_lines)->ArgName("diagonal")->Arg(0)->Arg(1);

// The other drawings come and go between the turns, which is not measured.
void growing_drawing(benchmark::State& state)
{
    PictureStage stage(kWidth, kHeight);
    const auto time_beside = [&](int others) {
        // A new `all` at depth 1 takes the place of the one before, with all its children, so
        // every measurement starts with an empty pen.
        stage.show("createEmptyMovieClip('all', 1); others = " + std::to_string(others) + R"(;
                    pen = all.createEmptyMovieClip("pen", 0); pen.lineStyle(2);
                    for (var i = 0; i < others; i++) disc(all, "c" + i, RED, i % 20 * 24, i / 20 * 50, 10);)");
        ActorPool& pool = stage.pool();
        // Has to be looked up after the script has run, since the pen of an earlier turn is gone.
        Actor& pen = stage.clip("pen");
        return processor_time_of([&] {
            for (int i = 0; i < 300; ++i) {
                // The remainder is taken before the scaling: i = 11 gives 407 % 400 = 7 and so x =
                // 224, with y = 704. The 300 lines jump from side to side on their way down.
                q5_vgRenderLineTo(*pool.vgi, pen, {i * 37 % 400 * 32, i * 2 * 32});
                // Runs after every single line, so a walk that rebuilt the unchanged discs as well
                // would show up 300 times.
                q5_actorPoolMakeAllRenderingObject(pool, *pool.root);
            }
        });
    };
    double beside = 1, alone = 1;
    for (auto _ : state) {
        beside = std::min(beside, time_beside(200));
        alone = std::min(alone, time_beside(0));
    }
    report_ratio(state, beside, alone, 1.2);
}
RATIO_BENCHMARK(growing_drawing);

}  // namespace
