// How far a decoder came. A decoder of blocks says block_finished when its block is done.

#pragma once

enum class ZlibResult {
    malformed = -1,
    needs_input = 2,
    block_finished = 3,
    output_full = 4,
    finished = 5,
};
