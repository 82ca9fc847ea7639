// Texts of bytes, as names and lengths in content need them.
//
// Content below SWF 7 compares names without regard to the case of A to Z; all else compares
// exactly. Up to SWF 5 texts are in the local Korean code page; above it they are UTF-8. A
// character that its text cuts short counts with the bytes that are there.
//
// In the code page a byte from 0x80 on begins a character of two bytes. But many old movies come
// from the west of Europe: where the next byte cannot go on like that, the first one is a letter.

#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>

// Each byte, with A to Z as a to z.
extern const std::array<uint8_t, 256> brumova_str_equal_table;

inline char folded(char byte) { return char(brumova_str_equal_table[uint8_t(byte)]); }

inline bool str_equal(std::string_view s1, std::string_view s2) { return s1 == s2; }
bool str_equal_loose(std::string_view s1, std::string_view s2);
bool begins_loosely(std::string_view text, std::string_view beginning);

// What stands in front of the first NUL.
template <class Character>
std::basic_string_view<Character> up_to_nul(std::basic_string_view<Character> text)
{
    return text.substr(0, text.find(Character()));
}

// Bytes of the character that begins the text: 0 for an empty text.
size_t character_size(std::string_view text, bool utf8);

// Characters in the text.
size_t strlen_kor(std::string_view text, bool utf8);

// The length that scripts see: characters of UTF-8, bytes of the local code page.
size_t script_strlen_kor(std::string_view text, bool utf8);

// ---- The player calls none of this

// Bytes that the first `count` characters take: two each for UCS-2, else by the local code page.
size_t charlen_to_bytelen(std::string_view text, size_t count, bool ucs2);

// Units before the closing zero unit.
size_t strlen_ucs2(const char16_t* text);
