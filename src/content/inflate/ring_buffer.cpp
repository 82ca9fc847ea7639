#include "content/inflate/ring_buffer.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "base/byte_order.h"

namespace {

// The first stretch of `size` bytes from `position` on that does not run over the memory's end.
size_t unbroken(const RingBuffer& ring, size_t position, size_t size)
{
    return std::min(size, ring.capacity - position);
}

void take(RingBuffer& ring, size_t size)
{
    ring.read_position += size;
    if (ring.read_position >= ring.capacity) ring.read_position -= ring.capacity;
    ring.count -= size;
}

}  // namespace

RingBuffer::RingBuffer(const uint8_t* data, uint8_t* memory, size_t capacity, size_t count)
    : data(data), memory(memory), capacity(capacity), count(count), written(count)
{
}

RingBuffer::RingBuffer(size_t capacity) : own_memory(capacity), capacity(capacity)
{
    data = memory = own_memory.data();
}

RingBuffer RingBuffer::over(std::span<uint8_t> memory)
{
    return RingBuffer(memory.data(), memory.data(), memory.size(), 0);
}

RingBuffer RingBuffer::holding(std::span<const uint8_t> bytes)
{
    return RingBuffer(bytes.data(), nullptr, bytes.size(), bytes.size());
}

bool q5_Buffer_popBlock(RingBuffer& ring, std::span<uint8_t> target)
{
    if (target.size() > ring.count) return false;
    while (!target.empty()) {
        const size_t size = unbroken(ring, ring.read_position, target.size());
        std::memcpy(target.data(), ring.data + ring.read_position, size);
        take(ring, size);
        target = target.subspan(size);
    }
    return true;
}

bool q5_Buffer_pushBlock(RingBuffer& ring, std::span<const uint8_t> source)
{
    if (source.size() > ring.free_space()) return false;
    while (!source.empty()) {
        const size_t position = ring.write_position();
        const size_t size = unbroken(ring, position, source.size());
        std::memcpy(ring.memory + position, source.data(), size);
        q5_Buffer_added(ring, size);
        source = source.subspan(size);
    }
    return true;
}

bool q5_Buffer_pop32Rev(RingBuffer& ring, uint32_t& value)
{
    std::array<uint8_t, 4> bytes;
    if (!q5_Buffer_popBlock(ring, bytes)) return false;
    value = read_little_endian(bytes);
    return true;
}

bool q5_Buffer_forward(RingBuffer& ring, size_t size)
{
    if (size > ring.count) return false;
    take(ring, size);
    return true;
}

bool q5_Buffer_transferFrom(RingBuffer& target, RingBuffer& source, size_t size)
{
    return q5_Buffer_copyFrom(target, source, size) && q5_Buffer_forward(source, size);
}

bool q5_Buffer_copyFrom(RingBuffer& target, const RingBuffer& source, size_t size)
{
    if (size > source.count || size > target.free_space()) return false;
    const size_t before_end = unbroken(source, source.read_position, size);
    q5_Buffer_pushBlock(target, {source.data + source.read_position, before_end});
    q5_Buffer_pushBlock(target, {source.data, size - before_end});
    return true;
}

bool q5_Buffer_duplicate(RingBuffer& ring, size_t length, size_t distance)
{
    if (length > ring.free_space()) return false;
    while (length > 0) {
        const size_t target = ring.write_position();
        size_t size = unbroken(ring, target, length);
        if (distance > ring.written) {
            size = std::min(size, distance - ring.written);
            std::memset(ring.memory + target, 0, size);
        } else {
            const size_t source = (target < distance ? target + ring.capacity : target) - distance;
            size = std::min(unbroken(ring, source, size), distance);
            std::memmove(ring.memory + target, ring.memory + source, size);
        }
        q5_Buffer_added(ring, size);
        length -= size;
    }
    return true;
}

void q5_Buffer_added(RingBuffer& ring, size_t size)
{
    ring.count += size;
    ring.written = std::min(ring.capacity, ring.written + size);
}

void q5_Buffer_loadBits(RingBuffer& ring)
{
    while (ring.bit_count <= 56 && ring.count > 0) {
        ring.bits |= uint64_t{ring.data[ring.read_position]} << ring.bit_count;
        ring.bit_count += 8;
        take(ring, 1);
    }
}

bool q5_Buffer_readBits(RingBuffer& ring, uint32_t& value, uint32_t count)
{
    if (ring.bit_count < count) q5_Buffer_loadBits(ring);
    if (ring.bit_count < count) return false;
    value = uint32_t(ring.bits & ((uint64_t{1} << count) - 1));
    return true;
}

void q5_Buffer_popBits(RingBuffer& ring, uint32_t count)
{
    ring.bits >>= count;
    ring.bit_count -= count;
}

void q5_Buffer_returnBits(RingBuffer& ring)
{
    const size_t size = ring.bit_count / 8;
    ring.read_position =
        (ring.read_position < size ? ring.read_position + ring.capacity : ring.read_position) -
        size;
    ring.count += size;
    ring.bit_count %= 8;
    ring.bits &= (uint64_t{1} << ring.bit_count) - 1;
}

void q5_Buffer_reset(RingBuffer& ring)
{
    ring.read_position = ring.count = ring.written = 0;
    ring.bits = ring.bit_count = 0;
}
