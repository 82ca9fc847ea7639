/*
 * Makes and copies materials and answers what a renderer has to know: which picture goes on which
 * side, whether to blend and whether to draw the back. A material with text takes its pictures
 * from the text, and its own textures are then passed over. Textures may still be loading when
 * they are asked for, so asking can change the material: one that fails its check is dropped from
 * it.
 */
#include "j3/surface/material.h"

#include "j3/engine/load_events.h"
#include "j3/engine/resource_registry.h"

namespace {

// 0xFFFF, one step below 1.0, still counts as opaque, so a small rounding loss does not turn on
// blending.
bool is_see_through(VFIXED alpha) { return alpha <= 0xFFFE; }

}  // namespace

// Dividing by 255 rather than 256 makes 0xFF exactly 1.0; 0x80 becomes 128 * 65536 / 255 = 32896.
// The result holds red, green, blue and alpha as x, y, z and w.
VECTOR4 colour_of_argb(uint32_t argb)
{
    const auto channel = [&](int shift) {
        return VFIXED((argb >> shift & 0xFF) * kFixedOne / 255);
    };
    return {channel(16), channel(8), channel(0), channel(24)};
}

uint32_t argb_of_colour(const VECTOR4& colour)
{
    // The fraction is cut off: 1.0 gives 255 and 0.5 gives 127.
    const auto byte = [](VFIXED channel) { return uint32_t(channel * 255) >> 16 & 0xFF; };
    return byte(colour.w) << 24 | byte(colour.x) << 16 | byte(colour.y) << 8 | byte(colour.z);
}

Shared<J3Material> J3_CreateMaterial(J3Context& context)
{
    return make_shared_value<J3Material>(context);
}

Shared<J3Material> J3_CopyMaterial(const J3Material& original, const std::optional<J3Name>& name)
{
    Shared<J3Material> copy = make_shared_value<J3Material>(original);
    if (name) copy->name = *name;
    // The copy does not take over a load event that the original still waits for.
    copy->is_load_event_pending = false;
    J3_CopyMaterialTextProperty(*copy, original);
    return copy;
}

void J3_CopyMaterialTextProperty(J3Material& copy, const J3Material& original)
{
    if (!original.text) return;
    copy.text = original.text;

    // The picture of a text is drawn over when the text changes, so it cannot be shared.
    copy.text->texture.reset();
    // Cleared together with the picture, as these settings belong to the one just dropped.
    copy.text->drawn_settings.reset();
}

// Made on first use and then kept by the context, so all callers share one material and a change
// to it shows everywhere. If the texture cannot be made, the material is kept without one.
J3Material& J3_GetDefaultMaterial(J3Context& context)
{
    if (context.default_material) return *context.default_material;

    constexpr uint8_t kWhitePixel[] = {0xFF, 0xFF, 0xFF};
    Shared<J3Material> material = J3_CreateMaterial(context);
    J3_CreateShade(*material);
    material->texture = J3_CreateTextureFromInfo(context, "||PREDEFINED_J3_DEFAULT_TEX",
                                                 {J3PixelFormat::rgb, 1, 1, kWhitePixel});
    if (material->texture) material->texture->is_smooth = false;
    context.default_material = std::move(material);
    return *context.default_material;
}

const J3Texture* J3_GetDefaultTexture(J3Context& context)
{
    return J3_GetMaterialTexture(J3_GetDefaultMaterial(context), J3Side::front);
}

J3Texture* J3_GetMaterialTexture(J3Material& material, J3Side side)
{
    // The back falls back to the front texture when it has none of its own.
    std::optional<J3Texture>& slot = side == J3Side::back && material.backside_texture
                                         ? material.backside_texture
                                         : material.texture;
    if (!slot) return nullptr;
    if (slot->base->load_state == J3LoadState::done) return &*slot;

    if (!J3_CheckTextureLoading(*slot->base)) {
        // Emptying the slot keeps later calls from checking this texture again. If it was the
        // back's, this call gives null and the next one for the back gives the front texture.
        slot.reset();
        return nullptr;
    }
    if (material.is_load_event_pending) J3_SetMaterialEvent(*material.context.events);
    return &*slot;
}

J3Texture* picture_of_side(J3Material& material, J3Side side)
{
    return material.text ? J3_GetMaterialText(material.context, *material.text, side)
                         : J3_GetMaterialTexture(material, side);
}

VECTOR4 multiplied_colour(const J3Material& material)
{
    const VECTOR4 &a = material.colour, &b = material.multipliers;
    return {j3_multiply(a.x, b.x), j3_multiply(a.y, b.y), j3_multiply(a.z, b.z),
            j3_multiply(a.w, b.w)};
}

// One see-through part is enough. The alpha of the plain colour counts only when there is no
// texture on either side; with a texture, its own blending decides instead.
bool needs_blending(const J3Material& material)
{
    if (material.mask_texture || material.text || is_see_through(material.multipliers.w))
        return true;
    if (material.shade && is_see_through(material.shade->diffuse.w)) return true;
    if (!material.texture && !material.backside_texture) return is_see_through(material.colour.w);
    return (material.texture && J3_GetTextureBlend(*material.texture)) ||
           (material.backside_texture && J3_GetTextureBlend(*material.backside_texture));
}

bool J3_IsBacksideRender(const J3Material& material)
{
    if (material.text) return material.text->background_image.has_value();
    return material.backside_texture ||
           (!material.is_one_sided && J3_GetLightEnabled(material.context));
}

Shared<J3Material> J3_CreateTextMaterial(J3Context& context)
{
    Shared<J3Material> material = J3_CreateMaterial(context);
    material->text.emplace();
    return material;
}

// Text comes first, then the front texture for lit materials that are not one-sided, and only then
// the back's own. The pointer leads into the material and must not outlive it or a change of that
// slot.
const J3Texture* J3_GetMaterialBacksideTexture(const J3Material& material)
{
    const bool shows_front_again = !material.is_one_sided && J3_GetLightEnabled(material.context);
    const std::optional<J3Texture>& slot = material.text       ? material.text->background_image
                                           : shows_front_again ? material.texture
                                                               : material.backside_texture;
    return slot ? &*slot : nullptr;
}
