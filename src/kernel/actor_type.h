// The kinds of characters that a movie defines, and of the actors that show them.

#pragma once

#include <cstdint>

// The code of the defining tag + 255.
enum class ActorTypeCode : uint16_t {
    none = 0,
    shape1 = 257,
    shape2 = 277,
    shape3 = 287,
    shape4 = 338,
    bits = 261,
    jpeg2 = 276,
    jpeg3 = 290,
    lossless1 = 275,
    lossless2 = 291,
    button1 = 262,
    button2 = 289,
    font1 = 265,
    font2 = 303,
    font3 = 330,
    static_text1 = 266,
    static_text2 = 288,
    sound = 269,
    edit_text = 292,
    sprite = 294,
    morph_shape = 301,
    video = 315,
};

constexpr bool is_shape(ActorTypeCode type)
{
    return type == ActorTypeCode::shape1 || type == ActorTypeCode::shape2 ||
           type == ActorTypeCode::shape3 || type == ActorTypeCode::shape4;
}

constexpr bool is_bitmap(ActorTypeCode type)
{
    return type == ActorTypeCode::bits || type == ActorTypeCode::jpeg2 ||
           type == ActorTypeCode::jpeg3 || type == ActorTypeCode::lossless1 ||
           type == ActorTypeCode::lossless2;
}

constexpr bool is_button(ActorTypeCode type)
{
    return type == ActorTypeCode::button1 || type == ActorTypeCode::button2;
}

constexpr bool is_font(ActorTypeCode type)
{
    return type == ActorTypeCode::font1 || type == ActorTypeCode::font2 ||
           type == ActorTypeCode::font3;
}

constexpr bool is_static_text(ActorTypeCode type)
{
    return type == ActorTypeCode::static_text1 || type == ActorTypeCode::static_text2;
}
