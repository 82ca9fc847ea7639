// A channel is a piece of keyframe animation: one J3Animation for each frame of a model that it
// moves. It finds those frames by name, so any model may be given to it. channel_player.h plays it.
//
// Here a "frame number" counts pictures in time, and a J3Frame is a node of a model.

#pragma once

#include <cstdint>
#include <optional>

#include "j3/animation/key_tracks.h"
#include "j3/scene/model.h"

// How far a whole channel or a single animation has come, in frame numbers.
struct J3PlayInfo : LinkTarget {
    static constexpr uint32_t kNoTime = UINT32_MAX;

    bool is_playing = false;    // from the request to the stop
    bool is_animating = false;  // from the first step to the stop
    bool loops = false;
    int32_t start_frame = 0, end_frame = 0;
    int32_t step = 1;           // -1 backwards, 0 for a single frame
    int32_t current_frame = 0;  // what the next step shows
    uint32_t time = kNoTime;    // milliseconds of what was shown last
};

struct J3Animation {
    static constexpr int32_t kNoKey = -1;

    J3Name name;
    J3Name target_name;
    Link<J3Frame> frame;  // of that name, when the channel was last bound

    // They hold where a track has no keys.
    VECTOR3 base_scale = {kFixedOne, kFixedOne, kFixedOne};
    QUAT base_rotation;
    VECTOR3 base_position;
    Shared<J3AnimationBase> keys;  // may be null

    // Where the search in each track goes on. Whoever jumps in time clears them.
    std::array<int32_t, kTrackCount> current_keys = {kNoKey, kNoKey, kNoKey, kNoKey,
                                                     kNoKey, kNoKey, kNoKey};
    J3PlayInfo play;
};

struct ChannelTiming {
    int32_t frames_per_second = 1;
    uint32_t start_time = 0, end_time = 0;  // milliseconds
};

struct J3Channel : J3ObjectHeader {
    using J3ObjectHeader::J3ObjectHeader;

    // Set by set_channel_timing.
    ChannelTiming timing;
    int32_t start_frame = 0, end_frame = 0, frame_count = 0;

    Vector<J3Animation> animations;  // the newest first
    Shared<J3Model> model;           // set by set_channel_model

    // Where the animations have found their frames: the root of the model, as it was then. When
    // that is another one, or this is none, they look again before the next step.
    Link<J3Frame> tree;

    J3PlayInfo play;
    bool plays_each_animation = false;  // the last request named one; each goes by its own record
};

Shared<J3Channel> J3_CreateChannel(J3Context& context);

// The copy has the same model and keys, its animations in reverse order, and does not play.
Shared<J3Channel> J3_CopyChannel(const J3Channel& original, const std::optional<J3Name>& name = {});

// The copy has no frame and does not play.
J3Animation J3_CopyAnimation(const J3Animation& original);

inline void J3_SetChannelName(J3Channel& channel, const J3Name& name) { channel.name = name; }

// The frame numbers follow from it. Less than one frame a second counts as one.
void set_channel_timing(J3Channel& channel, const ChannelTiming& timing);

inline int32_t J3_GetStartFrame(const J3Channel& channel) { return channel.start_frame; }
inline int32_t J3_GetEndFrame(const J3Channel& channel) { return channel.end_frame; }

// The first one that moves the frame of this name, or null.
J3Animation* J3_FindAnimation(J3Channel& channel, const J3Name& target);

inline const J3Name& J3_GetAnimationTargetName(const J3Animation& animation)
{
    return animation.target_name;
}

// The channel moves this model from now on, and keeps it alive. Null leaves it none.
void set_channel_model(J3Channel& channel, J3Model* model);

// Each animation takes the frame of its target's name in the tree, or none. `root` may be null.
void J3_BindAnimation(J3Channel& channel, J3Frame* root);

inline void j3_ClearCurrentKey(J3Animation& animation)
{
    animation.current_keys.fill(J3Animation::kNoKey);
}

// ---- The player calls none of this

inline const J3Name& J3_GetChannelName(const J3Channel& channel) { return channel.name; }

inline int32_t J3_GetFrameCount(const J3Channel& channel) { return channel.frame_count; }

// It becomes the first one.
void J3_AddAnimation(J3Channel& channel, J3Animation animation);
