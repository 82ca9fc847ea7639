/*
 * Plays channels by moving a J3PlayInfo record one frame number at a time. J3_PlayChannel writes
 * the request into the record, and each J3_ProcessChannel binds the animations to the model if
 * needed, shows a frame and advances. A Playback joins a record with the animations that follow
 * it, so a whole channel and a single animation run through the same code.
 * J3_ProcessChannelAtFrame shows the current frame without advancing, and skips it when it was the
 * last one shown and nothing else has moved the model.
 */
#include "j3/animation/channel_player.h"

#include <algorithm>

#include "j3/animation/track_sampler.h"

namespace {

// What goes by one record: all animations of a channel, or a single one.
struct Playback {
    J3Channel& channel;
    J3PlayInfo& play;
    std::span<J3Animation> animations;
};

Playback playback_of(J3Channel& channel, J3Animation* animation)
{
    // The span covers just this element of the channel's vector, so a Playback must not outlive a
    // change to that vector.
    if (animation) return {channel, animation->play, {animation, 1}};
    return {channel, channel.play, channel.animations};
}

void stop(J3PlayInfo& play) { play.is_playing = play.is_animating = false; }

void j3_Play(J3PlayInfo& play, bool loop, int32_t start, int32_t end, const J3Channel& channel)
{
    // This is decided before the defaults are filled in: -1 and -1 are equal too, but ask for the
    // whole channel.
    const bool is_single_frame = start >= 0 && start == end;
    if (start < 0) start = channel.start_frame;
    if (end < 0) end = channel.end_frame;

    play.is_playing = true;
    play.loops = loop;
    play.step = is_single_frame ? 0 : start > end ? -1 : 1;
    // In a channel of 0 to 60, a request for 10 to 90 plays 10 to 60. The current frame is left
    // alone.
    play.start_frame = std::max(start, channel.start_frame);
    play.end_frame = std::min(end, channel.end_frame);
}

void jump(const Playback& playback, int32_t frame_number)
{
    playback.play.current_frame = frame_number;
    for (J3Animation& animation : playback.animations) j3_ClearCurrentKey(animation);
}

void jump_inside_channel(const Playback& playback, int32_t frame_number)
{
    const J3Channel& channel = playback.channel;
    // If the channel's end lies before its start, this yields the end, where std::clamp would be
    // undefined.
    jump(playback, std::min(std::max(frame_number, channel.start_frame), channel.end_frame));
}

void bind_to_model(J3Channel& channel)
{
    // Callers must have made sure that the channel has a model.
    J3Frame* const root = channel.model->root.get();
    if (!root || channel.tree != root) J3_BindAnimation(channel, root);
}

uint32_t current_time(const Playback& playback)
{
    return j3_SetCurTime(playback.play.current_frame, playback.channel.timing.frames_per_second);
}

bool has_target(const J3Animation& animation) { return animation.frame && animation.keys; }

void show_current_frame(const Playback& playback, int32_t direction)
{
    const J3Channel& channel = playback.channel;
    // The time shown stays as it was, since nothing was shown, yet a playing channel goes on
    // counting frames.
    if (channel.model->is_disabled) return;
    playback.play.time = current_time(playback);
    const AnimationMoment moment = {.time = playback.play.time,
                                    .frame_number = playback.play.current_frame,
                                    .frames_per_second = channel.timing.frames_per_second,
                                    .frame_count = channel.frame_count,
                                    .direction = direction};
    for (J3Animation& animation : playback.animations) {
        if (!has_target(animation)) continue;
        // The address of the record identifies who moved the frame last; notice_other_movers
        // compares it.
        last_mover_of(animation) = &playback.play;
        if (J3_ProcessAnimationBase(animation, moment)) mark_moved(*channel.model);
    }
}

// No frame is shown twice in a row, unless somebody asks for it and others have moved the model
// since: another channel, or an animation that plays by itself.
void notice_other_movers(const Playback& playback)
{
    const auto has_other_mover = [&](const J3Animation& animation) {
        return has_target(animation) && last_mover_of(animation) != &playback.play;
    };
    // With kNoTime here, the comparison in J3_ProcessOneFrame finds a difference and shows the
    // frame again.
    if (std::ranges::any_of(playback.animations, has_other_mover))
        playback.play.time = J3PlayInfo::kNoTime;
}

void J3_ProcessOneFrame(const Playback& playback)
{
    const uint32_t time = current_time(playback), before = playback.play.time;
    // kNoTime is the largest number, so a first showing counts as backwards and passes -1.
    if (time != before) show_current_frame(playback, before < time ? 1 : -1);
}

void J3_ProcessAnimation(const Playback& playback)
{
    J3PlayInfo& play = playback.play;
    if (!play.is_playing) return;
    play.is_animating = true;
    // The record keeps playing, but later steps find the same time and show nothing more.
    if (play.step == 0) {
        jump_inside_channel(playback, play.start_frame);
        return J3_ProcessOneFrame(playback);
    }

    const bool is_at_end =
        play.step > 0 ? play.current_frame >= play.end_frame : play.current_frame <= play.end_frame;
    // Playing 0 to 3 in a loop shows 0, 1, 2, 0, 1, 2; without the loop it shows 0, 1, 2, 3 and
    // stops.
    if (is_at_end) {
        jump(playback, play.loops ? play.start_frame : play.end_frame);
        // Stopping before the frame is shown still shows the last one, and the test after it then
        // holds the current frame at the end.
        if (!play.loops) stop(play);
    }
    show_current_frame(playback, play.step);
    if (play.is_animating) play.current_frame += play.step;
}

void J3_ProcessEachAnimation(J3Channel& channel)
{
    // Animations that were not asked to play return at once, so they need no filter here.
    for (J3Animation& animation : channel.animations)
        J3_ProcessAnimation(playback_of(channel, &animation));
}

}  // namespace

