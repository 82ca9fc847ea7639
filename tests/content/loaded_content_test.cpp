// Movies and pictures in pools of their own, and what is imported from them.

#include <filesystem>

#include "authoring/writers/movies/asset_writer.h"
#include "authoring/writers/movies/picture_writer.h"
#include "authoring/writers/movies/text_writer.h"
#include "authoring/writers/pictures/jpeg_writer.h"
#include "authoring/writers/pictures/png_writer.h"
#include "content/bare_movie.h"
#include "content/images/picture_movie.h"
#include "content/library/asset_import.h"
#include "content/library/movie_opener.h"
#include "content/shapes/glyph_outlines.h"
#include "content/shapes/shape_object.h"
#include "display/timeline/timeline.h"
#include "support/hostile/damaged_bytes.h"
#include "support/temporary_folder.h"

namespace {

// An empty movie provides the cache and the actor pool, and its own content is pool 0. Each test
// writes a file, opens it under the next free pool number, from 1 on, and plays it or imports from
// it.
class LoadedContent : public WithVectorContext {
protected:
    // What is open keeps the file that it has.
    const std::string& stored(const Bytes& file)
    {
        // Removing the name first makes write_file create a new file. Writing over the old one
        // would change the bytes under a pool that is still open.
        std::filesystem::remove(path_);
        write_file(path_, file);
        return path_;
    }

    int32_t open(const Bytes& file, std::string_view url = "some.swf")
    {
        return q5_cacheCreateExternalResIdxTable(cache, device(), stored(file), url);
    }

    void close(int32_t pool)
    {
        // After both calls the number is free, and the next open may get it again.
        q5_cacheSetDestroyExternalResIdxTable(cache, uint8_t(pool));
        q5_cacheDestroyExternalResIdxTableList(cache);
    }

    // A clip beside the stage that has played the first frame of a timeline.
    Actor& play(int32_t pool, uint16_t id = kMainTimeline)
    {
        Actor& clip = q5_actorPool_Util_CreateActor(movie.pool, ActorTypeCode::sprite);
        clip.character_id = id;
        clip.pool_index = uint8_t(pool);
        // The clip needs its pool_index before this, as the movie is made from it.
        clip.movie = make_shared_value<StageMovie>(&clip, clip.pool_index);
        // While this scope lives the clip is the parent for what its tags place. It has to be a
        // named object, since a temporary would end before the next line.
        const CurrentParentScope reads_its_tags(movie.pool, &clip);
        EXPECT_EQ(q5_resMovieClipUpdateActorPool(movie.pool, clip), 1);
        return clip;
    }

    int32_t import(const Bytes& file, const Vector<AssetEntry>& assets, const char* url = "lib.swf")
    {
        // The zeros stand for pool 0 and its serial, so the assets go to the bare movie;
        // AnImportThatComesLateDoesNotReachAStranger fills these fields from a pool.
        return q5_LoadImportAssetsEnd(movie.parser, stored(file), {0, 0, url, assets});
    }

