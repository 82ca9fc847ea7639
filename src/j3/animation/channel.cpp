/*
 * Builds, copies and binds channels, and derives their frame numbers from milliseconds. Animations
 * reach the model's frames through links that J3_BindAnimation fills in by name. Whatever makes
 * those links stale, such as a new model, a new animation or a copy, sets the channel's tree to
 * null, and the player then binds again before its next step.
 */
#include "j3/animation/channel.h"

#include <algorithm>

namespace {

int32_t frame_number_at(uint32_t time, int32_t frames_per_second)
{
    // Adding a half rounds to the nearest frame: 490 ms at 30 a second is 14.7, which gives 15.
    return to_integer<int32_t>(float(uint32_t(frames_per_second) * time) / 1000.0f + 0.5f);
}

}  // namespace

Shared<J3Channel> J3_CreateChannel(J3Context& context)
{
    return make_shared_value<J3Channel>(context);
}

Shared<J3Channel> J3_CopyChannel(const J3Channel& original, const std::optional<J3Name>& name)
{
    auto copy = make_shared_value<J3Channel>(original);
    if (name) copy->name = *name;
    std::ranges::reverse(copy->animations);
    // Each copy drops its frame and progress but still shares its keys, so editing a key shows in
    // both channels.
    for (J3Animation& animation : copy->animations) animation = J3_CopyAnimation(animation);
    copy->tree = nullptr;
    copy->play = {};
    copy->plays_each_animation = false;
    return copy;
}

J3Animation J3_CopyAnimation(const J3Animation& original)
{
    J3Animation copy = original;
    copy.frame = nullptr;
    copy.play = {};
    j3_ClearCurrentKey(copy);
    return copy;
}

void set_channel_timing(J3Channel& channel, const ChannelTiming& timing)
{
    const int32_t rate = std::max(timing.frames_per_second, 1);
    channel.timing = {rate, timing.start_time, timing.end_time};
    channel.start_frame = frame_number_at(timing.start_time, rate);
    channel.end_frame = frame_number_at(timing.end_time, rate);
    // Both ends count: frames 0 to 60 are 61.
    channel.frame_count = channel.end_frame + 1 - channel.start_frame;
}

J3Animation* J3_FindAnimation(J3Channel& channel, const J3Name& target)
{
    // As new animations go to the front, the newest wins when several name the same target.
    const auto found = std::ranges::find(channel.animations, target, &J3Animation::target_name);
    return found == channel.animations.end() ? nullptr : &*found;
}

void set_channel_model(J3Channel& channel, J3Model* model)
{
    channel.model = Shared<J3Model>::of(model);
    channel.tree = nullptr;
}

void J3_BindAnimation(J3Channel& channel, J3Frame* root)
{
    // The new frames have not been shown anything, whatever the time.
    channel.play.time = J3PlayInfo::kNoTime;
    for (J3Animation& animation : channel.animations) {
        animation.frame = J3_FindFrame(root, animation.target_name);
        animation.play.time = J3PlayInfo::kNoTime;
        j3_ClearCurrentKey(animation);
    }
    // A null root leaves the tree null, so the player searches again at the next step.
    channel.tree = root;
}

void J3_AddAnimation(J3Channel& channel, J3Animation animation)
{
    // Inserting at the front shifts the others, so a pointer from J3_FindAnimation must not be
    // kept across this call.
    channel.animations.insert(channel.animations.begin(), std::move(animation));
    channel.tree = nullptr;
}