uint32_t j3_SetCurTime(int32_t frame_number, int32_t frames_per_second)
{
    // Frame 2 at 30 a second begins at 66.67 ms, rounded to 67. The rate must not be 0;
    // set_channel_timing holds it at 1 or more.
    return to_integer<uint32_t>(float(frame_number) * 1000.0f / float(frames_per_second) + 0.5f);
}

void J3_PlayChannel(J3Channel& channel, bool loop, int32_t start, int32_t end,
                    J3Animation* animation)
{
    // Going back to the whole channel stops the single animations first, or their records would
    // still say they are playing.
    if (!animation && channel.plays_each_animation) J3_StopChannel(channel);
    const Playback playback = playback_of(channel, animation);
    notice_other_movers(playback);
    j3_Play(playback.play, loop, start, end, channel);
    channel.plays_each_animation = animation != nullptr;
}

void J3_StopChannel(J3Channel& channel)
{
    // The exchange clears the flag, so the next step looks at the channel's own record. That one
    // is stopped in both cases, as an earlier request for the whole channel may still stand in it.
    if (std::exchange(channel.plays_each_animation, false)) {
        for (J3Animation& animation : channel.animations) J3_StopAnimation(animation);
    }
    stop(channel.play);
}

void J3_StopAnimation(J3Animation& animation) { stop(animation.play); }

void J3_SetChannelCurFrame(J3Channel& channel, int32_t frame_number, J3Animation* animation)
{
    // This only sets the number; nothing is shown until the channel is processed.
    jump_inside_channel(playback_of(channel, animation), frame_number);
}

void J3_ProcessChannelAtFrame(J3Channel& channel, J3Animation* animation)
{
    if (!channel.model) return;
    bind_to_model(channel);
    const Playback playback = playback_of(channel, animation);
    // This has to follow the binding, because it reads the frames that the animations have found.
    notice_other_movers(playback);
    J3_ProcessOneFrame(playback);
}

void J3_ProcessChannel(J3Channel& channel)
{
    if (!channel.model) return J3_StopChannel(channel);
    if (channel.plays_each_animation) {
        bind_to_model(channel);
        J3_ProcessEachAnimation(channel);
    } else if (channel.play.is_playing) {
        // A channel at rest gets no search for frames.
        bind_to_model(channel);
        J3_ProcessAnimation(playback_of(channel, nullptr));
    }
}
