// The data of a coded block: literals, and copies of what came before.

#pragma once

#include <cstddef>

#include "content/inflate/ring_buffer.h"
#include "content/inflate/zlib_result.h"

struct CodeTables;

// A copy of which the output ring had no room for all.
struct PendingCopy {
    size_t length = 0;
    size_t distance = 0;
};

// Decodes up to the block's end, which is answered as block_finished.
ZlibResult decode_coded_data(const CodeTables& codes, PendingCopy& pending, RingBuffer& input,
                             RingBuffer& output);
