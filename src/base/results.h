// What functions answer that can fail: kSuccess, or one of the negative numbers. Hosts see them.
//
// A few functions differ:
// - 0 is success for q5_actorPoolSetParser, and for the walks over the stage: to bring it up to
//   date, to move a part of it, and to draw it.
// - 0 is failure for what brings up the screen, and for most of what hosts call (player_wrapper.h).
// - A goto answers 0 when there is no such frame, and J3_RenderWorld without an active camera.
// - Opening a movie gives the number of its pool.
// - A variable that the host sets gives 2 when a setter has taken it.

#pragma once

#include <cstdint>

inline constexpr int32_t kSuccess = 1;
inline constexpr int32_t kFailure = -1;
inline constexpr int32_t kNoTarget = -2;  // a variable of the host has no place
inline constexpr int32_t kOutOfMemory = -11;
inline constexpr int32_t kMalformedData = -40;
