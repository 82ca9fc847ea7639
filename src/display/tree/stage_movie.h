// A movie on the stage: the main movie, or one that was loaded into a clip. Each launch and each
// load makes one, and so does a duplicate of a clip that shows a loaded movie.
//
// An actor has the movie of its parent, unless it is the root of one itself. What the code of a
// movie sets up (timers, listeners, queued calls, scenes) holds the movie, and ends with it.

#pragma once

#include <cstdint>

#include "display/tree/actor_ref.h"

struct StageMovie {
    ActorRef root;             // the clip that shows it
    uint8_t pool_index = 0;    // of its characters in the library
    uint8_t swf_version = 0;   // decides how its names compare
    uint32_t content = 0;      // duplicates have the same; 0 for the main movie
    bool is_over = false;      // unloaded, replaced or removed
    bool load_pending = true;  // its onLoad comes after its first frame
};
