#include "text/text_field_state.h"

#include "base/numbers.h"
#include "content/characters/edit_text_payload.h"
#include "content/characters/font_payload.h"

namespace {

int16_t in_pixels(int32_t twips) { return int16_t(twips / kTwipsPerPixel); }

template <class Twips>
void load_length(Twips& twips, std::optional<int16_t> pixels)
{
    if (pixels) twips = saturate<Twips>(*pixels * kTwipsPerPixel);
}

// The field's own values, but for the names of its font and its alignment.
TextFormat unnamed_format(const TextFieldState& state)
{
    TextFormat format;
    format.align = state.align;
    format.indent = in_pixels(state.indent);
    format.leading = in_pixels(state.leading);
    format.left_margin = in_pixels(state.left_margin);
    format.right_margin = in_pixels(state.right_margin);
    format.size = in_pixels(state.font_height);
    format.color = state.text_colour;
    format.bold = state.bold;
    format.italic = state.italic;
    return format;
}

void take_flags(TextFieldState& state, uint16_t flags)
{
    state.embed_fonts = flags & EditTextPayload::use_outlines;
    state.html = flags & EditTextPayload::html;
    state.multiline = flags & EditTextPayload::multiline;
    state.word_wrap = flags & EditTextPayload::word_wrap;
    state.password = flags & EditTextPayload::password;
    state.read_only = flags & EditTextPayload::read_only;
    state.selectable = !(flags & EditTextPayload::no_select);
    state.has_max_chars = flags & EditTextPayload::has_max_length;
    state.background = state.border = flags & EditTextPayload::border;
}

void take_looks(TextFieldState& state, const EditTextPayload& definition)
{
    const bool has_colour = definition.flags & EditTextPayload::has_text_colour;
    state.font_id = definition.font_id;
    state.font_class = definition.font_class;
    state.font_height = definition.font_height;
    state.bold = definition.is_bold;
    state.italic = definition.is_italic;
    state.text_colour = has_colour ? definition.colour : 0;
    state.text_alpha = has_colour ? definition.alpha : 0;
    state.align = TextAlign(definition.align);
    state.left_margin = definition.left_margin;
    state.right_margin = definition.right_margin;
    state.indent = definition.indent;
    state.leading = definition.leading;
}

}  // namespace

TextFieldState q5a_TextField_initialize(bool ucs2)
{
    TextFieldState state;
    state.ucs2 = ucs2;
    state.default_format.font = FontName{state.font_name, ucs2};
    state.default_format.size = kDefaultFontSize;
    state.default_format.color = state.text_colour;
    return state;
}

TextFieldState q5a_TextField_convert_resource_to_textfield(const EditTextPayload& definition,
                                                           const FontInfo* font, bool ucs2,
                                                           bool is_made_by_script)
{
    TextFieldState state;
    state.ucs2 = ucs2;
    state.bounds = definition.bounds;
    state.max_chars = definition.max_length;
    state.variable_name = definition.variable_name;
    state.initial_text = definition.initial_text;
    take_flags(state, definition.flags);
    take_looks(state, definition);
    if (font) state.font_name = font->name;

    state.default_format = unnamed_format(state);
    if (state.font_id != 0 || is_made_by_script) {
        state.default_format.font = FontName{state.font_name, ucs2};
    }
    return state;
}

void set_selection(TextFieldState& state, int32_t anchor, int32_t caret)
{
    state.selection_anchor = anchor;
    state.selection_caret = caret;
    if (caret != -1) state.insertion_index = caret;
}

void q5a_TextField_Native_load_DefaultFormat(TextFieldState& state)
{
    const TextFormat& format = state.default_format;
    state.align = format.align;
    state.bold = format.bold.value_or(state.bold);
    state.italic = format.italic.value_or(state.italic);
    state.text_colour = format.color.value_or(state.text_colour);
    load_length(state.indent, format.indent);
    load_length(state.leading, format.leading);
    load_length(state.left_margin, format.left_margin);
    load_length(state.right_margin, format.right_margin);
    load_length(state.font_height, format.size);
    if (format.font) state.font_name = format.font->encoded(state.ucs2);
}

TextFormat q5a_TextField_Native_get_TextFormat(const TextFieldState& state,
                                               const TextFormat* source)
{
    TextFormat format = unnamed_format(state);
    set_align(format, state.align);
    format.font = FontName{state.font_name, state.ucs2};
    if (!source) return format;

    format.underline = false;
    format.letter_spacing = 0;
    q5a_TextFormat_overwrite_textFormat(format, *source);
    return format;
}

TextFormat format_in_effect(const TextFieldState& state)
{
    return q5a_TextField_Native_get_TextFormat(state,
                                               state.field_format ? &*state.field_format : nullptr);
}
