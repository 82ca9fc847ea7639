// How characters and paragraphs look: the format of a field, of a range of its text, of a run, and
// what stands behind a script's TextFormat.
//
// Every field may be unset, so that formats can be laid over one another. Lengths are pixels at
// scale 1.

#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "base/memory.h"

enum class TextAlign : uint8_t { left = 0, right = 1, center = 2, justify = 3 };

// Any other name than "right" and "center" means left, and justified text is called "left".
TextAlign align_by_name(std::string_view name);
std::string_view name_of(TextAlign align);

struct FontName {
    String text;
    bool is_utf8 = true;  // else in the local code page

    // The name in the encoding that the caller counts in.
    String encoded(bool as_utf8) const;
    bool operator==(const FontName&) const = default;
};

// What a field without a font of its own calls the font of the device.
inline constexpr char kDefaultFontName[] = "Times New Roman";
inline constexpr int16_t kDefaultFontSize = 12;

struct TextFormat {
    std::optional<String> align_name;  // as a script gave it; tells whether `align` is set
    TextAlign align = TextAlign::left;
    std::optional<int16_t> block_indent;
    std::optional<int16_t> indent;  // of the first line
    std::optional<int16_t> leading;
    std::optional<int16_t> left_margin;
    std::optional<int16_t> right_margin;
    std::optional<Vector<int32_t>> tab_stops;
    std::optional<bool> bullet;

    std::optional<FontName> font;
    std::optional<int16_t> size;
    std::optional<uint32_t> color;  // 0xRRGGBB
    std::optional<bool> bold;
    std::optional<bool> italic;
    std::optional<bool> underline;
    std::optional<bool> kerning;
    std::optional<int16_t> letter_spacing;

    std::optional<String> url;
    std::optional<String> target;

    bool operator==(const TextFormat&) const = default;
};

// Sets both the code and the name.
void set_align(TextFormat& format, TextAlign align);

// What the source sets replaces what the destination has.
void q5a_TextFormat_overwrite_textFormat(TextFormat& destination, const TextFormat& source);

// ---- The player calls none of this

// Leaves no block indent, tab stops or link.
void GetTextNewFormatProperty(TextFormat& format);

// The source only fills what the destination leaves unset.
void q5a_TextFormat_set_textFormat(TextFormat& destination, const TextFormat& source);
