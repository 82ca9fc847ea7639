#include "text/text_format.h"

#include "text/code_page.h"

namespace {

template <class Value>
void take_if_set(std::optional<Value>& destination, const std::optional<Value>& source)
{
    if (source) destination = source;
}

}  // namespace

TextAlign align_by_name(std::string_view name)
{
    if (name == "right") return TextAlign::right;
    return name == "center" ? TextAlign::center : TextAlign::left;
}

std::string_view name_of(TextAlign align)
{
    if (align == TextAlign::right) return "right";
    return align == TextAlign::center ? "center" : "left";
}

String FontName::encoded(bool as_utf8) const
{
    if (as_utf8 == is_utf8) return text;
    return as_utf8 ? q5_ksc2utf8(text) : q5_utf82ksc(text);
}

void set_align(TextFormat& format, TextAlign align)
{
    format.align_name = name_of(align);
    format.align = align;
}

void q5a_TextFormat_overwrite_textFormat(TextFormat& destination, const TextFormat& source)
{
    take_if_set(destination.align_name, source.align_name);
    if (source.align_name) destination.align = source.align;
    take_if_set(destination.block_indent, source.block_indent);
    take_if_set(destination.indent, source.indent);
    take_if_set(destination.leading, source.leading);
    take_if_set(destination.left_margin, source.left_margin);
    take_if_set(destination.right_margin, source.right_margin);
    take_if_set(destination.tab_stops, source.tab_stops);
    take_if_set(destination.bullet, source.bullet);

    take_if_set(destination.font, source.font);
    take_if_set(destination.size, source.size);
    take_if_set(destination.color, source.color);
    take_if_set(destination.bold, source.bold);
    take_if_set(destination.italic, source.italic);
    take_if_set(destination.underline, source.underline);
    take_if_set(destination.kerning, source.kerning);
    take_if_set(destination.letter_spacing, source.letter_spacing);

    take_if_set(destination.url, source.url);
    take_if_set(destination.target, source.target);
}

void GetTextNewFormatProperty(TextFormat& format)
{
    format.block_indent = 0;
    format.tab_stops.reset();
    format.target.reset();
    format.url.reset();
}

void q5a_TextFormat_set_textFormat(TextFormat& destination, const TextFormat& source)
{
    TextFormat filled = source;
    q5a_TextFormat_overwrite_textFormat(filled, destination);
    destination = std::move(filled);
}
