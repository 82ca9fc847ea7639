// A byte ring: bytes are added at one end and taken at the other, and the memory between is used
// again. Its reader can also take single bits, the lowest of each byte first.
//
// The inflater reads from one ring and writes to another. Bytes that were taken stay in the memory
// until new ones replace them, so the ring it writes to is also its window on what came before.
//
// Operations that the ring has too few bytes or too little room for answer false and change
// nothing.

#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "base/memory.h"

struct RingBuffer {
    // An empty ring with memory of its own.
    explicit RingBuffer(size_t capacity);

    // An empty ring over the caller's memory, which must live as long.
    static RingBuffer over(std::span<uint8_t> memory);

    // A ring that holds the caller's bytes and takes no others.
    static RingBuffer holding(std::span<const uint8_t> bytes);

    RingBuffer(const RingBuffer&) = delete;
    RingBuffer& operator=(const RingBuffer&) = delete;

    size_t free_space() const { return memory ? capacity - count : 0; }
    size_t write_position() const
    {
        const size_t position = read_position + count;
        return position < capacity ? position : position - capacity;
    }

    Vector<uint8_t> own_memory;
    const uint8_t* data = nullptr;
    uint8_t* memory = nullptr;  // the same place; null when the bytes may only be read
    size_t capacity = 0;
    size_t read_position = 0;
    size_t count = 0;    // bytes held
    size_t written = 0;  // bytes of the memory that were ever filled, at most `capacity`

    uint64_t bits = 0;       // taken from the ring but not yet used; the next one is the lowest
    uint32_t bit_count = 0;  // of those; all higher bits are 0

private:
    RingBuffer(const uint8_t* data, uint8_t* memory, size_t capacity, size_t count);
};

bool q5_Buffer_popBlock(RingBuffer& ring, std::span<uint8_t> target);
bool q5_Buffer_pushBlock(RingBuffer& ring, std::span<const uint8_t> source);

// Takes four bytes as a number, the lowest first.
bool q5_Buffer_pop32Rev(RingBuffer& ring, uint32_t& value);

// Takes bytes without looking at them.
bool q5_Buffer_forward(RingBuffer& ring, size_t size);

// Moves bytes from one ring to the other, or copies those that come next in `source`.
bool q5_Buffer_transferFrom(RingBuffer& target, RingBuffer& source, size_t size);
bool q5_Buffer_copyFrom(RingBuffer& target, const RingBuffer& source, size_t size);

// Adds `length` bytes that repeat what stands `distance` bytes behind the end, those just added
// included. What lies behind the first byte ever written reads as 0.
bool q5_Buffer_duplicate(RingBuffer& ring, size_t length, size_t distance);

// Counts bytes as held that were written straight into the memory behind the end.
void q5_Buffer_added(RingBuffer& ring, size_t size);

// Bits. `loadBits` takes as many as the reader can keep, at least 57 unless the ring runs empty.
void q5_Buffer_loadBits(RingBuffer& ring);

// Looks at the next `count` bits, at most 57, and leaves them where they are.
bool q5_Buffer_readBits(RingBuffer& ring, uint32_t& value, uint32_t count);

// Drops bits that were looked at.
void q5_Buffer_popBits(RingBuffer& ring, uint32_t count);

// Gives the whole bytes among the unused bits back to the ring, so that at most 7 bits remain. The
// memory must not have been added to since they were taken.
void q5_Buffer_returnBits(RingBuffer& ring);

// ---- The player calls none of this

// Drops all bytes and bits, and forgets what was there before them.
void q5_Buffer_reset(RingBuffer& ring);

// Parts of a number, counted from the lowest.
constexpr uint8_t q5_ExtractByteFromUint32(uint32_t value, uint32_t index)
{
    return uint8_t(value >> 8 * index);
}
constexpr bool q5_ExtractBitFromByte(uint8_t value, uint32_t index) { return value >> index & 1; }
