// Reads what belongs to one action from its byte code, and never beyond: what goes past the end
// reads as zero.

#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>

struct vparser {
    const uint8_t* position = nullptr;
    const uint8_t* end = nullptr;
    uint8_t bits = 0;  // the byte of the last bit field
    uint8_t bits_left = 0;
};

inline size_t bytes_left(const vparser& reader) { return size_t(reader.end - reader.position); }

// A number with its lowest byte first, as the processor has it.
template <class Number>
Number read_number(vparser& reader)
{
    static_assert(std::endian::native == std::endian::little);
    Number number = 0;
    if (bytes_left(reader) < sizeof(number)) {
        reader.position = reader.end;
        return number;
    }
    std::memcpy(&number, reader.position, sizeof(number));
    reader.position += sizeof(number);
    return number;
}

inline uint8_t vparser_get_byte(vparser& reader)
{
    return reader.position < reader.end ? *reader.position++ : 0;
}
inline uint16_t vparser_get_word(vparser& reader) { return read_number<uint16_t>(reader); }
inline uint32_t vparser_get_dword(vparser& reader) { return read_number<uint32_t>(reader); }

// A double is stored as two little-endian words, the high one first.
inline double read_double(vparser& reader)
{
    const uint64_t high = vparser_get_dword(reader);
    return std::bit_cast<double>(high << 32 | vparser_get_dword(reader));
}

// The text up to the next NUL, which is passed over. It lies within the byte code.
inline std::string_view vparser_get_string_no_malloc(vparser& reader)
{
    const char* const text = reinterpret_cast<const char*>(reader.position);
    const size_t length = strnlen(text, bytes_left(reader));
    reader.position += std::min(length + 1, bytes_left(reader));
    return {text, length};
}

// The next bytes, or as many as there are.
inline std::span<const uint8_t> vparser_get_block(vparser& reader, size_t size)
{
    const std::span<const uint8_t> block(reader.position, std::min(size, bytes_left(reader)));
    reader.position += block.size();
    return block;
}

// ---- The player calls none of this

inline uint32_t vparser_get_triple(vparser& reader)
{
    const uint32_t low = vparser_get_word(reader);
    return low | uint32_t{vparser_get_byte(reader)} << 16;
}

// Fields of up to 32 bits, the highest bit first. The first one begins with a new byte.
inline void vparser_bits_ready(vparser& reader) { reader.bits_left = 0; }

inline uint32_t vparser_get_ubits(vparser& reader, uint32_t count)
{
    uint32_t field = 0;
    for (; count > 0; --count) {
        if (reader.bits_left == 0) {
            reader.bits = vparser_get_byte(reader);
            reader.bits_left = 8;
        }
        field = field << 1 | (reader.bits >> --reader.bits_left & 1);
    }
    return field;
}

inline int32_t vparser_get_sbits(vparser& reader, uint32_t count)
{
    if (count == 0) return 0;
    return int32_t(vparser_get_ubits(reader, count) << (32 - count)) >> (32 - count);
}
