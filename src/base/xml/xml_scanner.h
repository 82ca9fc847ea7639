// Steps through XML text: characters by their meaning, and the attributes of a tag.
//
// Places are offsets into the text; the end of the text is one of them and never read.

#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

#include "base/xml/xml_attributes.h"

enum XmlCharacterClass : uint8_t {
    kXmlWhite = 1,
    kXmlEndsTag = 2,
    kXmlEquals = 4,
    kXmlQuote = 8,
    kXmlBeginsName = 16,
};

bool xml_is(char character, uint8_t classes);

// The next place from `at` on with a character of these classes, or with another one; else the end.
size_t xml_find(std::string_view text, size_t at, uint8_t classes);
size_t xml_skip(std::string_view text, size_t at, uint8_t classes);

struct XmlAttributeText {
    std::string_view name;  // empty when there is only a value
    std::optional<std::string_view> value;
    char open_quote = 0;  // of a value without an end

    XmlAttribute decoded() const;
};

// Reads an attribute and goes on behind it. Only what stands in quotes is a value.
XmlAttributeText read_xml_attribute(std::string_view text, size_t& at);

// Goes on behind the white space after an attribute. False when another attribute follows without
// any.
bool pass_xml_separator(std::string_view text, size_t& at);
