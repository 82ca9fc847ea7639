#include "content/tags/tag_parser.h"

#include <gtest/gtest.h>

#include "content/bare_movie.h"
#include "content/shapes/shape_object.h"
#include "content/tags/record_readers.h"
#include "support/hostile/damaged_bytes.h"
#include "support/hostile/failing_memory.h"

namespace {

using TagParserTest = WithVectorContext;

// A tag with a long length, and what follows it.
std::vector<uint8_t> tag(int code, std::vector<uint8_t> body,
                         const std::vector<uint8_t>& following = {})
{
    const auto size = uint32_t(body.size());
    const std::vector<uint8_t> head = {uint8_t(code << 6 | 63), uint8_t(code >> 2),
                                       uint8_t(size),           uint8_t(size >> 8),
                                       uint8_t(size >> 16),     uint8_t(size >> 24)};
    body.insert(body.begin(), head.begin(), head.end());
    body.insert(body.end(), following.begin(), following.end());
    return body;
}

TEST_F(TagParserTest, ShapesAreReadWhenSomebodyAsks)
{
    MovieWriter writer;
    const int square = writer.define_shape(
        {{.fill = 0x102030, .line_width = 2, .outlines = {rectangle(5, 10, 20, 40)}}});
    writer.show_frame();
    BareMovie movie(writer);
    EXPECT_EQ(movie.read_frame(), 1);

    const auto id = uint16_t(square);
    EXPECT_FALSE(q5_cacheCheckResource(*movie.cache, id, 0));
    EXPECT_EQ(q5_cacheGetResourceType(*movie.cache, id, 0), ActorTypeCode::shape3);
    EXPECT_GE(q5_cacheGetResourceIndex(*movie.cache, id, 0)->bounds.x2, 25 * 32);

    const int64_t position = q5a_cisGetCurPos(movie.stream());
    const auto shape = q5_cacheGetResource<ShapeObject>(*movie.cache, id, 0);
    ASSERT_TRUE(shape);
    ASSERT_EQ(shape->sub_shapes.size(), 1u);
    const auto& styles = shape->sub_shapes[0].styles;
    ASSERT_EQ(styles.size(), 2u);
    EXPECT_EQ(std::get<SolidFill>(styles[0].look).colour, 0x102030u);
    EXPECT_EQ(std::get<StrokeLook>(styles[1].look).width, 2);

    EXPECT_FALSE(q5_cacheGetResource<SpritePayload>(*movie.cache, id, 0));
    for (const uint16_t unknown : {0, 99, 0xC001, 0xFFFF}) {
        EXPECT_FALSE(q5_cacheGetResource(*movie.cache, unknown, 0)) << unknown;
    }
    EXPECT_EQ(q5a_cisGetCurPos(movie.stream()), position);
    EXPECT_FALSE(movie.parser.load_now);
}

TEST_F(TagParserTest, CompactionKeepsWhatIsHeldOrShown)
{
    MovieWriter writer;
    const std::vector<ShapeArea> square = {{.fill = 1, .outlines = {rectangle(0, 0, 9, 9)}}};
    const auto held = uint16_t(writer.define_shape(square));
    const auto shown = uint16_t(writer.define_shape(square));
    const auto idle = uint16_t(writer.define_shape(square));
    writer.show_frame();
    BareMovie movie(writer);
    ResourceCache& cache = *movie.cache;
    movie.read_frame();

    const auto reference = q5_cacheGetResource(cache, held, 0);
    for (const uint16_t id : {shown, idle}) ASSERT_TRUE(q5_cacheGetResource(cache, id, 0));
    Actor& actor = q5_actorPool_Util_CreateActor(movie.pool, ActorTypeCode::shape3);
    actor.character_id = shown;
    movie.pool.root->first_child = movie.pool.root->last_child = &actor;
    actor.parent = movie.pool.root;

    q5_cacheCompact(cache);
    EXPECT_TRUE(q5_cacheCheckResource(cache, held, 0));
    EXPECT_TRUE(q5_cacheCheckResource(cache, shown, 0));
    EXPECT_FALSE(q5_cacheCheckResource(cache, idle, 0));
    EXPECT_TRUE(q5_cacheGetResource<ShapeObject>(cache, idle, 0)) << "read again";
}

TEST_F(TagParserTest, SpritesReadTheirOwnTags)
{
    MovieWriter writer;
    const auto sprite = uint16_t(writer.define_sprite([](TimelineWriter& timeline) {
        timeline.label("Start");
        timeline.show_frame(2);
        timeline.label("End");
        timeline.show_frame();
    }));
    writer.show_frame();
    BareMovie movie(writer);
    movie.read_frame();

    const auto timeline = q5_cacheGetResource<SpritePayload>(*movie.cache, sprite, 0);
    ASSERT_TRUE(timeline);
    EXPECT_EQ(timeline->frame_count, 3u);
    q5_parserReadAllLabels(movie.parser, *timeline->stream, sprite, 0, 0);
    EXPECT_EQ(q5_cacheGetFrameNo(*movie.cache, sprite, 0, "start"), 0);
    EXPECT_EQ(q5_cacheGetFrameNo(*movie.cache, sprite, 0, "END"), 2);
    EXPECT_EQ(q5_cacheGetFrameNo(*movie.cache, sprite, 0, "middle"), -1);
    EXPECT_EQ(q5a_cisGetCurPos(*timeline->stream), 0);
}

// A PlaceObject2 with character, ratio and name.
std::vector<uint8_t> place_instance(uint8_t character, uint8_t depth, std::string_view name)
{
    std::vector<uint8_t> body = {2 | 16 | 32, depth, 0, character, 0, 5, 0};
    body.insert(body.end(), name.begin(), name.end());
    body.push_back(0);
    return tag(26, body);
}

TEST_F(TagParserTest, RemovedAndPlacedAgainMeansStaying)
{
    const struct {
        const char* name;
        bool stays;
    } cases[] = {{"boat", true}, {"Boat", false}};
    for (const auto& c : cases) {
        MovieWriter writer;
        const auto boat =
            uint8_t(writer.define_sprite([](TimelineWriter& it) { it.show_frame(); }));
        std::vector<uint8_t> bytes = writer.bytes();
        const auto add = [&](const std::vector<uint8_t>& more) {
            bytes.insert(bytes.end(), more.begin(), more.end());
        };
        const std::vector<uint8_t> show_frame = {0x40, 0};
        add(place_instance(boat, 1, "boat"));
        add(place_instance(boat, 3, "pier"));
        add(show_frame);
        add(tag(28, {1, 0}));
        add(place_instance(boat, 2, "another"));
        add(place_instance(boat, 1, c.name));
        add(tag(28, {3, 0}));
        add(place_instance(boat, 3, "pier"));
        add(show_frame);

        BareMovie movie(bytes);
        ASSERT_EQ(movie.read_frame(), 1);
        const ActorRef first = find_child_at(*movie.pool.root, 1);
        const ActorRef pier = find_child_at(*movie.pool.root, 3);
        ASSERT_TRUE(first.get());
        ASSERT_EQ(movie.read_frame(), 1);
        EXPECT_EQ(pier, ActorRef(find_child_at(*movie.pool.root, 3)));
        const ActorRef now = find_child_at(*movie.pool.root, 1);
        EXPECT_EQ(first == now, c.stays);
        EXPECT_EQ(now.get()->name, c.name);
    }
}

TEST_F(TagParserTest, LengthsAndIdsFromContentAreNotTrusted)
{
    const struct {
        const char* what;
        std::vector<uint8_t> bytes;
        int32_t result;
    } cases[] = {
        {"an unknown tag", tag(500, {1, 2, 3}), 1},
        {"a tag longer than the movie", {0xFF, 0x00, 0xFF, 0xFF, 0xFF, 0xFF, 1}, 1},
        {"a sprite without a frame count", tag(39, {5}, {0, 0, 0, 0}), kMalformedData},
        {"a shape with the id 0", tag(2, {0, 0, 0}), 1},
        {"a shape that ends in its bounds", tag(2, {7, 0, 0xF8}, {0, 0, 0, 0}), 1},
        {"a script inside an empty tag", tag(12, {}), 1},
    };
    for (const auto& c : cases) {
        BareMovie movie(c.bytes);
        EXPECT_EQ(movie.read_frame(), c.result) << c.what;
    }

    const std::vector<uint8_t> shapes_beyond_their_tags[] = {
        tag(2, {7, 0, 0, 1, 0, 0x00, 0x11, 0x22}, {0, 0, 0, 0}),  // ends in a style
        tag(2, {7, 0, 0, 0, 0, 0}, {0, 0, 0, 0}),                 // ends before the last record
    };
    for (const std::vector<uint8_t>& bytes : shapes_beyond_their_tags) {
        BareMovie movie(bytes);
        EXPECT_EQ(movie.read_frame(), 1);
        EXPECT_FALSE(q5_cacheGetResource(*movie.cache, 7, 0));
    }
}

TEST_F(TagParserTest, NothingIsReadBehindTheEndTag)
{
    std::vector<uint8_t> bytes = tag(2, {7, 0, 0, 0, 0, 0, 0});
    bytes.insert(bytes.begin(), {0, 0});
    BareMovie movie(bytes);
    for (int frame = 0; frame < 3; ++frame) EXPECT_EQ(movie.read_frame(), 1);
    EXPECT_EQ(q5_cacheGetResourceType(*movie.cache, 7, 0), ActorTypeCode::none);
}

TEST_F(TagParserTest, ExportedCharactersAreFoundByName)
{
    const std::vector<uint8_t> bytes = tag(56, {3, 0, 9, 0, 'a', 0, 5, 0, 'b', 0, 3, 0, 'A', 0},
                                           tag(56, {2, 0, 5, 0, 'c', 0, 2, 0, 'b', 0}));
    BareMovie movie(bytes);
    movie.read_frame();
    const ResourceCache& cache = *movie.cache;
    EXPECT_EQ(q5_cacheFindAsset(cache, "A", 0), 9) << "the first of two";
    EXPECT_EQ(q5_cacheFindAsset(cache, "b", 0), 5);
    EXPECT_EQ(q5_cacheFindAsset(cache, "d", 0), 0);
    EXPECT_EQ(*q5_cacheFindAssetByResID(cache, 5, 0), "b") << "keeps its first name";
    EXPECT_EQ(*q5_cacheFindAssetByResID(cache, 3, 0), "A");
    EXPECT_FALSE(q5_cacheFindAssetByResID(cache, 1, 0));
}

TEST_F(TagParserTest, MemoryMayEndAnywhere)
{
    MovieWriter writer;
    const int square = writer.define_shape({{.fill = 1, .outlines = {rectangle(0, 0, 9, 9)}}});
    writer.define_sprite([&](TimelineWriter& timeline) {
        timeline.label("a label that takes a block of its own");
        timeline.show_frame();
    });
    writer.show_frame();
    const auto read = [&] {
        BareMovie movie(writer);
        if (movie.read_frame() == kOutOfMemory) throw std::bad_alloc();
        q5_cacheGetResource(*movie.cache, uint16_t(square), 0);
    };
    read();  // the vector library keeps the room for its first path
    with_each_allocation_failing(read);
}

TEST_F(TagParserTest, DamagedMoviesEnd)
{
    MovieWriter writer;
    const int square = writer.define_shape(
        {{.fill = 1, .line_width = 1, .outlines = {rectangle(0, 0, 9, 9), circle(4, 4, 3)}}});
    const int sprite = writer.define_sprite([&](TimelineWriter& timeline) {
        timeline.place({.character = square, .name = "inner"});
        timeline.show_frame();
    });
    writer.place({.character = sprite, .name = "outer", .alpha = 0.5});
    writer.place({.character = square, .depth = 2, .clip_depth = 5});
    writer.show_frame();
    writer.remove(1);
    writer.place({.character = sprite, .name = "outer"});
    writer.label("end");
    writer.show_frame();

    read_damaged(writer.bytes(), [](std::span<const uint8_t> bytes) {
        BareMovie movie(bytes);
        for (int frame = 0; frame < 3; ++frame) movie.read_frame();
        for (uint16_t id = 0; id < 10; ++id) q5_cacheGetResource(*movie.cache, id, 0);
        q5_cacheCompact(*movie.cache);
    });
}

}  // namespace
