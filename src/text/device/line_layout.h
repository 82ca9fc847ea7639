// Paragraphs to lines of measured runs, in the fonts of the host.
//
// All lengths are pixels of the screen: sizes, margins and leading are scaled before anything is
// measured. Lines point into the paragraphs that they were made from.

#pragma once

#include "base/affine_matrix.h"
#include "text/device/device_font.h"
#include "text/styled_text.h"

struct RecomposedStyledTextUnit {
    std::u16string_view text;
    DeviceFontKey font;
    uint32_t colour = 0;  // 0xRRGGBB
    int32_t size = 0;     // of its format; without one the font has the field's, unscaled
    int32_t width = 0;    // without the spaces that end its line
    int32_t height = 0;
};

// One line with characters or without. Each break behind it but the first makes an empty line, and
// behind the last line of a text the first does so too.
struct RecomposedStyledText {
    Vector<RecomposedStyledTextUnit> runs;
    int32_t break_count = 0;  // 0 where word wrap has ended it
    TextAlign align = TextAlign::left;

    int32_t width = 0;  // of runs, margins and indents
    int32_t height = 0;
    int32_t empty_line_height = 0;  // the largest size in it
    int32_t leading = 0;            // below it, and below each of its empty lines

    int32_t left_margin = 0, right_margin = 0, block_indent = 0, indent = 0;
};

using TextLines = Vector<RecomposedStyledText>;

struct LineRules {
    bool multiline = false;  // else the field's indent holds for each line, unless there are breaks
    bool word_wrap = false;
    int32_t width = 0;  // that lines wrap at
    uint32_t x_scale = kFixedOne, y_scale = kFixedOne;
};

// The characters must be UCS-2.
TextLines q5a_TextField_Render_make_RecomposedStyledText(VmBlock& vm, const Paragraphs& paragraphs,
                                                         const TextFormat& field_format,
                                                         const LineRules& rules);

// Makes UCS-2 of characters in the local code page.
void convert_local_characters(Paragraphs& paragraphs);

// The width of a run as the caret sees it.
int32_t width_with_spaces(VmBlock& vm, const RecomposedStyledTextUnit& run);

// A line with nothing in it.
inline RecomposedStyledText rstCreate() { return {}; }
