#include "base/byte_strings.h"

#include <algorithm>

constinit const std::array<uint8_t, 256> brumova_str_equal_table = [] {
    std::array<uint8_t, 256> table{};
    for (int byte = 0; byte < 256; ++byte) {
        table[size_t(byte)] = uint8_t(byte >= 'A' && byte <= 'Z' ? byte - 'A' + 'a' : byte);
    }
    return table;
}();

namespace {

// For a first byte from 0x80 on.
size_t size_of_local_character(std::string_view text)
{
    if (text.size() == 1) return 1;
    // Up to lead byte 0xC6 Korean syllables have trail bytes from 0x41 on, Chinese characters from
    // 0x40 on. Behind it these are 0xA1 and, but for rare ones, 0x80.
    const uint8_t first_trail = uint8_t(text[0]) <= 0xC6 ? 0x40 : 0x80;
    return uint8_t(text[1]) < first_trail ? 1 : 2;
}

}  // namespace

bool str_equal_loose(std::string_view s1, std::string_view s2)
{
    return std::ranges::equal(s1, s2, {}, folded, folded);
}

bool begins_loosely(std::string_view text, std::string_view beginning)
{
    return str_equal_loose(text.substr(0, beginning.size()), beginning);
}

size_t character_size(std::string_view text, bool utf8)
{
    if (text.empty()) return 0;
    const auto lead = uint8_t(text.front());
    if (lead < 0x80) return 1;
    if (!utf8) return size_of_local_character(text);
    return std::min<size_t>(lead < 0xE0 ? 2 : 3, text.size());
}

size_t strlen_kor(std::string_view text, bool utf8)
{
    size_t count = 0;
    for (; !text.empty(); ++count) text.remove_prefix(character_size(text, utf8));
    return count;
}

size_t script_strlen_kor(std::string_view text, bool utf8)
{
    return utf8 ? strlen_kor(text, true) : text.size();
}

size_t charlen_to_bytelen(std::string_view text, size_t count, bool ucs2)
{
    if (ucs2) return count * 2;
    const size_t size = text.size();
    for (; count > 0 && !text.empty(); --count) text.remove_prefix(character_size(text, false));
    return size - text.size();
}

size_t strlen_ucs2(const char16_t* text) { return std::char_traits<char16_t>::length(text); }
