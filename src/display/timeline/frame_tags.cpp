// What else a frame may hold: its label, its actions, and the colour of the stage.

#include "content/library/resource_cache.h"
#include "content/tags/record_readers.h"
#include "content/upward_calls.h"
#include "display/timeline/timeline_tags.h"
#include "display/tree/actor_pool.h"
#include "display/upward_calls.h"

namespace {

Shared<CodeBlock> read_code(ContentInputStream& stream, const Tag& tag)
{
    return make_code_block(TagBytes(stream, bytes_left(stream, tag)).span(), stream.has_utf8);
}

// The code of a DoAction tag. A timeline that plays again finds it as it was.
Shared<CodeBlock> read_frame_actions(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const auto timeline = timeline_being_read(parser, stream);
    if (!timeline) return read_code(stream, tag);
    Shared<CodeBlock>& code = timeline->frame_actions[tag.position];
    if (!code) code = read_code(stream, tag);
    return code;
}

}  // namespace

int32_t q5_parserFrameLabel(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const Actor* const clip = parser.actor_pool.current_parent.get();
    if (!clip || parser.actor_pool.replay.rewound) return kSuccess;
    const LabelStatus status =
        q5_cacheGetLableInfoStatus(parser.cache, clip->character_id, clip->pool_index);
    if (status > LabelStatus::collecting) return kSuccess;
    q5_cacheAddLabelList(parser.cache, clip->character_id, clip->pool_index,
                         q5a_cisReadString(stream, tag.end), clip->frame - 1);
    return kSuccess;
}

int32_t q5_parserScriptDoAction(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    ActorPool& pool = parser.actor_pool;
    Actor* const clip = pool.current_parent.get();
    if (!clip || !parser.script_engine || parser.suppress) return kSuccess;

    // On the way to another frame a clip runs nothing; a call runs what it came for, at once.
    const bool is_on_its_way =
        pool.replay.mode == ReplayMode::go_to && pool.replay.target.get() == clip;
    if (is_on_its_way) return kSuccess;
    const bool is_called = pool.replay.mode == ReplayMode::called_frame;
    queue_frame_code(pool, *clip, read_frame_actions(parser, stream, tag),
                     is_called ? FrameCode::called : FrameCode::played);
    return kSuccess;
}

int32_t q5_parserScriptDoInitAction(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    Actor* const clip = parser.actor_pool.current_parent.get();
    if (!clip || !parser.script_engine || parser.suppress) return kSuccess;
    const uint16_t sprite_id = q5a_cisReadWord(stream);
    if (q5_cacheGetInitAction(parser.cache, parser.pool_index, sprite_id)) return kSuccess;
    q5_cacheAddInitAction(parser.cache, parser.pool_index, sprite_id);
    queue_frame_code(parser.actor_pool, *clip, read_code(stream, tag), FrameCode::init_actions);
    return kSuccess;
}

int32_t set_background_colour(TagParser& parser, ContentInputStream& stream, const Tag&)
{
    const uint32_t colour = read_colour(stream);

    // The background belongs to the main movie.
    Actor* const root = parser.actor_pool.root;
    if (!root || stream.is_loaded_movie || root->background_colour == colour) return kSuccess;
    root->background_colour = colour;
    parser.actor_pool.dirty.full_redraw = true;
    return kSuccess;
}

void q5_preParseAS2(TagParser& parser, ContentInputStream& stream)
{
    int64_t& end = parser.cache.pools[parser.pool_index]->init_actions_end;
    if (q5a_cisGetCurPos(stream) < end) return;

    const PositionScope back(stream);
    bool has_classes = false;
    Tag tag = read_tag_header(stream);
    for (; tag.code > kShowFrameTag; tag = read_next_header(stream, tag)) {
        if (tag.code == kDoInitActionTag && bytes_left(stream, tag) > 0) {
            q5_parserScriptDoInitAction(parser, stream, tag);
            has_classes = true;
        }
    }
    end = tag.end;
    Actor* const clip = parser.actor_pool.current_parent.get();
    if (has_classes && clip) {
        queue_event(parser.actor_pool, *clip, ClipEventId::classes_when_due);
    }
}
