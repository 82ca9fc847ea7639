// What follows from the lines of a text: its extent, how far it can scroll, where a line stands.
//
// Scroll values count visual lines from 1: the lines that were laid out, and the empty ones that
// repeated breaks make.

#pragma once

#include "text/device/line_layout.h"

struct VisualLine {
    const RecomposedStyledText* line = nullptr;  // itself, or the one that it follows
    bool is_empty = false;
    int32_t number = 0;
    int32_t position = 0;  // of its first character
    int64_t top = 0;       // below the top of the text

    int32_t height() const { return is_empty ? line->empty_line_height : line->height; }
    int64_t bottom() const { return top + height(); }
    int64_t next_top() const { return bottom() + line->leading; }
    std::span<const RecomposedStyledTextUnit> runs() const;
    int32_t length() const;  // characters

    // Where it begins on a canvas of this width.
    int32_t start_x(int32_t canvas_width) const;
};

// Goes down the visual lines.
class VisualLines {
public:
    explicit VisualLines(const TextLines& lines) : rest_(lines) {}

    // Null behind the last. The line is good until the next call.
    const VisualLine* next();

    // Goes on to the line with that number, or to the next one when that is passed.
    const VisualLine* skip_to(int32_t number);

    bool is_at_last() const { return rest_.empty() && empty_lines_left_ == 0; }

private:
    std::span<const RecomposedStyledText> rest_;
    int32_t empty_lines_left_ = 0;
    VisualLine current_;
};

TextLimits q5a_TextField_Render_get_DeviceTextMeasureInfo(const TextLines& lines, bool word_wrap,
                                                          int32_t inner_width,
                                                          int32_t inner_height);

// The distance from the top of the text to line `scroll`.
int32_t getHeightByScroll(const TextLines& lines, int32_t scroll);

// The first line of a view that ends with line `last`: that line itself when there is no room for
// more.
int32_t first_line_of_view(const TextLines& lines, int32_t last, int32_t view_height);

// The last line that a view shows whole, or its first.
int32_t q5a_actorPoolFontGetViewEndLineNum(const TextLines& lines, int32_t scroll,
                                           int32_t view_height);

// ---- The player calls none of this

// The position in the text at which line `scroll` begins; behind the last line, the text's length.
int32_t q5a_RecomposedStyledText_get_TextLengthByVScroll(const TextLines& lines, int32_t scroll);
