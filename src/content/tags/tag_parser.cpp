#include "content/tags/tag_parser.h"

#include <array>

#include "base/scoped_value.h"
#include "content/library/resource_cache.h"
#include "content/tags/record_readers.h"
#include "content/tags/tag_handlers.h"
#include "display/tree/actor_pool.h"
#include "display/tree/stage.h"

namespace {

enum class TagUse : uint8_t {
    timeline,    // has an effect in the frame that is played
    definition,  // belongs to the movie, and stands in its main timeline only
};

struct TagRow {
    uint16_t code;
    TagUse use;
    TagHandler handle;
};

// All tags that the engine knows. What has no handler yet is passed over, as are the tags that are
// not listed.
constexpr TagHandler kNotHandled = nullptr;
constexpr TagRow kTagRows[] = {
    {2, TagUse::definition, q5_parserResShape},
    {4, TagUse::timeline, q5_parserActorPlaceObject},
    {5, TagUse::timeline, remove_object},
    {6, TagUse::definition, kNotHandled},  // DefineBits
    {7, TagUse::definition, kNotHandled},  // DefineButton
    {8, TagUse::definition, kNotHandled},  // JPEGTables
    {9, TagUse::timeline, set_background_colour},
    {10, TagUse::definition, kNotHandled},  // DefineFont
    {11, TagUse::definition, kNotHandled},  // DefineText
    {kDoActionTag, TagUse::timeline, q5_parserScriptDoAction},
    {13, TagUse::definition, kNotHandled},  // DefineFontInfo
    {14, TagUse::definition, kNotHandled},  // DefineSound
    {15, TagUse::timeline, kNotHandled},    // StartSound
    {17, TagUse::definition, kNotHandled},  // DefineButtonSound
    {18, TagUse::timeline, kNotHandled},    // SoundStreamHead
    {19, TagUse::timeline, kNotHandled},    // SoundStreamBlock
    {20, TagUse::definition, kNotHandled},  // DefineBitsLossless
    {21, TagUse::definition, kNotHandled},  // DefineBitsJPEG2
    {22, TagUse::definition, q5_parserResShape2},
    {23, TagUse::definition, kNotHandled},  // DefineButtonCxform
    {kPlaceObject2Tag, TagUse::timeline, q5_parserActorPlaceObject2},
    {28, TagUse::timeline, remove_object2},
    {32, TagUse::definition, q5_parserResShape3},
    {33, TagUse::definition, kNotHandled},  // DefineText2
    {34, TagUse::definition, kNotHandled},  // DefineButton2
    {35, TagUse::definition, kNotHandled},  // DefineBitsJPEG3
    {36, TagUse::definition, kNotHandled},  // DefineBitsLossless2
    {37, TagUse::definition, kNotHandled},  // DefineEditText
    {39, TagUse::definition, q5_parserResMovieClip},
    {kFrameLabelTag, TagUse::timeline, q5_parserFrameLabel},
    {45, TagUse::timeline, kNotHandled},    // SoundStreamHead2
    {46, TagUse::definition, kNotHandled},  // DefineMorphShape
    {48, TagUse::definition, kNotHandled},  // DefineFont2
    {56, TagUse::definition, q5_parserExportAssets},
    {57, TagUse::definition, kNotHandled},  // ImportAssets
    {kDoInitActionTag, TagUse::timeline, q5_parserScriptDoInitAction},
    {60, TagUse::definition, kNotHandled},  // DefineVideoStream
    {61, TagUse::timeline, kNotHandled},    // VideoFrame
    {62, TagUse::definition, kNotHandled},  // DefineFontInfo2
    {70, TagUse::timeline, q5_parserActorPlaceObject3},
    {71, TagUse::definition, kNotHandled},  // ImportAssets2
    {75, TagUse::definition, kNotHandled},  // DefineFont3
    {83, TagUse::definition, q5_parserResV8ExtShape},
    {84, TagUse::definition, kNotHandled},  // DefineMorphShape2
};

constexpr uint16_t kHighestCode = std::ranges::max(kTagRows, {}, &TagRow::code).code;

constexpr auto kTagTable = [] {
    std::array<TagRow, kHighestCode + 1> table = {};
    for (const TagRow& row : kTagRows) table[row.code] = row;
    return table;
}();

// The handler for a tag in this stream, or null.
TagHandler find_handler(const TagParser& parser, const ContentInputStream& stream, const Tag& tag)
{
    if (tag.code > kHighestCode) return nullptr;
    const TagRow& row = kTagTable[tag.code];

    // The library could not find again what stands inside a sprite.
    const bool is_main_timeline = &stream == q5_cacheGetCis(parser.cache, parser.pool_index);
    if (row.use == TagUse::definition && !is_main_timeline) return nullptr;

    // While the actions of a single frame are looked for, nothing else counts.
    const ReplayMode mode = parser.load_now ? ReplayMode::none : parser.actor_pool.replay.mode;
    const bool is_called_action = mode == ReplayMode::called_frame && tag.code == kDoActionTag;
    if (mode >= ReplayMode::call && !is_called_action) return nullptr;
    return row.handle;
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
    const Replay& replay = parser.actor_pool.replay;
    const bool is_replay_elsewhere =
        replay.is_running() && parser.actor_pool.current_parent != replay.target;
    if (parser.load_now || !(is_read_when_needed || is_replay_elsewhere)) return false;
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
    if (q5_actorPoolSetParser(actor_pool, *parser) < 0) return nullptr;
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

void q5_preParseAS2(TagParser& parser, ContentInputStream& stream)
{
    const int64_t start = q5a_cisGetCurPos(stream);
    const CurrentParentScope main_movie(parser.actor_pool, parser.actor_pool.level0);
    q5a_cisSeek(stream, 0);
    for (Tag tag = read_tag_header(stream); tag.code > kShowFrameTag;
         tag = read_next_header(stream, tag)) {
        if (tag.code == kDoInitActionTag && bytes_left(stream, tag) > 0) {
            q5_parserScriptDoInitAction(parser, stream, tag);
        }
    }
    q5a_cisSeek(stream, start);
}
