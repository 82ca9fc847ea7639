// Frames are read again for a goto or a call. The mode tells which of their tags have an effect.

#pragma once

#include <cstdint>

enum class ReplayMode : uint8_t {
    none = 0,
    go_to = 1,        // display-list tags count; sounds and the target's scripts do not
    call = 2,         // nothing counts
    called_frame = 3  // only the scripts count
};
