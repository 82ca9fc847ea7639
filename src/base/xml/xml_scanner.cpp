#include "base/xml/xml_scanner.h"

#include <array>
#include <utility>

#include "base/xml/xml_text.h"

namespace {

constexpr auto kClasses = [] {
    std::array<uint8_t, 256> classes{};
    const auto add = [&](std::string_view characters, uint8_t character_class) {
        for (const char character : characters) classes[uint8_t(character)] = character_class;
    };
    add(" \t\r\n", kXmlWhite);
    add("/>", kXmlEndsTag);
    add("=", kXmlEquals);
    add("\"'", kXmlQuote);
    add("123456789_:", kXmlBeginsName);
    add("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz", kXmlBeginsName);
    for (size_t byte = 0x80; byte < classes.size(); ++byte) classes[byte] = kXmlBeginsName;
    return classes;
}();

}  // namespace

bool xml_is(char character, uint8_t classes)
{
    return (kClasses[uint8_t(character)] & classes) != 0;
}

size_t xml_find(std::string_view text, size_t at, uint8_t classes)
{
    while (at < text.size() && !xml_is(text[at], classes)) ++at;
    return at;
}

size_t xml_skip(std::string_view text, size_t at, uint8_t classes)
{
    while (at < text.size() && xml_is(text[at], classes)) ++at;
    return at;
}

XmlAttribute XmlAttributeText::decoded() const
{
    std::optional<String> decoded_value;
    if (value) decoded_value = gxml_decode(*value, true);
    return {String(name), std::move(decoded_value)};
}

XmlAttributeText read_xml_attribute(std::string_view text, size_t& at)
{
    const size_t name_end = xml_find(text, at, kXmlWhite | kXmlEndsTag | kXmlEquals);
    const std::string_view name = text.substr(at, name_end - at);
    at = xml_skip(text, name_end, kXmlWhite | kXmlEquals);
    if (at == name_end || at == text.size() || !xml_is(text[at], kXmlQuote)) return {name, {}};

    const char quote = text[at];
    const size_t value_end = text.find(quote, at + 1);
    if (value_end == std::string_view::npos) return {name, {}, quote};
    const std::string_view value = text.substr(at + 1, value_end - at - 1);
    at = value_end + 1;
    return {name, value};
}

bool pass_xml_separator(std::string_view text, size_t& at)
{
    const size_t begin = at;
    at = xml_skip(text, at, kXmlWhite);
    return at > begin || at == text.size() || xml_is(text[at], kXmlEndsTag);
}
