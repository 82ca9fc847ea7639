// What the definitions of a movie cost: reading them, keeping them, and passing by them again.

#include <GLES2/gl2.h>

#include <cmath>
#include <random>

#include "authoring/writers/movies/asset_writer.h"
#include "authoring/writers/movies/byte_writer.h"
#include "authoring/writers/movies/morph_writer.h"
#include "authoring/writers/movies/picture_writer.h"
#include "authoring/writers/movies/text_writer.h"
#include "authoring/writers/pictures/jpeg_writer.h"
#include "content/library/resource_cache.h"
#include "content/shapes/morph_blend.h"
#include "content/tags/tag_parser.h"
#include "display/tree/actor_pool.h"
#include "host/device.h"
#include "kernel/player_handle.h"
#include "player/player_operations.h"
#include "ratio.h"
#include "raw_inflate.h"
#include "support/gl_surface.h"
#include "support/players/movie_player.h"
#include "support/players/quiet_player.h"

namespace {

// The surface is a member, so it exists before the constructor's body creates the context, and it
// is destroyed only after the destructor's body has let the context go.
struct VectorContext {
    VectorContext() { vgCreateContextZKI(16, 16); }
    ~VectorContext() { vgDestroyContextZKI(); }
    GLSurface surface{16, 16};
};

// The definitions of a movie that has nothing else.
struct Library {
    // Members are made in the order of their declaration, whatever the order here: the pool needs
    // the handle and the cache, and the parser needs the cache and the pool. Moving a declaration
    // would hand over something that is not made yet.
    explicit Library(const MovieWriter& movie)
        : cache(q5_cacheCreate(q5a_cisCreateFromMemory(movie.bytes(), 0), "", ContentType::movie, 8,
                               0)),
          pool(handle, *cache),
          parser(q5_parserCreate(*cache, pool))
    {
        // Reads tag after tag until the code is 0, the end tag of a movie. The 1 only lets the
        // loop begin.
        for (uint16_t code = 1; code != 0;)
            q5_parserGetTagNoPayload(*parser, *q5_cacheGetCis(*cache, 0), code);
    }

    // Reads a character from its tag, and lets go of it.
    void read_anew(int id)
    {
        // A missing character would make the benchmark time a failed lookup, so it stops the
        // program instead.
        if (!q5_cacheGetResource(*cache, uint16_t(id), 0)) std::abort();
        // Nothing holds the result beyond the condition above, so the cache can drop it here and
        // the next call has to read the tag again.
        q5_cacheCompact(*cache);
    }

    PlayerHandle handle;
    Owned<ResourceCache> cache;
    ActorPool pool;
    Owned<TagParser> parser;
};

// Count and work are captured by value, so the result may outlive the arguments. What `work`
// itself captured by reference must still live when it is called.
std::function<void()> times(int count, std::function<void()> work)
{
    return [=] {
        for (int i = 0; i < count; ++i) work();
    };
}

// ---- Pictures

constexpr int kSide = 1024;

// Soft shapes with a little noise, as bytes of `channels` a pixel.
Bytes photograph(int channels)
{
    std::mt19937 random(3);
    Bytes samples;
    for (int y = 0; y < kSide; ++y) {
        // `x` counts samples, not pixels: with 4 channels, x = 9 is channel 1 of pixel 2. Each
        // channel has a wave of its own frequency.
        for (int x = 0; x < kSide * channels; ++x) {
            const double wave =
                std::sin(x / channels * 0.01 * (x % channels + 1)) * std::cos(y * 0.013);
            // The values stay between 28 and 231, so the cast to a byte never wraps. The seed is
            // fixed, so each run gets the same picture.
            samples.push_back(uint8_t(128 + 100 * wave + random() % 4));
        }
    }
    return samples;
}

void bare_upload(const Bytes& pixels, GLenum format)
{
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    // Rows of 3 bytes a pixel take 3072 bytes, a multiple of 4, so they fit the default row
    // alignment of GL without padding.
    glTexImage2D(GL_TEXTURE_2D, 0, GLint(format), kSide, kSide, 0, format, GL_UNSIGNED_BYTE,
                 pixels.data());
    glDeleteTextures(1, &texture);
}

void picture_tags_lossless(benchmark::State& state)
{
    const VectorContext context;
    const Bytes data = compressed(photograph(4));
    ByteWriter tag;
    // Character 1, then format 5 for 32 bits a pixel, then width and height, low byte first: 0 and
    // 4 make 4 * 256 = 1024.
    tag.append({1, 0, 5, 0, kSide >> 8, 0, kSide >> 8});
    tag.append(data);
    MovieWriter movie;
    movie.tag(36, tag.bytes);
    Library library(movie);
    // The least that any reader must do with the same bytes: inflate them into new memory and hand
    // them to GL.
    const auto with_zlib = [&] {
        Bytes pixels(kSide * kSide * 4);
        inflate_raw(data, pixels);
        bare_upload(pixels, GL_RGBA);
    };
    compare(state, {.work = [&] { library.read_anew(1); }, .against = with_zlib, .goal = 1.0});
}
RATIO_BENCHMARK(picture_tags_lossless);

// With the settings of the engine.
Bytes decode_with_library(const Bytes& data)
{
    jpeg_decompress_struct library;
    jpeg_error_mgr errors;
    library.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&library);
    jpeg_mem_src(&library, data.data(), data.size());
    jpeg_read_header(&library, TRUE);
    // Reading the header sets these fields to their defaults, so they have to be changed after it,
    // and before decompression starts for them to count.
    library.do_fancy_upsampling = FALSE;
    library.dct_method = JDCT_IFAST;
    jpeg_start_decompress(&library);
    Bytes pixels(kSide * kSide * 3);
    // The library advances `output_scanline` by the rows it has delivered, and `row` moves along
    // with it, one at a time.
    for (JSAMPROW row = pixels.data(); library.output_scanline < kSide; row += kSide * 3) {
        jpeg_read_scanlines(&library, &row, 1);
    }
    jpeg_destroy_decompress(&library);
    return pixels;
}

