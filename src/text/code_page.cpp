#include "text/code_page.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "base/byte_strings.h"
#include "base/utf8.h"
#include "text/code_page_tables.h"

namespace {

constexpr char16_t kUnmappedUnit = '?';
constexpr uint16_t kUnmappedCode = 0x3F3F;

constexpr uint8_t kFirstLead = 0xA1;
constexpr uint8_t kLastLead = 0xC8;
constexpr uint8_t kFirstTrail = 0xA1;
constexpr uint8_t kLastTrail = 0xFE;
constexpr uint8_t kFirstHangulLead = 0xB0;
constexpr size_t kRowSize = kLastTrail - kFirstTrail + 1;

constexpr char16_t kFirstSyllable = 0xAC00;
constexpr char16_t kLastSyllable = 0xD7A3;

// What movies from the west of Europe have from 0x80 on. From 0xA0 on they have what Unicode has.
constexpr std::u16string_view kWesternSigns = u"€?‚ƒ„…†‡ˆ‰Š‹Œ?Ž??‘’“”•–—˜™š›œ?žŸ";

// The code page in the order of its codes.
constexpr auto KscRowTables = [] {
    std::array<char16_t, (kLastLead - kFirstLead + 1)* kRowSize> units = {};
    units.fill(kUnmappedUnit);
    for (const auto& [unit, code] : KscPairTable) {
        units[((code >> 8) - kFirstLead) * kRowSize + (code & 0xFF) - kFirstTrail] = unit;
    }
    std::ranges::copy(KscHangulSyllables,
                      units.begin() + (kFirstHangulLead - kFirstLead) * kRowSize);
    return units;
}();

// The code of each syllable, 0 for those that the code page lacks.
constexpr auto KscHangulTable = [] {
    std::array<uint16_t, kLastSyllable - kFirstSyllable + 1> codes = {};
    for (size_t i = 0; i < std::size(KscHangulSyllables); ++i) {
        codes[KscHangulSyllables[i] - kFirstSyllable] =
            uint16_t((kFirstHangulLead + i / kRowSize) << 8 | (kFirstTrail + i % kRowSize));
    }
    return codes;
}();

void append_code(String& text, uint16_t code)
{
    text += char(code >> 8);
    text += char(code);
}

char16_t unit_of_letter(char16_t letter)
{
    const size_t place = letter - 0x80u;
    return place < kWesternSigns.size() ? kWesternSigns[place] : letter;
}

char16_t unit_of_local(char16_t character)
{
    return character > 0xFF ? q5_getUnicode(uint8_t(character >> 8), uint8_t(character))
                            : unit_of_letter(character);
}

// Calls `add` with each character and its size up to the text's end.
template <class Add>
void for_each_unit(std::string_view utf8, Add add)
{
    char16_t unit = 0;
    while (const size_t size = q5_fromUTF8(unit, utf8)) {
        add(unit, size);
        utf8.remove_prefix(size);
    }
}

}  // namespace

size_t q5_toUTF8(std::span<char, 3> target, char16_t unit)
{
    if (unit <= 0x7F) {
        target[0] = char(unit);
        return 1;
    }
    if (unit <= 0x7FF) {
        target[0] = char(0xC0 | unit >> 6);
        target[1] = char(0x80 | (unit & 0x3F));
        return 2;
    }
    target[0] = char(0xE0 | unit >> 12);
    target[1] = char(0x80 | (unit >> 6 & 0x3F));
    target[2] = char(0x80 | (unit & 0x3F));
    return 3;
}

size_t q5_fromUTF8(char16_t& unit, std::string_view source)
{
    if (source.empty()) return 0;
    const uint8_t lead = uint8_t(source[0]);
    if (lead < 0x80) {
        unit = lead;
        return 1;
    }
    const size_t size = lead < 0xE0 ? 2 : 3;
    if (source.size() < size) return 0;
    const int second = uint8_t(source[1]) - 0x80;
    unit = size == 2 ? char16_t((lead - 0xC0) * 64 + second)
                     : char16_t((lead - 0xE0) * 4096 + second * 64 + uint8_t(source[2]) - 0x80);
    return size;
}

char16_t q5_getUnicode(uint8_t lead, uint8_t trail)
{
    if (lead < kFirstLead || lead > kLastLead) return kUnmappedUnit;
    if (trail < kFirstTrail || trail > kLastTrail) return kUnmappedUnit;
    return KscRowTables[(lead - kFirstLead) * kRowSize + trail - kFirstTrail];
}

std::optional<char16_t> take_local_character(std::string_view& text)
{
    if (text.empty()) return std::nullopt;
    const auto lead = uint8_t(text[0]);
    const bool is_half = text.size() == 1 && lead >= kFirstLead && lead <= kLastLead;
    if (is_half) return std::nullopt;
    const size_t size = character_size(text, false);
    const char16_t character = size == 1 ? lead : char16_t(lead << 8 | uint8_t(text[1]));
    text.remove_prefix(size);
    return character;
}

Ucs2String unicode_of_local(std::u16string_view characters)
{
    Ucs2String text;
    text.reserve(characters.size());
    for (const char16_t character : characters) {
        const char16_t unit = unit_of_local(character);
        const bool is_two_letters = character > 0xFF && unit == kUnmappedUnit;
        if (is_two_letters) text += unit_of_letter(character >> 8);
        text += is_two_letters ? unit_of_letter(character & 0xFF) : unit;
    }
    return text;
}

uint16_t q5_getKSC5601(char16_t unit)
{
    if (unit >= kFirstSyllable && unit <= kLastSyllable) {
        const uint16_t code = KscHangulTable[unit - kFirstSyllable];
        return code ? code : kUnmappedCode;
    }
    const auto pair = std::ranges::lower_bound(KscPairTable, unit, {}, &KscPair::unit);
    return pair != std::end(KscPairTable) && pair->unit == unit ? pair->code : kUnmappedCode;
}

String q5_ksc2utf8(std::string_view local)
{
    local = up_to_nul(local);
    String utf8;
    utf8.reserve(local.size());
    while (const auto character = take_local_character(local)) {
        append_utf8(utf8, unit_of_local(*character));
    }
    return utf8;
}

String q5_utf82ksc(std::string_view utf8)
{
    String local;
    local.reserve(utf8.size());
    for_each_unit(up_to_nul(utf8), [&](char16_t unit, size_t size) {
        if (size == 1) {
            local += char(unit);
        } else {
            append_code(local, q5_getKSC5601(unit));
        }
    });
    return local;
}

Ucs2String q5_utf82unicode(std::string_view utf8)
{
    Ucs2String units;
    units.reserve(utf8.size());
    for_each_unit(up_to_nul(utf8), [&](char16_t unit, size_t) { units += unit; });
    units.resize(up_to_nul(std::u16string_view(units)).size());
    return units;
}

String q5_unicode2utf8(std::u16string_view units)
{
    String utf8;
    for (const char16_t unit : up_to_nul(units)) append_utf8(utf8, unit);
    return utf8;
}

String q5_unicode2ksc(std::u16string_view units)
{
    String local;
    for (const char16_t unit : up_to_nul(units)) {
        const uint16_t code = q5_getKSC5601(unit);
        if (code == kUnmappedCode && unit <= 0xFF) {
            local += char(unit);
        } else {
            append_code(local, code);
        }
    }
    return local;
}
