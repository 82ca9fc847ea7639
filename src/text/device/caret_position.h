// From a point in a field to a position in its text, and from a position to the place of the caret.
// Points are in pixels from the upper left corner of the field, as it is scrolled. Spaces have
// their width here, also at the end of a line.

#pragma once

#include "text/device/field_layout.h"

enum class CaretSearch {
    nearest = 0,  // the nearest place between two characters
    strict = 1,   // the character under the point; -1 when the first run ends in front of it
};

// `run` gets the run under the point, if there is one.
int32_t q5a_deviceFontGetCaretIndex(VmBlock& vm, const TextFieldState& state,
                                    const DeviceTextObject& object, CaretSearch search, int32_t x,
                                    int32_t y, const RecomposedStyledTextUnit** run = nullptr);

// The start values stand for a position that the text does not have.
struct CaretPlace {
    int32_t x = -1, y = -1, height = -1;
    int32_t line = 0;  // as `scroll` counts
    int32_t line_width = 0;
    bool operator==(const CaretPlace&) const = default;
};

CaretPlace q5a_actorPoolFontGetCaretPosition(VmBlock& vm, const TextFieldState& state,
                                             const DeviceTextObject& object, int32_t index);

// The width of the first characters of a run.
int32_t width_up_to(VmBlock& vm, const RecomposedStyledTextUnit& run, int32_t count);