void picture_tags_jpeg(benchmark::State& state)
{
    const VectorContext context;
    // With 2 by 2 sampling the colour planes have a quarter of the samples, so decoding includes
    // scaling them up.
    const Bytes data = write_jpeg({kSide, kSide, JCS_RGB, photograph(3)},
                                  {.horizontal_sampling = 2, .vertical_sampling = 2});
    MovieWriter movie;
    const int picture = define_jpeg(movie, data);
    Library library(movie);
    compare(state, {.work = [&] { library.read_anew(picture); },
                    .against = [&] { bare_upload(decode_with_library(data), GL_RGB); },
                    .goal = 1.15});
}
RATIO_BENCHMARK(picture_tags_jpeg);

int define_dot(MovieWriter& movie)
{
    return movie.define_shape({{.fill = 1, .outlines = {rectangle(0, 0, 5, 5)}}});
}

Bytes still_stage(int side)
{
    MovieWriter movie;
    // These dots are defined but never placed.
    for (int i = 0; i < 5000; ++i) define_dot(movie);
    for (int depth = 1; depth <= 16; ++depth) {
        // 16 pictures of 512 x 512 x 4 bytes make 16 megabytes, and with a side of 128 they make
        // one. Both are shown in squares of the same size, so the stages differ only in the memory
        // behind them.
        const int picture = define_picture(movie, plain_picture(side, side, 0xFF808080));
        const ShapePart part = filled({.picture = picture}, rectangle(0, 0, 9, 9));
        movie.place({.character = movie.define_shape_parts({part}, 3), .depth = depth});
    }
    movie.show_frame();
    return movie.finish();
}

// Only one player lives at a time, so each turn has a new one.
void pictures_on_stage(benchmark::State& state)
{
    const auto quickest_ticks = [](const Bytes& movie) {
        const MoviePlayer player(movie);
        // The ticks reach the player through the global device, not through `player`, which only
        // has to stay alive meanwhile.
        const auto ticks = times(2000, [] { swf_timerProcess(*device().player->player); });
        double best = INFINITY;
        for (int turn = 0; turn < kTurns; ++turn) best = std::min(best, processor_time_of(ticks));
        return best;
    };
    const Bytes with_16_megabytes = still_stage(512), with_one = still_stage(128);
    double work = INFINITY, against = INFINITY;
    for (auto _ : state) {
        work = std::min(work, quickest_ticks(with_16_megabytes));
        against = std::min(against, quickest_ticks(with_one));
    }
    // Sixteen times the picture memory may make a tick at most a tenth slower.
    report_ratio(state, work, against, 1.1);
}
RATIO_BENCHMARK(pictures_on_stage);

// ---- Large libraries

int define_exported_sprite(MovieWriter& movie)
{
    const int sprite = movie.define_sprite([](TimelineWriter& timeline) { timeline.show_frame(); });
    // The number of the character makes each name unique.
    export_assets(movie, {{sprite, "symbol" + std::to_string(sprite)}});
    return sprite;
}

