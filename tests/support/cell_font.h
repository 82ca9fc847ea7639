// A device font without Java, whose every measure can be worked out by hand.
//
// At a size of s pixels a character is a cell of s / 2 by s + 2 pixels, and s wide from U+1100 on.
// All but the space cover their whole cell.

#pragma once

#include <cstdint>
#include <string>

struct VmBlock;

// What the font was asked since it came into use.
struct CellFontCalls {
    int choices = 0, measures = 0, drawings = 0;
    size_t measured_characters = 0;
    int32_t size = 0, style = 0;  // chosen last
    std::u16string drawn;         // all texts, each with a "|" behind it
};

// Gives the block a pool if it has none.
CellFontCalls& use_cell_font(VmBlock& vm);
