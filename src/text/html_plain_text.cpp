#include "text/html_plain_text.h"

#include <algorithm>

#include "base/byte_strings.h"
#include "base/digits.h"

namespace {

struct Reference {
    std::string_view name;
    char character;
};

constexpr Reference kReferences[] = {
    {"&lt;", '<'}, {"&gt;", '>'}, {"&amp;", '&'}, {"&quot;", '"'}, {"&nbsp;", ' '}};

// What the text begins with: a reference, or else one plain byte.
Reference first_character(std::string_view text)
{
    const auto reference = std::ranges::find_if(
        kReferences, [&](const Reference& known) { return text.starts_with(known.name); });
    return reference != std::end(kReferences) ? *reference : Reference{text.substr(0, 1), text[0]};
}

// Finds where tags end. A quoted value may hold a ">" that ends nothing.
class TagScanner {
public:
    explicit TagScanner(std::string_view html) : html_(html) {}

    // The tag that begins at `begin`, with its ">"; empty when it has no end.
    std::string_view tag_at(size_t begin)
    {
        size_t end = quotes_hold_ ? end_outside_values(begin) : std::string_view::npos;
        if (end == std::string_view::npos) {
            // One look at the whole rest is enough; a text full of "<" would cost its square.
            quotes_hold_ = false;
            if (!ends_follow_) return {};
            end = html_.find('>', begin);
            ends_follow_ = end != std::string_view::npos;
            if (!ends_follow_) return {};
        }
        return html_.substr(begin, end + 1 - begin);
    }

private:
    size_t end_outside_values(size_t position) const
    {
        for (;;) {
            position = html_.find_first_of("=>", position);
            if (position == std::string_view::npos || html_[position] == '>') return position;
            position = html_.find_first_not_of(" \t\r\n", position + 1);
            if (position == std::string_view::npos) return position;
            if (html_[position] != '"' && html_[position] != '\'') continue;
            const size_t closing = html_.find(html_[position], position + 1);
            position = closing == std::string_view::npos ? position + 1 : closing + 1;
        }
    }

    std::string_view html_;
    bool quotes_hold_ = true;
    bool ends_follow_ = true;
};

// Whether a "<p" tag begins a paragraph: one with attributes does so only when the first letter a
// in it begins the word align.
bool is_paragraph(std::string_view tag)
{
    if (str_equal_loose(tag, "<p>")) return true;
    const size_t first = tag.find_first_of("aA", 2);
    return begins_loosely(tag, "<p") && first != std::string_view::npos &&
           begins_loosely(tag.substr(first), "align");
}

bool is_line_break(std::string_view tag)
{
    return str_equal_loose(tag, "<br>") || begins_loosely(tag, "<sbr/") ||
           begins_loosely(tag, "<sbr ");
}

}  // namespace

String q5_HTMLtoEditText(std::string_view html, bool condense_white)
{
    String text;
    TagScanner tags(html);
    bool has_paragraph = false;
    for (size_t position = 0; position < html.size();) {
        const char character = html[position];
        if (character == '<') {
            const std::string_view tag = tags.tag_at(position);
            if (tag.empty()) {
                // A font tag without an end hides the rest, others only lose their "<".
                if (begins_loosely(html.substr(position), "<font ")) break;
                ++position;
                continue;
            }
            if (is_line_break(tag)) {
                text += '\n';
            } else if (str_equal_loose(tag, "<tab>")) {
                text += '\t';
            } else if (is_paragraph(tag)) {
                if (has_paragraph) text += '\n';
                has_paragraph = true;
            }
            position += tag.size();
        } else if (character == '&') {
            const Reference reference = first_character(html.substr(position));
            text += reference.character;
            position += reference.name.size();
        } else if (condense_white && (character == ' ' || character == '\t' || character == '\n')) {
            if (!text.empty() && text.back() != ' ') text += ' ';
            ++position;
        } else {
            text += character;
            ++position;
        }
    }
    return text;
}

String decode_references(std::string_view text)
{
    String decoded;
    while (!text.empty()) {
        const Reference reference = first_character(text);
        decoded += reference.character;
        text.remove_prefix(reference.name.size());
    }
    return decoded;
}

uint32_t HEXAscii2Int(std::string_view text)
{
    uint32_t color = 0;
    for (size_t i = 0; i < 6; ++i)
        color = color * 16 + (i < text.size() ? digit_value(text[i]) % 16 : 0);
    return color;
}
