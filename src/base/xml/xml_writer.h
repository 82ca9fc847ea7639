// A tree as XML text.

#pragma once

#include "base/memory.h"
#include "base/xml/xml_tree.h"

// The node and all below it. Of a document only the content is written: no declaration, no
// document type and no processing instructions. Unless `compact`, each tag and text ends its line.
String q5a_xmlToString(const XmlNode& node, bool compact);
