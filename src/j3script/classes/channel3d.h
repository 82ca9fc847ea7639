// What Channel3D does for scenes and controllers too. Without an animation, the whole channel is
// meant.

#pragma once

#include "j3/animation/channel.h"

// Jumps to the start first. A negative start or end stands for the channel's own.
void J3i_Channel3D_Play(J3Channel& channel, bool loop, int32_t start, int32_t end,
                        J3Animation* animation = nullptr);

// The model shows it at once.
void J3i_Channel3D_SetCurrentFrame(J3Channel& channel, int32_t frame,
                                   J3Animation* animation = nullptr);
