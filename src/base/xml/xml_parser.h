// XML text to a tree.
//
// Lenient where content has come to rely on it: text in front of the first tag is skipped, elements
// may stay open at the end, and attributes need no "=". The first error ends the parse; what was
// built before it stays, and the document tells the error as its status.

#pragma once

#include <cstdint>
#include <string_view>

#include "base/xml/xml_tree.h"

struct XmlParseOptions {
    // Drops texts of nothing but white space, and all behind the last ">".
    bool ignore_white = false;
    // Else an end tag may differ from its start tag in the case of A to Z.
    bool exact_end_tags = true;
};

// Reads a text, up to its first NUL, into the document of `node`, behind what the document holds
// already. Returns `node`, after an error the document. `loaded_length` is for q5a_xmlLoadedLen. A
// node without a document stays as it is.
XmlNode& q5a_xmlParseStr(XmlNode& node, std::string_view text, uint32_t loaded_length,
                         const XmlParseOptions& options = {});
