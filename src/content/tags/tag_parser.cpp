#include "content/tags/tag_parser.h"

#include <array>

#include "base/scoped_value.h"
#include "content/library/resource_cache.h"
#include "content/tags/record_readers.h"
#include "content/tags/tag_handlers.h"
#include "content/upward_calls.h"

namespace {

// The tags that belong to the movie, and stand in its main timeline only. What has no handler yet
// is passed over, as are the tags that neither this table nor that of timelines lists.
constexpr TagHandler kNotHandled = nullptr;
constexpr TagRow kDefinitions[] = {
    {2, q5_parserResShape},
    {6, kNotHandled},   // DefineBits
    {7, kNotHandled},   // DefineButton
    {8, kNotHandled},   // JPEGTables
    {10, kNotHandled},  // DefineFont
    {11, kNotHandled},  // DefineText
    {13, kNotHandled},  // DefineFontInfo
    {14, kNotHandled},  // DefineSound
    {17, kNotHandled},  // DefineButtonSound
    {20, kNotHandled},  // DefineBitsLossless
    {21, kNotHandled},  // DefineBitsJPEG2
    {22, q5_parserResShape2},
    {23, kNotHandled},  // DefineButtonCxform
    {32, q5_parserResShape3},
    {33, kNotHandled},  // DefineText2
    {34, kNotHandled},  // DefineButton2
    {35, kNotHandled},  // DefineBitsJPEG3
    {36, kNotHandled},  // DefineBitsLossless2
    {37, kNotHandled},  // DefineEditText
    {39, q5_parserResMovieClip},
    {46, kNotHandled},  // DefineMorphShape
    {48, kNotHandled},  // DefineFont2
    {56, q5_parserExportAssets},
    {57, kNotHandled},  // ImportAssets
    {60, kNotHandled},  // DefineVideoStream
    {62, kNotHandled},  // DefineFontInfo2
    {71, kNotHandled},  // ImportAssets2
    {75, kNotHandled},  // DefineFont3
    {83, q5_parserResV8ExtShape},
    {84, kNotHandled},  // DefineMorphShape2
};

constexpr TagTable kDefinitionTable(kDefinitions);

// The handler for a tag in this stream, or null.
TagHandler find_handler(const TagParser& parser, const ContentInputStream& stream, const Tag& tag)
{
    // While the actions of a single frame are looked for, nothing else counts.
    const ReplayMode mode = parser.load_now ? ReplayMode::none : parser.replay;
    const bool is_called_action = mode == ReplayMode::called_frame && tag.code == kDoActionTag;
    if (mode >= ReplayMode::call && !is_called_action) return nullptr;

    const TagHandler define = kDefinitionTable.find(tag.code);
    if (!define) return find_timeline_handler(tag.code);

    // The library could not find again what stands inside a sprite.
    const bool is_main_timeline = &stream == q5_cacheGetCis(parser.cache, parser.pool_index);
    return is_main_timeline ? define : nullptr;
}

int32_t read_tag(TagParser& parser, ContentInputStream& stream, uint16_t& code)
{
    const Tag tag = read_tag_header(stream);
    code = tag.code;
    if (code == kEndTag) {
        // A timeline may have fewer frames than it says. What stands behind its end is not its own.
        q5a_cisSeek(stream, tag.position);
        return 1;
    }

    const TagHandler handle = find_handler(parser, stream, tag);
    if (handle && bytes_left(stream, tag) > 0) {
        const int32_t result = handle(parser, stream, tag);
        if (result < 0) return result;
        if (bytes_left(stream, tag) < 0) return kMalformedData;
    }
    q5a_cisSeek(stream, tag.end);
    return 1;
}

}  // namespace

// ---- What handlers share

Tag read_tag_header(ContentInputStream& stream)
{
    constexpr uint8_t long_length_follows = 63;
    Tag tag;
    tag.position = q5a_cisGetCurPos(stream);
    uint8_t short_length = 0;
    tag.code = q5_parserGetRecHeader(stream, short_length);
    const bool is_long = short_length == long_length_follows && tag.code != kEndTag;
    const int64_t length = is_long ? q5a_cisReadDWord(stream) : short_length;
    tag.end = std::min(q5a_cisGetCurPos(stream) + length, q5a_cisGetEnd(stream));
    return tag;
}

Tag read_next_header(ContentInputStream& stream, const Tag& tag)
{
    q5a_cisSeek(stream, tag.end);
    return read_tag_header(stream);
}

Vector<uint8_t> read_rest(ContentInputStream& stream, const Tag& tag)
{
    Vector<uint8_t> bytes(size_t(std::max<int64_t>(bytes_left(stream, tag), 0)));
    q5a_cisRead(stream, bytes.data(), bytes.size());
    return bytes;
}

bool q5_parserResource(TagParser& parser, const Tag& tag, uint16_t id, ActorTypeCode type)
{
    if (q5_cacheCheckResource(parser.cache, id, parser.pool_index)) return true;
    const bool is_read_when_needed = is_shape(type) || is_bitmap(type);
    if (parser.load_now || !(is_read_when_needed || parser.is_replay_elsewhere)) return false;
    q5_cacheSetResourceIdxOnly(parser.cache, id, parser.pool_index, type, tag.position);
    return true;
}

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
    for (const auto& pool : cache.pools) pool->init_actions.clear();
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
    const ResourceIndexPool* const movie =
        q5_cacheGetResourceIndexPool(parser.cache, parser.pool_index);
    if (!movie || movie->kind != ContentType::movie) return 1;

    const CompactionHold hold;
    try {
        return read_tag(parser, stream, code);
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
