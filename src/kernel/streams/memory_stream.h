// Bytes in memory that can be written, and grow with what is written. A content stream over them
// reads them back.
//
// The player calls none of this.

#pragma once

#include <algorithm>
#include <cstdint>
#include <span>

#include "base/memory.h"

struct MemoryStream {
    Vector<uint8_t> bytes;
    size_t position = 0;
};

inline void q5a_mioWrite(MemoryStream& stream, std::span<const uint8_t> bytes)
{
    const size_t end = stream.position + bytes.size();
    if (end > stream.bytes.size()) stream.bytes.resize(end);
    std::ranges::copy(bytes, stream.bytes.data() + stream.position);
    stream.position = end;
}