    BareMovie movie{std::span<const uint8_t>()};
    // Declared after `movie`, because members are initialised in this order and the cache belongs
    // to it. The same holds for folder_ and path_ below.
    ResourceCache& cache = *movie.cache;

private:
    const TemporaryFolder folder_;
    const std::string path_ = folder_.path / "file";
};

// It has a tag that is malformed, and is long enough for every signature.
Bytes small_movie(const std::string& signature, size_t padding = 0)
{
    MovieWriter writer({.frame_rate = 12.5, .signature = signature});
    writer.tag(23, {99, 0});
    writer.tag(500, Bytes(padding));
    const int ball = writer.define_shape(
        {{.fill = 1, .outlines = {circle(20, 20, 10), circle(25, 20, 3), circle(15, 20, 2)}}});
    writer.place({.character = ball});
    writer.show_frame(3);
    return writer.finish();
}

TEST_F(LoadedContent, MoviesOfAllSignaturesOpenAndPassOverABadTag)
{
    for (const char* signature : {"FWS", "CWS", "KTU", "CTU"}) {
        SCOPED_TRACE(signature);
        ASSERT_EQ(open(small_movie(signature), "a.swf?b=1"), 1) << "in the place of the one before";
        const ResourceIndexPool& pool = *cache.pools[1];
        // The rate is in 1/256 of a frame: 12.5 * 256 = 3200 = 0x0C80.
        EXPECT_EQ(pool.frame_rate, 0x0C80);
        EXPECT_EQ(pool.swf_version, 8);
        EXPECT_EQ(pool.main_timeline->frame_count, 3u);
        // The address is kept without its query, but the one that is asked for is not shortened,
        // so the full form is not found.
        EXPECT_EQ(q5_cacheCheckExternalResIdxTable(cache, "", "a.swf"), 1);
        EXPECT_EQ(q5_cacheCheckExternalResIdxTable(cache, "", "a.swf?b=1"), 0);
        EXPECT_TRUE(play(1).first_child);
        EXPECT_TRUE(movie.get<ShapeObject>(1, 1));
        close(1);
    }
}

TEST_F(LoadedContent, WhatCannotBeOpenedTakesNoPool)
{
    const auto cut = [](Bytes file, size_t size) {
        file.resize(size);
        return file;
    };
    // -3 means that there is nothing to read, while the files below exist but cannot be used,
    // which gives -1.
    EXPECT_EQ(q5_cacheCreateExternalResIdxTable(cache, device(), "/no/such/file", ""), -3);
    EXPECT_EQ(q5_cacheCreateExternalResIdxTable(cache, device(), "memmovie://Nothing", ""), -3);
    for (const Bytes& file :
         {Bytes{}, Bytes{'G', 'I', 'F', '8', '9', 'a', 0, 0, 0}, cut(small_movie("FWS"), 7),
          cut(small_movie("CWS"), 60), cut(small_movie("KTU"), 135)}) {
        EXPECT_EQ(open(file), -1) << file.size();
    }

    Bytes understated = small_movie("CWS", 10000);
    // Byte 5 is the second byte of the length in the header. Without it the header claims fewer
    // than 256 bytes for a content of more than 10000, so the room has to grow while inflating; it
    // ends at 16384, and the movie still plays.
    understated[5] = 0;
    ASSERT_EQ(open(understated), 1);
    EXPECT_EQ(cache.pools[1]->content_length, 16384);
    EXPECT_TRUE(play(1).first_child);

    // Pool 1 is still open, so this takes the numbers up to 254. The next open fails, and once 77
    // is closed, that number is given out again.
    for (int pool = 2; pool < 255; ++pool) ASSERT_EQ(open(raw_picture_file({})), pool);
    EXPECT_EQ(open(raw_picture_file({})), kOutOfMemory);
    close(77);
    EXPECT_EQ(open(raw_picture_file({})), 77);
}

std::vector<Bytes> pictures_of_10_by_20()
{
    return {write_jpeg({10, 20, JCS_RGB, Bytes(600, 90)}, {}),
            write_png({.width = 10,
                       .height = 20,
                       .colour_type = 2,
                       .samples = std::vector<uint16_t>(600, 90)}),
            raw_picture_file(plain_picture(10, 20, 0x80402010))};
}

TEST_F(LoadedContent, PicturesPlayAsARectangleAndComeBackAfterCompaction)
{
    for (const Bytes& file : pictures_of_10_by_20()) {
        ASSERT_EQ(open(file), 1);
        Actor& clip = play(1);
        // The first frame runs a second time, and the clip must still have a single child.
        q5_resMovieClipCall(movie.pool, clip, 0);
        ASSERT_TRUE(clip.first_child);
        EXPECT_EQ(clip.first_child, clip.last_child);
        // 10 by 20 pixels at 32 units a pixel; in memory they take 10 * 20 * 4 = 800 bytes.
        EXPECT_EQ(clip.first_child->own_bounds, (vsrect{0, 0, 320, 640}));
        EXPECT_EQ(cache.vmemory, 800u);

        q5_cacheCompact(cache);
        EXPECT_EQ(cache.vmemory, 0u);
        {
            // Compaction has dropped the pixels, and asking for the shape brings them back. The
            // inner block lets go of the shape before the pool is closed and the memory counted.
            const auto shape = movie.get<ShapeObject>(kPictureShapeId, 1);
            EXPECT_TRUE(std::get<BitmapFill>(shape->sub_shapes[0].styles[0].look).picture->image);
        }
        close(1);
        EXPECT_EQ(cache.vmemory, 0u);
    }

    // The first bytes are enough to open it as a picture; that it cannot be decoded shows when
    // nothing appears on the stage.
    ASSERT_EQ(open({0x89, 'P', 'N', 'G', 1, 2, 3}), 1);
    EXPECT_FALSE(play(1).first_child);
}

Bytes library_movie(const std::string& signature = "FWS")
{
    MovieWriter writer({.signature = signature});
    const std::vector<GlyphSource> glyphs = {{'a', {rectangle(0, 0, 1, 1)}}};
    const int title = define_font(writer, {.name = "Title", .glyphs = glyphs});
    const int body = define_font(writer, {.name = "Body", .glyphs = glyphs, .form = 3});
    define_font(writer, {.name = "Private", .glyphs = glyphs});
    // The frame counts tell the two sprites apart after an import: 2 for "boat", 3 for "pier".
    const auto sprite_of = [&](int frames) {
        return writer.define_sprite([&](TimelineWriter& timeline) {
            timeline.label("from there");
            timeline.show_frame(frames);
        });
    };
    export_assets(
        writer, {{title, "title"}, {body, "body"}, {sprite_of(2), "boat"}, {sprite_of(3), "pier"}});
    writer.show_frame();
    return writer.finish();
}

TEST_F(LoadedContent, ImportsComeUnderTheIdsThatWereAskedFor)
{
    // Names match regardless of case, and an unknown one does not fail the rest.
    ASSERT_EQ(import(library_movie("CWS"), {{20, "TITLE"}, {21, "boat"}, {22, "unknown"}}), 1);
    EXPECT_EQ(q5_cacheFindAsset(cache, "title", 0), 20);
    // This exported font came along without being asked for and got an id above 0xBFFF, the
    // highest in a movie. The font that is not exported stays out.
    EXPECT_EQ(q5_cacheFindAsset(cache, "body", 0), 0xC001);
    EXPECT_EQ(q5_cacheFindDefineFontList(cache, "Private", 0), 0);
    EXPECT_EQ(q5_cacheFindAsset(cache, "pier", 0), 0) << "its id there means nothing here";
    EXPECT_FALSE(q5_cacheFindAssetByResID(cache, 5, 0));

    // The second tag is served from what the first has brought.
    ASSERT_EQ(import({}, {{30, "body"}, {31, "pier"}}, "LIB.swf"), 1);
    // Compacting first means that the payloads below have to be built again from what the import
    // kept.
    q5_cacheCompact(cache);
    EXPECT_EQ(q5_cacheFindAsset(cache, "body", 0), 30);
    EXPECT_EQ(q5_cacheFindDefineFontList(cache, "Body", 0), 30);
    EXPECT_EQ(glyph_outline(*movie.get<FontPayload>(20), 0)->curves.size(), 4u);
    EXPECT_EQ(movie.get<SpritePayload>(21)->frame_count, 2u);
    EXPECT_EQ(movie.get<SpritePayload>(31)->frame_count, 3u);
    q5_parserReadAllLabels(movie.parser, *movie.get<SpritePayload>(31)->stream, 31, 0, 0);
    EXPECT_EQ(q5_cacheGetFrameNo(cache, 31, 0, "from there"), 0);

    EXPECT_EQ(import(small_movie("FWS"), {{40, "boat"}}, "exports nothing"), 0);
    // This library does export "boat", so it is the signature that is refused.
    EXPECT_EQ(import(library_movie("KTU"), {{40, "boat"}}, "other signature"), 0);
}

TEST_F(LoadedContent, AnImportThatComesLateDoesNotReachAStranger)
{
    ASSERT_EQ(open(small_movie("FWS")), 1);
    // A record names its pool by number and serial. The second movie gets the number 1 again but
    // another serial, so the import has to be dropped.
    const ImportRecord record = {1, cache.pools[1]->serial, "lib.swf", {{9, "boat"}}};
    close(1);
    ASSERT_EQ(open(small_movie("FWS")), 1);
    EXPECT_EQ(q5_LoadImportAssetsEnd(movie.parser, stored(library_movie()), record), 0);
    EXPECT_FALSE(movie.get<SpritePayload>(9, 1));
}

TEST_F(LoadedContent, DamagedFilesCostOnlyThemselves)
{
    std::vector<Bytes> samples = pictures_of_10_by_20();
    samples.insert(samples.end(), {small_movie("CTU"), library_movie()});
    for (const Bytes& sample : samples) {
        const auto load_and_import = [&](std::span<const uint8_t> file) {
            // A refused file took no pool, so there is nothing to close.
            if (open({file.begin(), file.end()}) != 1) return;
            play(1);
            // The file imports from itself, so damage meets the import as well as the playing.
            const ImportRecord record = {
                1, cache.pools[1]->serial, "itself", {{9, "boat"}, {8, "title"}}};
            q5_LoadImportAssetsEnd(movie.parser, cache.pools[1]->path, record);
            if (const auto font = movie.get<FontPayload>(8, 1)) glyph_outline(*font, 0);
            close(1);
        };
        read_damaged(sample, load_and_import, 60);
        EXPECT_EQ(cache.vmemory, 0u);
    }
}

TEST_F(LoadedContent, FileAttributesMayHaveALongHeader)
{
    // 0x117F is tag 69 with the length 63, which announces four more bytes with the real length,
    // here 4. 0x0F02 is tag 60 with 2 bytes and is found only if that longer header was passed
    // correctly.
    const Bytes file = {'F',  'W',  'S', 8, 0, 0, 0, 0, 0, 0, 12, 1, 0,  // one frame
                        0x7F, 0x11, 4,   0, 0, 0, 1, 0, 0, 0,            // the attribute 1
                        0x02, 0x0F, 7,   0};                             // video 7
    ASSERT_EQ(open(file), 1);
    EXPECT_EQ(cache.pools[1]->file_attributes, 1u);
    play(1);
    EXPECT_EQ(q5_cacheGetResourceType(cache, 7, 1), ActorTypeCode::video);
}

TEST_F(LoadedContent, AFileThatIsWrittenAnewCannotLeadTheLibraryInACircle)
{
    MovieWriter before, after;
    // Both writers give their first definition the same id. In `after` that id belongs to a shape
    // whose fill refers to it, so the shape is painted with itself.
    const int picture = define_picture(before, plain_picture(1, 1, 5));
    after.define_shape_parts({filled({.picture = picture}, rectangle(0, 0, 1, 1))}, 3);
    for (MovieWriter* const writer : {&before, &after}) {
        writer->tag(500, Bytes(10000));  // more than is kept of a file
        writer->show_frame();
    }
    ASSERT_EQ(open(before.finish()), 1);
    play(1);
    // Written straight to the path of the open pool, not through stored(), so that a later read
    // finds the new bytes. The picture must then come back empty instead of being looked up
    // without end.
    write_file(cache.pools[1]->path.c_str(), after.finish());
    EXPECT_FALSE(movie.get<ImagePayload>(picture, 1));
}

}  // namespace
