#include "display/timeline/timeline_tags.h"

#include "content/library/resource_cache.h"
#include "content/upward_calls.h"
#include "display/tree/actor_pool.h"

namespace {

// The frames of a video are passed over.
constexpr TagRow kTimelineTags[] = {
    {4, q5_parserActorPlaceObject},
    {5, remove_object},
    {9, set_background_colour},
    {kDoActionTag, q5_parserScriptDoAction},
    {15, q5_parserStartSound},
    {18, q5_parserSoundStreamHead},
    {19, play_stream_block},
    {kPlaceObject2Tag, q5_parserActorPlaceObject2},
    {28, remove_object2},
    {kFrameLabelTag, q5_parserFrameLabel},
    {45, q5_parserSoundStreamHead},
    {kDoInitActionTag, q5_parserScriptDoInitAction},
    {70, q5_parserActorPlaceObject3},
};

constexpr TagTable kTimelineTable(kTimelineTags);

}  // namespace

TagHandler find_timeline_handler(uint16_t code) { return kTimelineTable.find(code); }

Shared<SpritePayload> timeline_being_read(const TagParser& parser, const ContentInputStream& stream)
{
    const Actor* const clip = parser.actor_pool.current_parent.get();
    if (!clip) return nullptr;
    const auto timeline =
        q5_cacheGetResource<SpritePayload>(parser.cache, clip->character_id, clip->pool_index);
    return timeline && timeline->stream.get() == &stream ? timeline : nullptr;
}
