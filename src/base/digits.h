#pragma once

#include <cstdint>

// The value of a digit of a number up to base 16, in either case; 16 for all other characters.
constexpr uint32_t digit_value(char character)
{
    if (character >= '0' && character <= '9') return uint32_t(character - '0');
    if (character >= 'a' && character <= 'f') return uint32_t(character - 'a' + 10);
    if (character >= 'A' && character <= 'F') return uint32_t(character - 'A' + 10);
    return 16;
}
