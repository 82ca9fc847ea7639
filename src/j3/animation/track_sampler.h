// From the keys of an animation to its frame at one moment.
//
// An animation either places its frame or bends the frame's first mesh. If it has keys of both
// sorts, it bends. Keys that do not fit the mesh are passed over.

#pragma once

#include "j3/animation/channel.h"

struct AnimationMoment {
    uint32_t time = 0;  // milliseconds
    int32_t frame_number = 0;
    int32_t frames_per_second = 1;
    int32_t frame_count = 0;  // of the channel, which shows as many vertex sets at most
    int32_t direction = 1;    // above 0 while time runs forwards
};

// The last key that is not after the moment, or kNoKey. The search starts at `from`, the answer of
// the last time, and never goes against the direction, so it takes no longer for a long track.
int32_t j3_GetCurrentKey(std::span<const uint32_t> times, int32_t from,
                         const AnimationMoment& moment);

// Both want an animation with a frame and keys. The first is who has last set what this one sets;
// the second sets it, and is true when it may have changed.
Link<J3PlayInfo>& last_mover_of(const J3Animation& animation);
bool J3_ProcessAnimationBase(J3Animation& animation, const AnimationMoment& moment);
