// The library as a whole: every kind of definition in one movie.

#include "authoring/writers/movies/asset_writer.h"
#include "authoring/writers/movies/button_writer.h"
#include "authoring/writers/movies/morph_writer.h"
#include "authoring/writers/movies/picture_writer.h"
#include "authoring/writers/movies/text_writer.h"
#include "authoring/writers/pictures/jpeg_writer.h"
#include "content/bare_movie.h"
#include "content/characters/image_payload.h"
#include "content/shapes/glyph_outlines.h"
#include "content/shapes/morph_blend.h"
#include "content/shapes/style_paints.h"
#include "support/hostile/damaged_bytes.h"
#include "support/hostile/failing_memory.h"

namespace {

using Library = WithVectorContext;

// Later definitions use the ids that earlier ones returned: the picture comes before the shape
// painted with it, the fonts before their texts, the button before its sounds and its export. All
// of it stands before the first show_frame, so a single read_frame goes through every definition.
MovieWriter one_of_each()
{
    MovieWriter writer;
    const int picture = define_picture(writer, plain_picture(3, 2, 5), LosslessForm::indexed);
    define_picture(writer, plain_picture(2, 2, 5));
    define_jpeg_with_alpha(writer, write_jpeg({1, 1, JCS_RGB, Bytes(3)}), {9});
    const ShapePart photo = filled({.picture = picture}, rectangle(0, 0, 5, 5));
    const ShapePart ramp = filled({.gradient = {{0, 1}, {9, 2}}}, circle(5, 5, 4));
    const int shape = writer.define_shape_parts({photo, ramp}, 4);
    writer.place({.character = define_morph(writer, ramp, ramp, 2)});
    for (const int form : {1, 3}) {
        const int font =
            define_font(writer, {.glyphs = {{'a', {rectangle(0, 0, 1, 1)}}}, .form = form});
        define_text(writer, {.runs = {{.font = font, .color = 1, .glyphs = {{0, 5}}}}});
        define_edit_text(writer,
                         {.font = font, .layout = {{}}, .text = "a text with a block of its own"});
    }
    const int sound = define_sound(writer, {.data = {1, 2}});
    const int button =
        define_button(writer, {.looks = {{shape}}, .actions = {{.key = 9, .script = "stop();"}}});
    define_button_colors(writer, button, {1});
    define_button_sounds(writer, button, {{{.sound = sound, .envelope = {1}}}});
    export_assets(writer, {{button, "button"}});
    start_sound(writer, {.sound = sound, .loops = 2});
    sound_stream_head(writer, {.compression = 2});
    for (int block = 0; block < 3; ++block) sound_stream_block(writer, {0, 0, 0, 0, 7});
    writer.show_frame();
    return writer;
}

// As far as the content goes without a player.
void use_all_characters(BareMovie& movie)
{
    // The ids are tried blindly: get() gives nothing for an id that is absent or holds another
    // kind, so new definitions in one_of_each() are covered as long as their ids stay below 16.
    for (uint16_t id = 1; id < 16; ++id) {
        q5_cacheGetResource(*movie.cache, id, 0);
        if (const auto font = movie.get<FontPayload>(id)) glyph_outline(*font, 0);
        if (const auto morph = movie.get<MorphPayload>(id)) {
            ShapeObject shape;
            q5_vgBuildIntermediateShape(*morph, 1000, shape);
            // front() needs at least one sub-shape, so a morph that is in the cache has to yield
            // one even if its definition was damaged.
            q5_actorPoolBuildStyles(shape.sub_shapes.front(), {});
        }
    }
}

TEST_F(Library, MemoryMayEndInAnyDefinition)
{
    const MovieWriter writer = one_of_each();
    const auto read = [&] {
        BareMovie movie(writer);
        const int32_t result = movie.read_frame();
        // The reader reports lack of memory as a code. Thrown as bad_alloc it looks like an
        // allocation that failed elsewhere, and the checks below see only reads that had enough.
        if (result == kOutOfMemory) throw std::bad_alloc();
        EXPECT_EQ(result, 1);
        use_all_characters(movie);
    };
    read();  // the vector library keeps the room for its first objects
    with_each_allocation_failing(read);
}

TEST_F(Library, AnyDefinitionMayBeDamaged)
{
    read_damaged(one_of_each().bytes(), [](std::span<const uint8_t> bytes) {
        BareMovie movie(bytes);
        const int32_t result = movie.read_frame();
        // Out of memory is not accepted here, so a damaged size must not end as a request for too
        // much.
        EXPECT_TRUE(result == 1 || result == kFailure || result == kMalformedData) << result;
        use_all_characters(movie);
        q5_cacheCompact(*movie.cache);
    });
}

TEST_F(Library, MalformedPicturesAreLeftOutAndOddSizesHaveNoImage)
{
    const auto lossless = [](uint8_t format, uint8_t width, size_t stored) {
        // The id 1, the format, then width and height with the low byte first; the height is 1.
        // `stored` counts the zero bytes before compression.
        Bytes body = {1, 0, format, width, 0, 1, 0};
        for (const uint8_t byte : compressed(Bytes(stored))) body.push_back(byte);
        return body;
    };
    // Nothing under the id, a character whose image is empty, or a character with its image.
    enum Outcome { left_out, without_image, whole };
    const struct {
        const char* what;
        int code;
        Bytes body;
        Outcome outcome;
    } cases[] = {
        {"fewer pixels than it says", 20, lossless(5, 2, 4), whole},
        {"more pixels than it says", 20, lossless(5, 2, 9), left_out},
        {"an unknown format", 20, lossless(6, 2, 8), left_out},
        {"15 bits with alpha", 36, lossless(4, 2, 4), left_out},
        {"no width", 36, lossless(5, 0, 0), without_image},
        {"the largest size", 36, {1, 0, 5, 255, 255, 255, 255}, without_image},
        {"JPEG data longer than its tag", 35, {1, 0, 255, 255, 255, 255, 0}, left_out},
    };
    for (const auto& c : cases) {
        MovieWriter writer;
        writer.tag(c.code, c.body);
        writer.show_frame();
        BareMovie movie(writer);
        // A picture that is left out does not stop the frame.
        EXPECT_EQ(movie.read_frame(), 1);
        const auto picture = movie.get<ImagePayload>(1);
        EXPECT_EQ(!picture         ? left_out
                  : picture->image ? whole
                                   : without_image,
                  c.outcome)
            << c.what;
        // Two pixels of four bytes are 8, also where the file stored just 4 of them. A picture
        // without an image, such as one of 65535 by 65535, must not be counted.
        EXPECT_EQ(movie.cache->vmemory, c.outcome == whole ? 8u : 0u) << c.what;
    }
}

TEST_F(Library, ALoopReadsNeitherDefinitionsNorClipActionsAgain)
{
    MovieWriter writer;
    const int sprite =
        writer.define_sprite([](TimelineWriter& timeline) { timeline.show_frame(); });
    const int text = define_text(writer, {});
    // The sprite at depth 1, which stops when it is loaded.
    writer.tag(
        26, {2 | 128, 1, 0, uint8_t(sprite), 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 7, 0, 0,
             0,       0, 0});
    // Little-endian 0xBFFF.
    writer.tag(60, {0xFF, 0xBF});  // a video with the highest id
    writer.show_frame();
    BareMovie movie(writer);
    const auto play_from_start = [&] {
        // Going back to the start of the stream is what a loop does, so the same tags pass the
        // parser again.
        q5a_cisSeek(movie.stream(), 0);
        EXPECT_EQ(movie.read_frame(), 1);
    };

    movie.parser.replay = ReplayMode::call;
    play_from_start();
    // In call mode the definitions are passed over, so the index is still empty; the next pass
    // enters the sprite, the text and the video.
    EXPECT_EQ(q5_cacheGetSizeResourceIndexPool(*movie.cache, 0), 0u);
    movie.parser.replay = ReplayMode::none;
    play_from_start();
    EXPECT_EQ(q5_cacheGetSizeResourceIndexPool(*movie.cache, 0), 3u);
    EXPECT_EQ(q5_cacheGetResourceType(*movie.cache, 0xBFFF, 0), ActorTypeCode::video);
    // Kept for comparison with the actor that the next pass places.
    const ActorRef first = movie.pool.root->first_child;
    const auto actions = first.get()->clip_actions;

    // Nothing on the stage uses the text, so compaction drops it. Reading its definition again
    // would bring it back, which is how the check below can tell that the pass skipped it.
    q5_cacheCompact(*movie.cache);
    play_from_start();
    EXPECT_FALSE(q5_cacheCheckResource(*movie.cache, uint16_t(text), 0));
    EXPECT_NE(first, ActorRef(movie.pool.root->first_child));
    // The sprite is a new actor, yet it has the very same actions object as the first, not a
    // second one read from the tag.
    EXPECT_EQ(movie.pool.root->first_child->clip_actions, actions);
}

TEST_F(Library, WhatIsReplacedByAnUnknownCharacterGoes)
{
    MovieWriter writer;
    writer.place({.character = writer.define_shape({{.fill = 1, .outlines = {circle(5, 5, 5)}}})});
    writer.show_frame();
    // No character has the id 99. The shape at depth 1 goes all the same instead of staying as it
    // was.
    writer.replace(1, 99);
    writer.show_frame();
    BareMovie movie(writer);
    movie.read_frame();
    EXPECT_TRUE(movie.pool.root->first_child);
    movie.read_frame();
    EXPECT_FALSE(movie.pool.root->first_child);
}

TEST_F(Library, JpegTablesLoseOnlyAnEndMarkerAndTheFirstCount)
{
    for (const Bytes& tables : {Bytes{1, 2, 0xFF, 0xD9}, Bytes{1, 2}}) {
        MovieWriter writer;
        define_jpeg_tables(writer, tables);
        // The second tables must have no effect: both rounds expect 1, 2, once with the end marker
        // 0xFF 0xD9 cut off and once with nothing to cut.
        define_jpeg_tables(writer, {3, 4, 5});
        BareMovie movie(writer);
        EXPECT_EQ(movie.read_frame(), 1);
        EXPECT_TRUE(std::ranges::equal(q5_cacheGetJpegTableInfo(*movie.cache, 0), Bytes{1, 2}));
    }
}

TEST_F(Library, FocalGradientsAreRadial)
{
    MovieWriter writer;
    writer.tag(83, {1,    0, 0,    0,   0, 2,        // id, bounds, flags; two fills
                    0x13, 0, 0x41, 128, 1, 2, 3, 4,  // one stop,
                    0x80, 0,                         // and the focal point
                    0,    5, 6,    7,   8,           // a colour
                    0,    0, 0});
    BareMovie movie(writer);
    EXPECT_EQ(movie.read_frame(), 1);
    const Vector<StyleRecord>& styles = movie.get<ShapeObject>(1)->sub_shapes.front().styles;
    const auto& gradient = std::get<GradientFill>(styles[0].look);
    EXPECT_TRUE(gradient.is_radial);
    EXPECT_EQ(gradient.stops.size(), 1u);
    // The second fill shows that the two bytes of the focal point were consumed; otherwise its
    // type and colour would be read from the wrong place. Its alpha, 8, is not part of `colour`.
    EXPECT_EQ(std::get<SolidFill>(styles[1].look).colour, 0x050607u);
}

}  // namespace
