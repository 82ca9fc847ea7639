// Variables as text: name=value&name=value.
//
// The format is loose on both sides. The writer turns blanks into "+" and escapes nothing else, so
// a value with "&" or "=" comes back different if nobody has escaped it; the reader takes back
// escapes in values, not in names.

#pragma once

#include <span>
#include <string_view>

#include "base/memory.h"

struct UrlVariable {
    String name;
    String value;
};

// Leaves out the members "contentType" and "__proto__", which belong to the object, not to its
// data.
String write_url_variables(std::span<const UrlVariable> variables);

// All pairs in the order of the text; of equal names the later one counts.
Vector<UrlVariable> read_url_variables(std::string_view text);
