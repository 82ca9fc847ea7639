// The class Channel3D: an animation of a model, as a whole or one frame of its tree at a time.

#include "j3script/classes/channel3d.h"

#include "j3/animation/channel_player.h"
#include "j3script/classes/class_rows.h"
#include "j3script/objects/class_parts.h"

namespace {

// Takes the name of an animated frame. Without one it is null, for the whole channel; for an
// unknown one nothing.
std::optional<J3Animation*> chosen_animation(J3Channel& channel, CallArguments& arguments)
{
    // The name is read from the next unread argument, so a caller has to take the arguments that
    // stand before it first.
    const auto name = arguments.text();
    J3Animation* const animation = name ? J3_FindAnimation(channel, *name) : nullptr;
    // The result has two levels that callers must tell apart. An empty optional means a name was
    // given but not found, and they then do nothing; a null pointer inside a filled one means no
    // name was given. So "if (animation)" lets the whole channel through, and only "*animation"
    // asks for a single frame's animation.
    return name && !animation ? std::nullopt : std::optional(animation);
}

Shared<J3Channel> J3i_Channel3D_Create(CallArguments& arguments)
{
    Shared<J3Channel> channel = J3_CreateChannel(arguments.context());
    J3_SetChannelName(*channel, arguments.new_name("channel"));
    return channel;
}

// The handle to the copy lives until the whole expression ends, so the copy is still held while
// wrapper_of works on the bare pointer.
ScriptValue J3i_Channel3D_Clone(J3Channel& channel, CallArguments& arguments)
{
    return wrapper_of(arguments.engine,
                      J3_CopyChannel(channel, arguments.new_name("channel")).get());
}

void set_current_frame(J3Channel& channel, CallArguments& arguments)
{
    const int32_t frame = arguments.integer();
    const auto animation = chosen_animation(channel, arguments);
    // The pointer passed on may be null, which the shared function takes as the whole channel.
    if (animation) J3i_Channel3D_SetCurrentFrame(channel, frame, *animation);
}

int32_t J3i_Channel3D_GetCurrentFrame(J3Channel& channel, CallArguments& arguments)
{
    const auto animation = chosen_animation(channel, arguments);
    // An unknown name gives 0, which a script cannot tell from frame 0.
    if (!animation) return 0;
    return *animation ? J3_GetAnimationCurFrame(**animation) : J3_GetChannelCurFrame(channel);
}

bool J3i_Channel3D_IsPlaying(J3Channel& channel, CallArguments& arguments)
{
    const auto animation = chosen_animation(channel, arguments);
    if (!animation) return false;
    if (*animation) return J3_IsAnimationAnimate(**animation);
    // A channel also counts as playing while its animations are played one by one, even if the
    // channel as a whole is not.
    return J3_IsChannelAnimate(channel) || channel.plays_each_animation;
}

void play(J3Channel& channel, CallArguments& arguments)
{
    const bool loop = arguments.is_true();
    // A range left out becomes the channel's own, also when a single animation is named after it.
    const int32_t start = arguments.integer(J3_GetStartFrame(channel));
    const int32_t end = arguments.integer(J3_GetEndFrame(channel));
    const auto animation = chosen_animation(channel, arguments);
    if (animation) J3i_Channel3D_Play(channel, loop, start, end, *animation);
}

void J3i_Channel3D_Stop(J3Channel& channel, CallArguments& arguments)
{
    const auto animation = chosen_animation(channel, arguments);
    if (!animation) return;
    *animation ? J3_StopAnimation(**animation) : J3_StopChannel(channel);
}

void J3i_Channel3D_SetTarget(J3Channel& channel, CallArguments& arguments)
{
    // If the argument yields no model, the old target stays, so this method cannot take the model
    // away.
    if (J3Model* const model = arguments.object<J3Model>()) set_channel_model(channel, model);
}

J3Model* J3i_Channel3D_GetTarget(J3Channel& channel, CallArguments&) { return channel.model.get(); }

ScriptValue J3i_Channel3D_ChildrenList(J3Channel& channel, CallArguments& arguments)
{
    return array_of_names(arguments.engine, channel.animations, J3_GetAnimationTargetName);
}

constexpr ClassMethod kMethods[] = {
    method_3d<J3i_Channel3D_Clone>("clone"),
    method_3d<field_of<J3Channel, &J3Channel::frame_count>>("getFrameCount"),
    method_3d<field_of<J3Channel, &J3Channel::start_frame>>("getStartFrame"),
    method_3d<field_of<J3Channel, &J3Channel::end_frame>>("getEndFrame"),
    method_3d<set_current_frame>("setCurrentFrame"),
    method_3d<J3i_Channel3D_GetCurrentFrame>("getCurrentFrame"),
    method_3d<J3i_Channel3D_IsPlaying>("isPlaying"),
    method_3d<play>("play"),
    method_3d<J3i_Channel3D_Stop>("stop"),
    method_3d<J3i_Channel3D_SetTarget>("setTarget"),
    method_3d<J3i_Channel3D_GetTarget>("getTarget"),
    method_3d<J3i_Channel3D_ChildrenList>("childrenList"),
    method_3d<name_of<J3Channel>>("getName"),
    method_3d<name_of<J3Channel>>("toString"),
};

}  // namespace

void J3i_Channel3D_Play(J3Channel& channel, bool loop, int32_t start, int32_t end,
                        J3Animation* animation)
{
    // A negative start goes into both calls as it is; nothing here replaces it by the channel's
    // own.
    J3_SetChannelCurFrame(channel, start, animation);
    J3_PlayChannel(channel, loop, start, end, animation);
}

void J3i_Channel3D_SetCurrentFrame(J3Channel& channel, int32_t frame, J3Animation* animation)
{
    J3_SetChannelCurFrame(channel, frame, animation);
    // This has to follow the call above, since it poses the model from the frame just set.
    J3_ProcessChannelAtFrame(channel, animation);
}

constinit const ClassRow channel_3d_row =
    row_3d<J3i_Channel3D_Create>(ObjectType::channel_3d, kMethods);
