// Plays channels: one frame number for each step, however much time has passed.
//
// A channel plays as a whole, or each of its animations by itself; the last request decides. Where
// a function takes an animation, it is one of the channel's, and null means the whole channel.

#pragma once

#include "j3/animation/channel.h"

// The milliseconds at which a frame number begins.
uint32_t j3_SetCurTime(int32_t frame_number, int32_t frames_per_second);

// Plays from the current frame on, backwards when `start` is after `end`. A negative start or end
// stands for the channel's own. A loop goes back to `start` in place of showing `end`. With both
// given and equal, it shows that frame and stays there.
void J3_PlayChannel(J3Channel& channel, bool loop, int32_t start, int32_t end,
                    J3Animation* animation);

// The current frame stays.
void J3_StopChannel(J3Channel& channel);
void J3_StopAnimation(J3Animation& animation);

// The frame number is held inside the channel's. J3_ProcessChannelAtFrame shows it at once.
void J3_SetChannelCurFrame(J3Channel& channel, int32_t frame_number, J3Animation* animation);
void J3_ProcessChannelAtFrame(J3Channel& channel, J3Animation* animation);

// One step. It marks the model as moved when anything has changed. A whole channel without a model
// stops.
void J3_ProcessChannel(J3Channel& channel);

inline bool J3_IsChannelAnimate(const J3Channel& channel) { return channel.play.is_animating; }
inline int32_t J3_GetChannelCurFrame(const J3Channel& channel)
{
    return channel.play.current_frame;
}
inline bool J3_IsAnimationAnimate(const J3Animation& animation)
{
    return animation.play.is_animating;
}
inline int32_t J3_GetAnimationCurFrame(const J3Animation& animation)
{
    return animation.play.current_frame;
}
