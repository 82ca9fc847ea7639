// HTML source as the plain text that scripts, the caret and the selection see.
//
// One pass over the bytes: tags go, those that mean a break or a tab leave one behind, and a few
// character references are read. It is less exact than the parser that lays the text out, and
// content relies on the difference: "<br>" breaks the line here, "<br/>" does not.

#pragma once

#include <cstdint>
#include <string_view>

#include "base/memory.h"

// With `condense_white`, white space between words becomes one blank.
String q5_HTMLtoEditText(std::string_view html, bool condense_white);

// The text with "&lt;", "&gt;", "&amp;", "&quot;" and "&nbsp;" as the characters they stand for.
String decode_references(std::string_view text);

// Up to six hexadecimal digits as a colour. A character that is no digit counts as 0, and missing
// digits at the end do too: "F" is 0xF00000.
uint32_t HEXAscii2Int(std::string_view text);
