// What functions answer when they fail. Success is 1, or 0 when there was nothing to do. Hosts see
// these numbers.

#pragma once

#include <cstdint>

inline constexpr int32_t kFailure = -1;
inline constexpr int32_t kOutOfMemory = -11;
inline constexpr int32_t kMalformedData = -40;
