// Texts and fields, each held against work that cannot be spared or that is known to be fast.

#include <GLES2/gl2.h>

#include <string>

#include "authoring/writers/movies/text_writer.h"
#include "content/characters/edit_text_payload.h"
#include "display/render/draw_walk.h"
#include "display/render/update_walk.h"
#include "display/text_fields/field_life.h"
#include "display/tree/actor_pool.h"
#include "host/device.h"
#include "ratio.h"
#include "support/cell_font.h"
#include "support/players/movie_player.h"
#include "text/device/field_layout.h"

namespace {

// Builds small movies in memory, plays them on one phone-sized screen and compares the processor
// time of text work with a baseline. Three benchmarks make two movies that differ in one respect,
// such as fields against shapes, and give both to compare_ticks, which launches a player for each
// in turn. The other two keep one player alive and hand a pair of closures to compare. They reach
// the kernel and the actors through device().player, so a MoviePlayer has to exist before these
// are touched.
constexpr ScreenSize kPhone{480, 800};

using Movie = std::vector<uint8_t>;

// Only one player lives at a time, so each movie is launched anew for its turn.
void compare_ticks(benchmark::State& state, const Movie& work, const Movie& against, int ticks,
                   double goal)
{
    // The first run of ticks is not timed, so launching and first drawings stay out of the figure.
    // The player ends with the lambda, before the other movie is launched.
    const auto time_of = [&](const Movie& movie) {
        MoviePlayer player(movie, kPhone);
        player.tick(ticks);
        return processor_time_of([&] { player.tick(ticks); });
    };
    // Disturbances only add time, so the smallest time of each side is the one kept. The start
    // value of 1e9 merely has to lie above a real time.
    double least_work = 1e9, least_against = 1e9;
    // Both sides run in every turn, so a slow spell of the machine does not fall on one side
    // alone.
    for (auto _ : state) {
        least_work = std::min(least_work, time_of(work));
        least_against = std::min(least_against, time_of(against));
    }
    // The ratio is formed once from the two least times, which may come from different turns.
    report_ratio(state, least_work, least_against, goal);
}

// A ring with a bar, moved and scaled.
std::vector<Outline> letter(double x, double size)
{
    // The baseline lies at y = 0 and up is negative. With x = 0 and size = 1 the ring reaches from
    // 0.03 to 0.47 across, and the bar from 0.48 to 0.56, so the two do not touch.
    return {circle(x + 0.25 * size, -0.3 * size, 0.22 * size),
            circle(x + 0.25 * size, -0.3 * size, 0.12 * size),
            rectangle(x + 0.48 * size, -0.75 * size, 0.08 * size, 0.75 * size)};
}

void idle_text_fields(benchmark::State& state)
{
    // Both movies have the same 200 places, 10 to a row. The last row starts at y = 19 * 30 = 570,
    // so everything stays on the 480 by 800 screen and has to be drawn.
    const auto movie_of = [](bool has_fields) {
        MovieWriter movie({.width = 480, .height = 800});
        for (int i = 0; i < 200; ++i) {
            // Odd fields are bound to a variable of their own, such as "v7", and even ones to
            // none, so both kinds of idle field are covered.
            const std::string variable = i % 2 ? "v" + std::to_string(i) : "";
            const int character =
                has_fields
                    ? define_edit_text(movie, {.bounds = {0, 0, 40, 20},
                                               .font = define_font(movie, {}),
                                               .variable = variable,
                                               .text = "text"})
                    : movie.define_shape({{.fill = 0, .outlines = {rectangle(0, 0, 40, 20)}}});
            movie.place(
                {.character = character, .depth = i + 1, .x = i % 10 * 45.0, .y = i / 10 * 30.0});
        }
        movie.script("stop();");
        movie.show_frame();
        return movie.finish();
    };
    compare_ticks(state, movie_of(true), movie_of(false), 100, 1.1);

    // This second run counts instead of timing. The cell font goes in before the ticks, and
    // `calls` is a reference, so the sum is read only after they have run. With a goal of 0 a
    // single call shows as missed.
    MoviePlayer player(movie_of(true), kPhone);
    const CellFontCalls& calls = use_cell_font(device().player->kernel);
    player.tick(100);
    report_figure(state, "host calls", calls.choices + calls.measures + calls.drawings, 0);
}
RATIO_BENCHMARK(idle_text_fields);

// The texts are enlarged by `scale`, as on a screen that is larger than the movie; the shapes have
// that size by themselves.
void moving_static_text(benchmark::State& state, double scale)
{
    constexpr double size = 16;
    const auto movie_of = [&](bool has_texts) {
        MovieWriter movie({.width = 480, .height = 800});
        const int font = define_font(movie, {.glyphs = {{'a', letter(0, 1)}}, .form = 3});
        GlyphRunSource run = {.font = font, .size = size, .color = 0};
        ShapeArea area = {.fill = 0, .outlines = {}};
        // Twenty letters stand 10 units apart. At scale 2 the shape has letters of size 32 at 0,
        // 20, 40 and so on, while the text keeps size 16 and is doubled by its placement. Both
        // cover the same area.
        for (int i = 0; i < 20; ++i) {
            run.glyphs.push_back({0, 10});
            for (const Outline& outline : letter(10 * i * scale, size * scale))
                area.outlines.push_back(outline);
        }
        const int character = has_texts
                                  ? define_text(movie, {.bounds = {0, -12, 200, 12}, .runs = {run}})
                                  : movie.define_shape({area});
        for (int frame = 0; frame < 20; ++frame) {
            for (int i = 0; i < 100; ++i) {
                // Only the first frame names the character. Later frames pass 0 and move what
                // already stands at that depth, one unit to the right per frame, so all 100
                // objects change in each of them.
                movie.place({.character = frame == 0 ? character : 0,
                             .depth = i + 1,
                             .x = i % 2 * 230.0 + frame,
                             .y = 20 + i / 2 * 15.0,
                             .scale_x = has_texts ? scale : 1,
                             .scale_y = has_texts ? scale : 1});
            }
            movie.show_frame();
        }
        return movie.finish();
    };
    // One tick is timed after one that is not, so a turn measures a single step of the movement.
    compare_ticks(state, movie_of(true), movie_of(false), 1, 1.05);
}
BENCHMARK_CAPTURE(moving_static_text, own_size, 1)->Iterations(kTurns);
BENCHMARK_CAPTURE(moving_static_text, enlarged, 2)->Iterations(kTurns);

void korean_glyph_field(benchmark::State& state)
{
    const auto movie_of = [](int glyph_count) {
        MovieWriter movie({.width = 480, .height = 800});
        FontDefinition font = {.form = 3, .has_wide_offsets = true};
        for (int i = 0; i < glyph_count; ++i) font.glyphs.push_back({0xAC00 + i, letter(0, 1)});
        Ucs2String texts[2];
        // The product is taken modulo the glyph count before it is added: i = 2 gives 74, which is
        // 0xAC18 with 50 glyphs and 0xAC4A with 2350. As 37 shares no factor with either count,
        // the thousand characters use 1000 different glyphs of the large font, but just 50 of the
        // small one. Even and odd i go to different texts.
        for (int i = 0; i < 1000; ++i) texts[i % 2] += char16_t(0xAC00 + i * 37 % glyph_count);

        const int flags = EditTextPayload::use_outlines | EditTextPayload::word_wrap;
        movie.place({.character = define_edit_text(movie, {.bounds = {0, 0, 480, 400},
                                                           .flags = flags,
                                                           .font = define_font(movie, font),
                                                           .size = 16,
                                                           .variable = "v"})});
        // The handler swaps the variable between the two texts in every frame, and the field has
        // to follow. stop() holds the movie on its frame while the handler goes on.
        movie.script(std::string("texts = ['" + q5_unicode2utf8(texts[0]) + "', '" +
                                 q5_unicode2utf8(texts[1]) + "'];") +
                     "n = 0; onEnterFrame = function() { v = texts[++n % 2]; }; stop();");
        movie.show_frame();
        return movie.finish();
    };
    // Two ticks make two swaps, so a timed stretch shows each text once.
    compare_ticks(state, movie_of(2350), movie_of(50), 2, 1.2);
}
RATIO_BENCHMARK(korean_glyph_field);

// Through the Java host.
void long_wrapped_text(benchmark::State& state)
{
    // The movie is empty. It is launched only to have a kernel for the layout calls.
    MovieWriter movie;
    movie.show_frame();
    MoviePlayer player(movie.finish(), kPhone);
    // Each word takes eight digits and a space. About 4445 words are needed, and the last number
    // is near 45 million, so none grows to nine digits.
    std::string words;
    // All of one length, so that four times the text has four times the lines.
    for (int i = 0; words.size() < 40000; ++i) words += std::to_string(10000000 + i * 7919) + " ";

    TextFieldState field = q5a_TextField_initialize(true);
    field.word_wrap = true;
    field.bounds = {0, 0, 9600, 9600};
    const auto lay_out = [&](size_t length) {
        q5a_TextField_Render_make_DeviceTextRenderingObject(
            device().player->kernel, field, {}, std::string_view(words).substr(0, length), 8);
    };
    for (int warming = 0; warming < 20; ++warming) lay_out(40000);
    // Four times the text costs 4 when the layout grows in proportion. The goal leaves a tenth
    // more.
    compare(state,
            {.work = [&] { lay_out(40000); }, .against = [&] { lay_out(10000); }, .goal = 4.4});
}
RATIO_BENCHMARK(long_wrapped_text);

// What the field adds to a tick: its new text, the update and the draw.
void counting_field(benchmark::State& state)
{
    constexpr int32_t width = 101, height = 21;
    MovieWriter movie({.width = 480, .height = 800});
    movie.script("this.createTextField('t', 1, 0, 0, 100, 20); t.text = 0; stop();");
    movie.show_frame();
    MoviePlayer player(movie.finish(), kPhone);
    ActorPool& pool = *device().player->player->actor_pool;
    Actor& field = *pool.level0->first_child;
    // Both sides draw from this one counter, so each step has a text not used before. Starting at
    // 100000 gives all numbers six digits up to 999999.
    int number = 100000;

    // These are the steps of a tick done by hand: set the text, bring the rendering objects up to
    // date, draw, and empty the list of changes so that it does not carry over into the next step.
    const auto count = [&] {
        q5a_TextField_Native_set_Text(pool, field, std::to_string(++number));
        q5_actorPoolMakeAllRenderingObject(pool, *pool.root);
        q5_actorPoolDraw(pool, false);
        pool.dirty.clear();
    };
    const VectorImage image(ovgCreateImage(VG_A_8, width, height, VG_IMAGE_QUALITY_NONANTIALIASED));
    std::vector<uint8_t> pixels(width * height);
    const auto count_barely = [&] {
        const Ucs2String text = q5_utf82unicode(std::to_string(++number));
        q5wa_fontGet(device(), 12, 0);
        const TextExtent extent = q5wa_fontMeasureText(device(), text, 4096);
        // The last argument is what remains of a row after the text. A text 40 wide leaves 61, so
        // rows stay 101 bytes apart, as the upload below expects. The text must not be wider than
        // `width`.
        q5wa_fontDrawText(device(), text, pixels, extent.width, extent.height,
                          width - extent.width);
        ovgImageSubData(image.get(), pixels.data(), width, VG_A_8, 0, 0, width, height);
        const int32_t clip[] = {0, 800 - height, width, height};
        // Stored by columns, this maps (x, y) to (x, 800 - y), since the surface counts from the
        // bottom. The field's lower edge, y = 21, lands on 779, which is where the clip begins.
        const float to_surface[] = {1, 0, 0, 0, -1, 0, 0, 800, 1};
        const float colours[20] = {};
        ovgDrawEditTextZKI(image.get(), {0, 0, width, height}, clip, to_surface, colours, false, 1);
    };
    // The returned closure keeps only a reference to `step`, so pass a named lambda that outlives
    // it, never a temporary. One glFinish after 200 steps brings the work of GL into the time
    // without a wait at each step.
    const auto repeated = [](const auto& step) {
        return [&step] {
            for (int i = 0; i < 200; ++i) step();
            glFinish();
        };
    };
    for (int warming = 0; warming < 10; ++warming) repeated(count)();
    compare(state, {.work = repeated(count), .against = repeated(count_barely), .goal = 1.5});
}
RATIO_BENCHMARK(counting_field);

}  // namespace
