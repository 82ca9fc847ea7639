// zlib data inflated block by block, with the engine's memory.
//
// A decoder works on one stream at a time: from a first call up to the call that does not ask for
// another one.

#pragma once

#include <cstdint>
#include <span>

#include "base/memory.h"

struct z_stream_s;

struct InflateDecoder {
    InflateDecoder();
    ~InflateDecoder();

    Owned<z_stream_s> stream;  // none between two streams
};

enum class InflatePhase { first = 0, further = 1, last = 2 };

struct InflateBlock {
    std::span<const uint8_t> input;
    std::span<uint8_t> output;  // taken in the first phase; later calls go on where it was left
    InflatePhase phase = InflatePhase::first;

    // Written back, counted from the start of the stream.
    size_t total_input = 0;
    size_t total_output = 0;
};

enum class InflateResult : int32_t {
    call_again = 1,  // the input is used up, or the output is full
    finished = 0,
    unfinished = -1,  // the last call did not reach the end
    corrupt = -2,
    out_of_memory = -3,
    refused = -4,
};

InflateResult q5a_ZLIB_DecodeBlockas(InflateDecoder& decoder, InflateBlock& block);

// ---- The player calls none of this

// None without memory.
Owned<InflateDecoder> q5a_LZ_InitDecoderas();

// As q5a_ZLIB_DecodeBlockas, but it also returns at the end of each DEFLATE block.
InflateResult q5a_KTLZ_DecodeBlockas(InflateDecoder& decoder, InflateBlock& block);

// Reads the code tables that begin a bare DEFLATE block: `call_again` when they are sound.
InflateResult q5a_KTLZ_DecodeTableas(std::span<const uint8_t> block);
