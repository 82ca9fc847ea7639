// Numbers as files store them: up to four bytes, at any address.

#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

// The lowest byte comes first.
constexpr uint32_t read_little_endian(std::span<const uint8_t> bytes)
{
    uint32_t number = 0;
    for (size_t i = 0; i < bytes.size(); ++i) number |= uint32_t{bytes[i]} << 8 * i;
    return number;
}

// The highest byte comes first.
constexpr uint32_t read_big_endian(std::span<const uint8_t> bytes)
{
    uint32_t number = 0;
    for (const uint8_t byte : bytes) number = number << 8 | byte;
    return number;
}
