// Writes UTF-8 in its first form, where a character may take up to six bytes.

#pragma once

#include <cstdint>

#include "base/memory.h"

inline void append_utf8(String& target, uint32_t code)
{
    if (code < 0x80) {
        target += char(code);
        return;
    }
    int following = 1;
    while (following < 5 && code >> (5 * following + 6) != 0) ++following;

    const uint32_t lead = 0xFF00u >> (following + 1);
    target += char(lead | code >> (6 * following));
    while (following-- > 0) target += char(0x80 | (code >> (6 * following) & 0x3F));
}
