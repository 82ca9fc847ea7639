// A whole movie that is started, ticked and touched.

#include "fuzz/fuzzed_player.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    FuzzedPlayer({data, size}).play();
    return 0;
}
