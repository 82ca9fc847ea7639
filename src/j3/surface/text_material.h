// The text of a text material, and the picture that the host's fonts make of it.
//
// Settings are set directly. The picture is made when it is asked for and the settings are no
// longer those that it was made from.

#pragma once

#include <cstdint>
#include <optional>

#include "j3/surface/texture.h"
#include "j3/upward_calls.h"

enum class J3Side;

struct J3TextSettings : J3TextLayout {
    uint32_t font_colour = 0;                          // 0xRRGGBB; the top byte is not looked at
    int32_t left = 0, top = 0, right = 0, bottom = 0;  // in pixels

    bool operator==(const J3TextSettings&) const = default;
};

struct J3TextProperty {
    J3TextSettings settings;
    int32_t background_colour = 0;  // only kept for scripts
    std::optional<J3Texture> background_image;

    // The latest picture. There is none for a rectangle without an area, or too large for GL or
    // for the memory.
    std::optional<J3TextSettings> drawn_settings;
    std::optional<J3Texture> texture;
    J3ScrollLimits scroll_limits;
};

// Brings the picture and the scroll limits up to date.
void J3_CreateTextMaterialTexture(J3Context& context, J3TextProperty& text);

// The picture of a side, or null. With a background image, that is the front, and the text is drawn
// over it as the back.
J3Texture* J3_GetMaterialText(J3Context& context, J3TextProperty& text, J3Side side);
