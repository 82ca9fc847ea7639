// The properties of clips, buttons and texts, by number.
//
// Scripts see pixels, per cent and degrees. Setting a place, size or alpha takes it away from the
// timeline for good.

#pragma once

#include <cstdint>
#include <optional>

#include "base/affine_matrix.h"
#include "base/color_transform.h"
#include "base/memory.h"
#include "base/rectangles.h"

struct Actor;
struct ActorPool;
struct VgI;

// 0 to 21 are the numbers of SWF files.
enum class PropertyType : int32_t {
    none = -1,
    x = 0,
    y = 1,
    x_scale = 2,
    y_scale = 3,
    current_frame = 4,
    total_frames = 5,
    alpha = 6,
    visible = 7,
    width = 8,
    height = 9,
    rotation = 10,
    target = 11,
    frames_loaded = 12,
    name = 13,
    drop_target = 14,
    url = 15,
    high_quality = 16,
    focus_rect = 17,
    sound_buffer_time = 18,
    quality = 19,
    x_mouse = 20,
    y_mouse = 21,
    menu = 22,
    parent = 23,
    tab_enabled = 24,
    tab_index = 25,
    track_as_menu = 26,
    use_hand_cursor = 27,
    enabled = 28,
    blend_mode = 29,
    cache_as_bitmap = 30,
    filters = 31,
    scale9_grid = 32,
    lock_root = 33,
    hit_area = 34,
    tab_children = 35,
    focus_enabled = 36,
    rotation_xz = 37,
    rotation_yz = 38,
    rotate_axis = 39,
    rotate_quality = 40,
    x_rotation = 41,
    y_rotation = 42,
    x_axis = 43,
    y_axis = 44,
    rotation_order = 45,
    opaque_background = 46,
    scroll_rect = 47,
    transform = 48,
    auto_size = 49,
    background = 50,
    background_color = 51,
    border = 52,
    border_color = 53,
    bottom_scroll = 54,
    embed_fonts = 55,
    h_scroll = 56,
    html = 57,
    html_text = 58,
    length = 59,
    max_chars = 60,
    max_h_scroll = 61,
    max_scroll = 62,
    mouse_wheel_enabled = 63,
    multiline = 64,
    password = 65,
    restrict_ = 66,
    scroll = 67,
    selectable = 68,
    text = 69,
    text_color = 70,
    text_height = 71,
    text_width = 72,
    type = 73,
    variable = 74,
    word_wrap = 75,
    condense_white = 76,
    anti_alias_type = 77,
    grid_fit_type = 78,
    sharpness = 79,
    align = 80,
    block_indent = 81,
    bold = 82,
    bullet = 83,
    color = 84,
    font = 85,
    indent = 86,
    italic = 87,
    leading = 88,
    left_margin = 89,
    right_margin = 90,
    size = 91,
    tab_stops = 92,
    underline = 93,
    letter_spacing = 95,
    link_url = 96,
};

// A value on its way in or out. The property decides which member counts; what it leaves out is not
// there.
struct PropertyValue {
    std::optional<double> number = std::nullopt;
    std::optional<String> text = std::nullopt;
    std::optional<vsrect2> rectangle = std::nullopt;  // 1/32 pixel
};

// 1 also when the property does not apply to this kind of actor, and the value stays as it is; 0
// for an unknown property.
int32_t q5_vgGetActorProperty(VgI& vgi, Actor& actor, PropertyValue& value, PropertyType id);
int32_t q5_vgSetActorProperty(VgI& vgi, Actor& actor, const PropertyValue& value, PropertyType id);

void q5_vgSetSpriteColorTransform(VgI& vgi, Actor& actor, const vcolor_transform& colour);

// Where the actor is on the screen now, and how its own coordinates lead there (1/32 pixel).
vsrect q5_vgGetSpriteBounds(VgI& vgi, Actor& actor);
vmatrix q5_vgGetSpriteTransformMatrix(const VgI& vgi, const Actor& actor);

// As scripts count depths.
int32_t q5_vgGetDepth(const VgI& vgi, const Actor& actor);

// ---- The player calls none of this

void q5_vgGetSpriteColorTransform(const VgI& vgi, const Actor& actor, vcolor_transform& colour);

// Where the actor is on the screen now, in 1/32 pixel.
int32_t q5_vgGetSpriteAbsoluteXPos(const VgI& vgi, const Actor& actor);
int32_t q5_vgGetSpriteAbsoluteYPos(const VgI& vgi, const Actor& actor);
