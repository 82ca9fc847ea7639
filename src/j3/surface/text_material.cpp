#include "j3/surface/text_material.h"

#include <cstdio>

#include "j3/surface/material.h"

namespace {

void colour_pixels(std::span<uint8_t> pixels, std::span<const uint8_t> coverage, uint32_t rgb)
{
    for (size_t i = 0; i < coverage.size(); ++i) {
        pixels[4 * i] = uint8_t(rgb >> 16);
        pixels[4 * i + 1] = uint8_t(rgb >> 8);
        pixels[4 * i + 2] = uint8_t(rgb);
        pixels[4 * i + 3] = coverage[i];
    }
}

J3Texture new_text_texture(J3Context& context)
{
    static int32_t count = 0;
    char name[32];
    std::snprintf(name, sizeof name, "TextTexture_%d_", ++count);
    return J3_CreateResTexture(context, name);
}

// A surface reaches from (0, 0) to the far corner of the rectangle, and the picture lies inside it.
void J3_ArrangeTextMaterial(J3Texture& texture, const J3TextSettings& settings)
{
    const int32_t width = J3_GetWidth(texture), height = J3_GetHeight(texture);
    J3_SetTextureRepeatUV(texture, j3_divide(settings.right, width),
                          j3_divide(settings.bottom, height));
    J3_SetTextureOffsetUV(texture, j3_divide(-settings.left, width),
                          j3_divide(-settings.top, height));
}

bool draw_text(J3Context& context, J3TextProperty& text)
{
    const J3TextSettings& settings = text.settings;
    const auto width = saturate<int32_t>(int64_t{settings.right} - settings.left);
    const auto height = saturate<int32_t>(int64_t{settings.bottom} - settings.top);
    if (!context.player || !is_texture_size(width, height)) return false;

    const size_t count = size_t(width) * size_t(height);
    Vector<uint8_t> pixels(4 * count), coverage(count);
    text.scroll_limits = J3a_GetFontScreen(*context.player, {settings, width, height}, coverage);
    colour_pixels(pixels, coverage, settings.font_colour);

    if (!text.texture) text.texture = new_text_texture(context);
    if (!J3_SetTexImage(*text.texture->base, {J3PixelFormat::rgba, width, height, pixels})) {
        return false;
    }
    J3_ArrangeTextMaterial(*text.texture, settings);
    return true;
}

}  // namespace

void J3_CreateTextMaterialTexture(J3Context& context, J3TextProperty& text)
{
    if (text.drawn_settings == text.settings) return;
    try {
        if (!draw_text(context, text)) text.texture.reset();
    } catch (const std::bad_alloc&) {
        text.texture.reset();  // or else each pass would try again, and end at this material
    }
    text.drawn_settings = text.settings;
}

J3Texture* J3_GetMaterialText(J3Context& context, J3TextProperty& text, J3Side side)
{
    if (side == J3Side::front && text.background_image) return &*text.background_image;
    J3_CreateTextMaterialTexture(context, text);
    return text.texture ? &*text.texture : nullptr;
}
