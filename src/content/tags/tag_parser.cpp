#include "content/tags/tag_parser.h"

#include <array>

#include "base/scoped_value.h"
#include "content/images/picture_movie.h"
#include "content/library/resource_cache.h"
#include "content/tags/record_readers.h"
#include "content/tags/tag_handlers.h"
#include "content/upward_calls.h"
#include "kernel/log.h"

namespace {

// The tags that belong to the movie, and stand in its main timeline only. Those that neither this
// table nor that of timelines lists are passed over.
constexpr TagRow kDefinitions[] = {
    {2, q5_parserResShape},
    {6, q5_parserResBits},
    {7, q5_parserResButton},
    {8, q5_parserJpegTable},
    {10, q5_parserResFont},
    {11, q5_parserResText},
    {13, q5_parserResFontInfo},
    {14, q5_parserResSound},
    {17, q5_parserResButtonSound},
    {20, q5_parserResLossless},
    {21, q5_parserResJpeg2},
    {22, q5_parserResShape2},
    {23, q5_parserResButtonCxform},
    {32, q5_parserResShape3},
    {33, q5_parserResText2},
    {34, q5_parserResButton2},
    {35, q5_parserResJpeg3},
    {36, q5_parserResLossless2},
    {37, q5_parserResEditText},
    {39, q5_parserResMovieClip},
    {46, q5_parserResShapeMorph},
    {48, q5_parserResFont2},
    {56, q5_parserExportAssets},
    {57, q5_parserImportAssets},
    {60, q5_parserResVideoStream},
    {kDefineFontInfo2Tag, q5_parserResFontInfo},
    {kImportAssets2Tag, q5_parserImportAssets},
    {75, q5_parserResFont3},
    {83, q5_parserResV8ExtShape},
    {84, q5_parserResV8ExtMorphShape},
};

constexpr TagTable kDefinitionTable(kDefinitions);

// While the actions of a single frame are looked for, nothing else counts.
bool is_left_out_of_call(const TagParser& parser, const Tag& tag)
{
    if (parser.load_now || parser.replay < ReplayMode::call) return false;
    return parser.replay == ReplayMode::call || tag.code != kDoActionTag;
}

int32_t handle_tag(TagHandler handle, TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    if (!handle || bytes_left(stream, tag) <= 0) return kSuccess;
    int32_t result = handle(parser, stream, tag);
    if (result >= 0 && bytes_left(stream, tag) < 0) result = kMalformedData;
    if (result >= 0) return kSuccess;

    if (result == kOutOfMemory || !stream.is_loaded_movie) return result;
    log_line(LogLevel::warning, kLogTag, "Tag %u of a loaded movie fails (%d) and is passed over",
             tag.code, result);
    return kSuccess;
}

// Where the done tags end among which this one is; 0 for a tag that is not done.
int64_t end_of_done_tags(const ResourceIndexPool& movie, const Tag& tag)
{
    const auto span = std::ranges::upper_bound(movie.done_tags, tag.position, {}, &TagSpan::end);
    return span != movie.done_tags.end() && span->start <= tag.position ? span->end : 0;
}

void note_as_done(ResourceIndexPool& movie, const Tag& tag)
{
    Vector<TagSpan>& spans = movie.done_tags;
    if (spans.empty() || spans.back().end < tag.position) {
        spans.push_back({tag.position, tag.end});
    } else if (spans.back().end == tag.position) {
        spans.back().end = tag.end;
    }
}

// A tag of the main timeline that has its effect once: a definition, init actions, or what the
// engine does not know. A timeline that loops may have thousands of them.
int32_t read_library_tag(TagHandler handle, TagParser& parser, ResourceIndexPool& movie,
                         ContentInputStream& stream, Tag& tag)
{
    if (parser.load_now || parser.suppress) return handle_tag(handle, parser, stream, tag);
    if (const int64_t end = end_of_done_tags(movie, tag)) {
        tag.end = end;
        return kSuccess;
    }
    const int32_t result = handle_tag(handle, parser, stream, tag);
    if (result == kSuccess) note_as_done(movie, tag);
    return result;
}

int32_t dispatch(TagParser& parser, ResourceIndexPool& movie, ContentInputStream& stream, Tag& tag)
{
    if (tag.code == kShowFrameTag || is_left_out_of_call(parser, tag)) return kSuccess;

    // The library could not find again a definition that stands inside a sprite.
    const TagHandler play = find_timeline_handler(tag.code);
    const bool is_main_timeline = &stream == q5_cacheGetCis(parser.cache, parser.pool_index);
    if (!is_main_timeline || (play && tag.code != kDoInitActionTag)) {
        return handle_tag(play, parser, stream, tag);
    }
    return read_library_tag(play ? play : kDefinitionTable.find(tag.code), parser, movie, stream,
                            tag);
}

int32_t read_tag(TagParser& parser, ResourceIndexPool& movie, ContentInputStream& stream,
                 uint16_t& code)
{
    Tag tag = read_tag_header(stream);
    code = tag.code;
    if (code == kEndTag) {
        // A timeline may have fewer frames than it says. What stands behind its end is not its own.
        q5a_cisSeek(stream, tag.position);
        return kSuccess;
    }
    const int32_t result = dispatch(parser, movie, stream, tag);
    if (result == kSuccess) q5a_cisSeek(stream, tag.end);
    return result;
}

}  // namespace

// ---- Life of the parser

TagParser::~TagParser()
{
    if (cache.parser == this) cache.parser = nullptr;
}

Owned<TagParser> q5_parserCreate(ResourceCache& cache, ActorPool& actor_pool)
{
    auto parser = make_owned<TagParser>(cache, actor_pool);
    cache.parser = parser.get();

    // The scripts of an earlier run are gone, and with them what init actions had set up.
    for (const auto& pool : cache.pools) {
        pool->init_actions.clear();
        pool->init_actions_end = 0;
        pool->done_tags.clear();
    }
    return parser;
}

void q5_parserSetScriptEngine(TagParser& parser, ScriptEngine* engine)
{
    parser.script_engine = engine;
}

// ---- Reading

int32_t q5_parserGetTagNoPayload(TagParser& parser, ContentInputStream& stream, uint16_t& code)
{
    code = kEndTag;
    ResourceIndexPool* const movie = q5_cacheGetResourceIndexPool(parser.cache, parser.pool_index);
    if (!movie) return kSuccess;

    const CompactionHold hold;
    try {
        if (movie->kind == ContentType::movie) return read_tag(parser, *movie, stream, code);
        q5_parserSetImage(parser, stream);
        return kSuccess;
    } catch (const std::bad_alloc&) {
        return kOutOfMemory;
    }
}

void q5_parserReadAllLabels(TagParser& parser, ContentInputStream& stream, uint16_t sprite_id,
                            uint8_t pool, uint32_t frame)
{
    const int64_t start = q5a_cisGetCurPos(stream);
    for (Tag tag = read_tag_header(stream); tag.code != kEndTag;
         tag = read_next_header(stream, tag)) {
        if (tag.code == kShowFrameTag) ++frame;
        if (tag.code == kFrameLabelTag) {
            const String name = q5a_cisReadString(stream, tag.end);
            q5_cacheAddLabelList(parser.cache, sprite_id, pool, name, frame);
        }
    }
    q5_cacheSetDoneLabelInfoStatus(parser.cache, sprite_id, pool);
    q5a_cisSeek(stream, start);
}
