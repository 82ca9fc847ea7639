// What a text field is, apart from its place on the stage: its flags, formats, text, scroll and
// selection.
//
// Positions in the text count characters, and each line break is one. Texts and names are UTF-8
// when `ucs2` is set, else in the local code page.

#pragma once

#include <cstdint>
#include <optional>

#include "base/memory.h"
#include "base/rectangles.h"
#include "text/text_format.h"

struct EditTextPayload;
struct FontInfo;
struct GlyphTextObject;

inline constexpr int32_t kTwipsPerPixel = 20;

// The edge that stays where it is while the field takes the size of its text.
enum class AutoSize : uint8_t { none = 0, left = 1, right = 2, center = 3 };

// What is set for the characters from `begin` up to, but without, `end`.
struct TextFormatItem {
    int32_t begin = 0;
    int32_t end = 0;
    TextFormat format;
};

// What the layout of a text tells. Lengths are pixels, but twips in embedded fonts.
struct TextLimits {
    int32_t text_width = 0, text_height = 0;
    int32_t maxscroll = 1, maxhscroll = 0;
    bool operator==(const TextLimits&) const = default;
};

struct TextFieldState {
    bool ucs2 = true;  // the movie is of SWF 6 or later

    // ---- What kind of field it is
    bool embed_fonts = false;  // outlines of the movie's fonts; else the host's fonts
    bool html = false;
    bool condense_white = false;
    bool multiline = false;
    bool word_wrap = false;
    bool password = false;
    bool read_only = false;  // a dynamic field; else an input field
    bool selectable = false;
    bool mouse_wheel_enabled = false;
    bool has_max_chars = false;
    uint16_t max_chars = 0;
    std::optional<String> restrict_text;

    // ---- Its box
    vsrect bounds;  // in the field's own space
    AutoSize auto_size = AutoSize::none;
    bool background = false;
    bool border = false;
    uint32_t background_colour = 0xFFFFFF;
    uint32_t border_colour = 0;

    // ---- Its text: that of the variable, else its own, else the initial one
    String variable_name;     // empty: not bound
    bool is_watched = false;  // among those that look at their variable in every tick
    bool is_writing = false;  // its variable, which may be the field's own text
    String own_text;
    bool has_own_text = false;
    String initial_text;
    bool is_edited = false;  // and onChanged is still to come

    // ---- What fills the gaps of every format. Lengths are twips.
    uint16_t font_id = 0;  // that it was defined with
    String font_name = kDefaultFontName;
    String font_class;  // the name that the font is exported under
    uint16_t font_height = kDefaultFontSize * kTwipsPerPixel;
    bool bold = false;
    bool italic = false;
    uint32_t text_colour = 0;
    uint8_t text_alpha = 255;
    TextAlign align = TextAlign::left;
    uint16_t left_margin = 0;
    uint16_t right_margin = 0;
    int16_t indent = 0;
    int16_t leading = 0;

    // ---- Formats
    TextFormat default_format;               // of the next text: getNewTextFormat
    std::optional<TextFormat> field_format;  // of the present text: getTextFormat
    bool default_is_newer = false;           // scripts have set it last, and it is another one
    bool is_aligned = false;                 // by setTextFormat, which goes before p elements
    Vector<TextFormatItem> format_ranges;    // ascending, without overlap

    // ---- Extent and scroll, in the units of the limits
    TextLimits limits;
    int32_t scroll = 1;  // the first line that is seen, from 1
    int32_t hscroll = 0;

    // ---- Selection, written by set_selection. The ends stand in either order; -1: none.
    int32_t selection_anchor = -1;
    int32_t selection_caret = -1;
    int32_t insertion_index = 0;  // where the caret was last
    uint8_t selection_mode = 0;

    // ---- What was made of all that
    std::optional<String> layout_key;    // the text laid out last; none: lay out again
    Shared<GlyphTextObject> glyph_text;  // while `embed_fonts` is set
};

// A field that no movie defines.
TextFieldState q5a_TextField_initialize(bool ucs2);

// The field of a definition. `font` is the font that it names, as far as that can be read.
TextFieldState q5a_TextField_convert_resource_to_textfield(const EditTextPayload& definition,
                                                           const FontInfo* font, bool ucs2,
                                                           bool is_made_by_script);

// After a change that may move a character. A field on the stage must be marked as changed, too.
inline void invalidate_layout(TextFieldState& state) { state.layout_key.reset(); }

void set_selection(TextFieldState& state, int32_t anchor, int32_t caret);

// ---- Formats

// What the default format sets becomes the field's own.
void q5a_TextField_Native_load_DefaultFormat(TextFieldState& state);

// A format with its gaps filled from the field; without one, the field's own values.
TextFormat q5a_TextField_Native_get_TextFormat(const TextFieldState& state,
                                               const TextFormat* source);

// The format of the text outside all ranges.
TextFormat format_in_effect(const TextFieldState& state);
