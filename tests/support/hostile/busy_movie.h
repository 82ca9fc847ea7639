// Random movies in which something happens to one or two actors in each frame. More would hide
// what was forgotten, since one rectangle around all changes is drawn.

#pragma once

#include <cstdint>
#include <vector>

inline constexpr int kBusyWidth = 120, kBusyHeight = 100;
inline constexpr int kBusyFrames = 15;

std::vector<uint8_t> busy_movie(uint32_t seed);