Bytes looping_movie(int sprites)
{
    MovieWriter movie;
    for (int i = 0; i < 2 * sprites; ++i) define_dot(movie);
    for (int i = 0; i < sprites; ++i) define_exported_sprite(movie);
    movie.place({.character = define_dot(movie)});
    // With two frames the movie keeps returning to the first, where all the definitions stand, and
    // has to get past them again. With no sprites the timeline is the same and the library has a
    // single dot.
    movie.show_frame(2);
    return movie.finish();
}

void library_loop(benchmark::State& state)
{
    QuietPlayer large(looping_movie(1000)), small(looping_movie(0));
    // The first tick is left out of the timing, so that what is done only once does not count.
    large.tick();
    small.tick();
    compare(state, {.work = times(4000, [&] { large.tick(); }),
                    .against = times(4000, [&] { small.tick(); }),
                    .goal = 2});
}
RATIO_BENCHMARK(library_loop);

Bytes movie_of_classes(int count)
{
    MovieWriter movie;
    for (int i = 0; i < count; ++i) init_actions(movie, define_exported_sprite(movie), "n++;");
    movie.show_frame();
    return movie.finish();
}

void library_start(benchmark::State& state)
{
    const Bytes large = movie_of_classes(8000), small = movie_of_classes(2000);
    // Four times the classes should take about four times as long, and 4.4 leaves a tenth to
    // spare. A start that searched all earlier classes for each new one would come closer to 16.
    compare(state, {.work = [&] { QuietPlayer(large).tick(); },
                    .against = [&] { QuietPlayer(small).tick(); },
                    .goal = 4.4});
}
RATIO_BENCHMARK(library_start);

// ---- Outlines

// Every other edge is a curve.
Outline star(int edges, double radius)
{
    Outline outline;
    const auto at = [&](double step, double distance) {
        const double angle = step * 2 * M_PI / edges;
        return std::pair(std::cos(angle) * distance, std::sin(angle) * distance);
    };
    // Even points lie at 0.8 of the radius, odd ones at all of it, and the edge to an odd point
    // bends through a control point half a step before it. With 4 edges and radius 0.5, the
    // distances are 0.4, 0.5, 0.4, 0.5, and the edge to the point at 90 degrees bends at 45.
    for (int i = 0; i < edges; ++i) {
        const auto [x, y] = at(i, i % 2 ? radius : radius * 0.8);
        outline.push_back({x, y, i % 2 ? std::optional(at(i - 0.5, radius)) : std::nullopt});
    }
    return outline;
}

void morph_tween(benchmark::State& state)
{
    const VectorContext context;
    MovieWriter movie;
    // Both ends have 200 edges of the same kinds, so each edge has its partner. The plain shape
    // has the radius halfway between them, 100.
    const int morph_id =
        define_morph(movie, filled({1}, star(200, 90)), filled({2}, star(200, 110)));
    const int shape_id = movie.define_shape_parts({filled({1}, star(200, 100))}, 3);
    Library library(movie);
    const auto morph = q5_cacheGetResource<MorphPayload>(*library.cache, uint16_t(morph_id), 0);
    ShapeObject blended;
    uint16_t ratio = 0;
    // 200 steps of 327 reach 65400, so the first turn sweeps almost the whole range of 16 bits.
    // After that the ratio wraps around and the next turn starts at 191.
    compare(state, {.work = times(
                        200, [&] { q5_vgBuildIntermediateShape(*morph, ratio += 327, blended); }),
                    .against = times(200, [&] { library.read_anew(shape_id); }),
                    .goal = 0.8});
}
RATIO_BENCHMARK(morph_tween);

MovieWriter movie_with_font(int edges)
{
    MovieWriter movie;
    // With 2350 glyphs, 16-bit offsets would leave fewer than 28 bytes for each, too few for 100
    // edges.
    define_font(movie, {.glyphs = std::vector(2350, GlyphSource{'a', {star(edges, 0.5)}}),
                        .has_wide_offsets = true});
    return movie;
}

void large_font(benchmark::State& state)
{
    const MovieWriter fine = movie_with_font(100), plain = movie_with_font(4);
    // The fine glyphs have 25 times the edges, yet opening may cost only a tenth more. Reading
    // every outline while passing the tags would break that.
    compare(state, {.work = times(50, [&] { Library opened(fine); }),
                    .against = times(50, [&] { Library opened(plain); }),
                    .goal = 1.1});
}
RATIO_BENCHMARK(large_font);

}  // namespace
