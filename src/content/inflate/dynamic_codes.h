// The codes that a block brings along: the length of each code, itself written in codes.

#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "content/inflate/huffman_tables.h"
#include "content/inflate/ring_buffer.h"
#include "content/inflate/zlib_result.h"

struct DynamicCodes {
    // Of the codes that the lengths are written in.
    static constexpr size_t kLengthSymbols = 19;
    static constexpr uint32_t kLengthRootBits = 7;

    enum class State { counts, lengths_of_length_codes, code_lengths };

    State state = State::counts;
    size_t length_code_count = 0;
    size_t literal_count = 0;
    size_t distance_count = 0;
    size_t read = 0;  // lengths read of the present kind
    std::array<uint8_t, kLengthSymbols> length_code_lengths = {};
    std::array<CodeEntry, 1 << kLengthRootBits> length_codes = {};
    std::array<uint8_t, kLiteralSymbols + kDistanceSymbols> lengths = {};  // of both alphabets

    CodeTables tables;
};

// Reads the codes at the start of a block and builds `tables`. Answers block_finished when they
// stand; the next call begins with the next block.
ZlibResult read_dynamic_codes(DynamicCodes& codes, RingBuffer& input);
