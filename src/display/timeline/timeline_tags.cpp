#include "display/timeline/timeline_tags.h"

#include "content/upward_calls.h"

namespace {

constexpr TagHandler kNotHandled = nullptr;
constexpr TagRow kTimelineTags[] = {
    {4, q5_parserActorPlaceObject},
    {5, remove_object},
    {9, set_background_colour},
    {kDoActionTag, q5_parserScriptDoAction},
    {15, kNotHandled},  // StartSound
    {18, kNotHandled},  // SoundStreamHead
    {19, kNotHandled},  // SoundStreamBlock
    {kPlaceObject2Tag, q5_parserActorPlaceObject2},
    {28, remove_object2},
    {kFrameLabelTag, q5_parserFrameLabel},
    {45, kNotHandled},  // SoundStreamHead2
    {kDoInitActionTag, q5_parserScriptDoInitAction},
    {61, kNotHandled},  // VideoFrame
    {70, q5_parserActorPlaceObject3},
};

constexpr TagTable kTimelineTable(kTimelineTags);

}  // namespace

TagHandler find_timeline_handler(uint16_t code) { return kTimelineTable.find(code); }
