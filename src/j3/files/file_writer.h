// Writes scenes, models and animations as the files that scene_reader.h reads. Writing changes none
// of them.
//
// Files have no place for what scripts have placed, aimed or switched, nor for effects, texts,
// particles, fog and skies. Read back, all lists stand in reverse order.
//
// The player calls none of this.

#pragma once

#include <cstdint>

#include "j3/animation/channel.h"
#include "j3/scene/world.h"

// All channels get this timing in place of their own. With `convert_up`, the cameras' up is written
// as (x, z, -y), for eye frames that lie that way; else as the eye frame sees it.
Vector<uint8_t> J3f_EncodeScene(const J3Scene& scene, bool convert_up, const ChannelTiming& timing);
Vector<uint8_t> J3f_EncodeModel(const J3Model& model);
Vector<uint8_t> J3f_EncodeAnimation(const J3Channel& channel, const ChannelTiming& timing);
