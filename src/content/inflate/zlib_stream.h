// Inflates zlib streams.
//
// A decoder reads one stream from a ring and writes to another. It stops when either has to be
// served and goes on at the next call, so that a stream can come and leave in pieces of any size.
// The ring it writes to is its window: unless it takes the whole output, it needs room for 64 KB.
//
// The checksum behind the last block is not read.

#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "base/memory.h"
#include "content/inflate/coded_data.h"
#include "content/inflate/ring_buffer.h"
#include "content/inflate/zlib_result.h"

struct Inflated {
    ZlibResult result = ZlibResult::malformed;  // never block_finished
    size_t size = 0;                            // bytes written to the target
};

// Inflates as much as the target holds. Each caller decides what a stream that is cut
// (needs_input) or longer than the target (output_full) means to it. A few bytes of the target
// behind the written ones may be set to 0.
Inflated inflate_whole(std::span<const uint8_t> source, std::span<uint8_t> target);

struct DynamicCodes;

struct ZlibDecoder {
    // Both rings must live as long as the decoder.
    ZlibDecoder(RingBuffer& input, RingBuffer& output);
    ~ZlibDecoder();

    enum class State {
        zlib_header,
        dictionary_id,
        block_header,
        stored_length,
        stored_data,
        codes,
        coded_data,
        finished,
        malformed,
    };

    RingBuffer& input;
    RingBuffer& output;
    State state = State::zlib_header;
    bool in_last_block = false;
    size_t stored_bytes_left = 0;
    const CodeTables* codes = nullptr;  // of the present block
    PendingCopy pending;
    Owned<DynamicCodes> dynamic_codes;  // made when the first block comes that needs them
};

// Works until it must stop, at the latest at the end of a block; call it again while it answers
// block_finished. After `finished` and `malformed` every further call answers the same.
ZlibResult q5_ZLIB_decode(ZlibDecoder& decoder);

bool q5_ZLIB_isFinished(const ZlibDecoder& decoder);
