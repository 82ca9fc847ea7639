// The formats that scripts give to ranges of a field's text.
//
// Ranges stand in ascending order and never overlap. They stay where they are when the text
// changes. Each holds only what scripts have set: the text below lends it all else.

#pragma once

#include <span>

#include "text/text_field_state.h"

// Lays a format over the characters from `begin` up to `end`.
void format_range(Vector<TextFormatItem>& ranges, int32_t begin, int32_t end,
                  const TextFormat& format);

// The format of the range that holds all these characters; null when there is none.
const TextFormat* format_of_span(std::span<const TextFormatItem> ranges, int32_t begin,
                                 int32_t end);

// Goes through the ranges along with a text.
class RangeWalk {
public:
    struct Stretch {
        size_t length;
        const TextFormat* format;  // null between the ranges
    };

    explicit RangeWalk(std::span<const TextFormatItem> ranges) : rest_(ranges) {}

    // The characters from a position on that have one format, `most` of them at most. Positions
    // must not go back.
    Stretch stretch_at(size_t position, size_t most);

private:
    std::span<const TextFormatItem> rest_;
};
