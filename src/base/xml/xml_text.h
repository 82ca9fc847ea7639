// Text as XML writes it: characters that mean something to a parser stand as references, and lines
// end with a line feed.

#pragma once

#include <string_view>

#include "base/memory.h"

// The text that is meant. References are read once, and only with `references`: the five named ones
// and those by number, which become UTF-8 whatever the encoding of the text. Others stay as they
// are.
String gxml_decode(std::string_view text, bool references);

// Appends a text so that it can be read back. It ends at its first NUL; other control characters
// become blanks, and carriage returns are left out.
void gxml_ampencode(String& target, std::string_view text);
