#include "base/utf8.h"

namespace {

constexpr size_t size_told_by(uint8_t lead)
{
    return lead < 0x80   ? 1
           : lead < 0xC2 ? 0
           : lead < 0xE0 ? 2
           : lead < 0xF0 ? 3
           : lead < 0xF5 ? 4
                         : 0;
}

}  // namespace

std::optional<char32_t> take_utf8(std::string_view& text)
{
    static constexpr char32_t smallest_of_size[] = {0, 0, 0x80, 0x800, 0x10000};

    const auto lead = uint8_t(text[0]);
    const size_t size = size_told_by(lead);
    if (size == 0 || size > text.size()) return {};
    char32_t character = size == 1 ? lead : lead & (0x7Fu >> size);
    for (const char byte : text.substr(1, size - 1)) {
        if ((uint8_t(byte) & 0xC0) != 0x80) return {};
        character = character << 6 | (uint8_t(byte) & 0x3F);
    }
    if (character < smallest_of_size[size] || character > 0x10FFFF) return {};
    text.remove_prefix(size);
    return character;
}
