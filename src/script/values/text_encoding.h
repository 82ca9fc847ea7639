// The texts of scripts: walking over their characters, comparing them, escaping them, and taking in
// what was loaded.
//
// A character's size follows from its first byte. The UTF-8 flag tells the encoding: UTF-8 above
// SWF 5, the local code page below. Positions are in bytes; a character ends with its text.

#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

#include "base/memory.h"

// The position `count` characters further on, at most the text's end.
size_t vis_char_forward_kor(std::string_view text, size_t position, size_t count, bool utf8);

// `count` bytes from `start` on, as far as they are there; a negative count takes the rest.
String string_extract(std::string_view text, int32_t start, int32_t count);

// The text with A to Z as a to z.
String vis_toLowerCase(std::string_view text);

// -1, 0 or 1, without regard to the case of A to Z. Bytes from 0x80 on come before all others.
int vis_striCompare(std::string_view a, std::string_view b);
int vis_strniCompare(std::string_view a, std::string_view b, size_t count);

// Every byte that is no letter or digit, and none of `others`, as "%" and two hexadecimal digits.
String escape_text(std::string_view text, std::string_view others = "");

// "%" and two hexadecimal digits as their byte, "+" as a blank. A byte of 0 ends the text.
String unescape_text(std::string_view text);

// Loaded bytes as the text that scripts get: without a byte order mark, and in UTF-8 above SWF 5.
// With `use_codepage`, bytes without a mark are in the local code page; none when nothing of them
// can be converted.
std::optional<String> apply_useCodepage_to_loaded_data(std::string_view bytes, uint8_t swf_version,
                                                       bool use_codepage);

// ---- The player calls none of this

// Where character `index` begins, counted from 0; none when the text has no such character.
std::optional<size_t> vis_char_at_kor(std::string_view text, size_t index, bool utf8);

// Characters that begin from `begin` up to `end`, in UTF-8 whatever the content.
size_t vis_char_count_kor(std::string_view text, size_t begin, size_t end);
