// Reads 3D files: scenes ("J3S "), models ("J3M ") and animations ("J3A ").
//
// Chunks that are not known are skipped. Reading ends at the first damage, and what has been read
// until then stays where it is. Worlds and models are told all that has changed in them.

#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "j3/animation/channel.h"
#include "j3/files/chunks.h"
#include "j3/scene/world.h"

// Each answers 0 or kJ3FileUnreadable.

// The objects are added to the world, also under names that are taken. Cameras, lights and channels
// find their frames in the models before them. The first camera becomes the active one.
int32_t J3f_DecodeScene(J3Scene& scene, std::span<const uint8_t> file);

// The frames take the place of those that the model has.
int32_t J3f_DecodeModel(J3Model& model, std::span<const uint8_t> file);

// The animations are added to those that the channel has, and it takes the file's name and timing.
int32_t J3f_DecodeAnimation(J3Channel& channel, std::span<const uint8_t> file);

// The same for a path from the context's base directory. False, with a line in the log, for a file
// that is missing or damaged.
bool J3_LoadSceneFromFile(J3Scene& scene, std::string_view path);
bool J3_LoadModelFromFile(J3Model& model, std::string_view path);
bool J3_LoadChannelFromFile(J3Channel& channel, std::string_view path);
