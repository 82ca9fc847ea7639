// Text between the local Korean code page, UCS-2 and UTF-8.
//
// Content below SWF 6 keeps its text in the local code page (EUC-KR), where character_size tells
// what is a character: a syllable or symbol of two bytes, or a letter. Later content keeps it in
// UTF-8 with at most three bytes for a character. Device fonts take UCS-2. What the other side
// lacks becomes "?".
//
// A text ends at its first NUL, or in front of a character that its end cuts short.

#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "base/memory.h"

using Ucs2String =
    std::basic_string<char16_t, std::char_traits<char16_t>, KernelAllocator<char16_t>>;

// Single characters.

// Writes 1 to 3 bytes and tells how many.
size_t q5_toUTF8(std::span<char, 3> target, char16_t unit);

// Reads the first character and tells how many bytes it takes, 0 for an empty or cut one. Only the
// first byte decides on the size; the others are taken as they come.
size_t q5_fromUTF8(char16_t& unit, std::string_view source);

// '?' for a character without a counterpart.
char16_t q5_getUnicode(uint8_t lead, uint8_t trail);

// The first character of a text in the local code page, which loses its bytes. The lead byte is in
// the high byte. None at the end, which may be half a syllable.
std::optional<char16_t> take_local_character(std::string_view& text);

// The lead byte in the high byte; 0x3F3F, which is "??", for a character without a counterpart.
uint16_t q5_getKSC5601(char16_t unit);

// Whole texts.

// Of characters as take_local_character gives them. What looks like one that the code page lacks is
// two letters, such as "öß".
Ucs2String unicode_of_local(std::u16string_view characters);

String q5_ksc2utf8(std::string_view local);
String q5_utf82ksc(std::string_view utf8);
Ucs2String q5_utf82unicode(std::string_view utf8);
String q5_unicode2utf8(std::u16string_view units);

// ---- The player calls none of this

// Units up to 0xFF that the code page lacks become one byte as they are.
String q5_unicode2ksc(std::u16string_view units);
