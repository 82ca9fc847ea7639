// The definition of a text field. Lengths are in twips unless stated.

#pragma once

#include "base/rectangles.h"
#include "content/characters/character.h"

struct EditTextPayload : Character {
    enum Flags : uint16_t {
        has_font = 0x1,
        has_max_length = 0x2,
        has_text_colour = 0x4,
        read_only = 0x8,
        password = 0x10,
        multiline = 0x20,
        word_wrap = 0x40,
        has_text = 0x80,
        use_outlines = 0x100,
        html = 0x200,
        was_static = 0x400,
        border = 0x800,
        no_select = 0x1000,
        has_layout = 0x2000,
        auto_size = 0x4000,
        has_font_class = 0x8000,
    };

    static constexpr bool is_kind(ActorTypeCode type) { return type == ActorTypeCode::edit_text; }

    uint16_t flags = 0;
    vsrect bounds;  // 1/32 pixel

    uint16_t font_id = 0;
    uint16_t font_height = 0;
    bool is_bold = false;
    bool is_italic = false;
    uint32_t colour = 0;  // 0xRRGGBB
    uint8_t alpha = 0;

    uint16_t max_length = 0;
    uint8_t align = 0;  // 0 left, 1 right, 2 center, 3 justify
    uint16_t left_margin = 0;
    uint16_t right_margin = 0;
    int16_t indent = 0;
    int16_t leading = 0;

    String font_class;
    String variable_name;
    String initial_text;  // only with the flag has_text
};
