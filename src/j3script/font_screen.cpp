// The text of a 3D material is drawn as a text field in the fonts of the device would be.

#include "base/numbers.h"
#include "display/tree/actor_pool.h"
#include "j3/upward_calls.h"
#include "kernel/player_handle.h"
#include "text/device/field_painter.h"

namespace {

constexpr uint8_t kFirstVersionWithUnicode = 6;

// The pixels are widened to 64 bits before the multiplication, so a large value from the layout
// cannot overflow there. The result is then brought into the range of the field's own type: 2000
// pixels are 40000 twips, too many for the int16_t of an indent, which gets 32767.
template <class Twips>
Twips twips_of(int32_t pixels)
{
    return saturate<Twips>(int64_t{pixels} * kTwipsPerPixel);
}

TextFieldState field_for(const J3TextLayout& layout, bool ucs2)
{
    TextFieldState field = q5a_TextField_initialize(ucs2);
    field.multiline = layout.multiline;
    field.word_wrap = layout.word_wrap;
    field.bold = layout.bold;
    field.italic = layout.italic;
    // A number outside the enum leaves the alignment that the new field came with, so the cast
    // yields none but named values.
    if (0 <= layout.align && layout.align <= int32_t(TextAlign::justify)) {
        field.align = TextAlign(layout.align);
    }
    // A height of 0 or less counts as not given, and the initial height stays.
    if (layout.font_height > 0) field.font_height = twips_of<uint16_t>(layout.font_height);
    field.indent = twips_of<int16_t>(layout.indent);
    field.leading = twips_of<int16_t>(layout.leading);
    if (layout.font_face) field.font_name = *layout.font_face;
    return field;
}

}  // namespace

J3ScrollLimits J3a_GetFontScreen(PlayerHandle& player, const J3FontScreenRequest& request,
                                 std::span<uint8_t> coverage)
{
    const J3TextLayout& layout = request.layout;
    const uint8_t swf_version = player.player->actor_pool->swf_version;
    TextFieldState field = field_for(layout, swf_version >= kFirstVersionWithUnicode);
    field.bounds = {0, 0, (request.width - 1) * kUnitsPerPixel,
                    (request.height - 1) * kUnitsPerPixel};
    DeviceTextObject text = q5a_TextField_Render_make_DeviceTextRenderingObject(
        player.kernel, field, vmatrix{}, layout.text, swf_version);
    TextLooks looks;
    // The limits come from the layout just made, so the text object has to exist first. Vertical
    // scroll counts lines from 1, horizontal scroll starts at 0.
    looks.scroll = std::clamp(layout.scroll, 1, text.limits.maxscroll);
    looks.hscroll = std::clamp(layout.horizontal_scroll, 0, text.limits.maxhscroll);
    q5a_TextField_Render_make_DeviceTextRenderingBuffer(player.kernel, text, looks,
                                                        text.geometry.whole(), coverage);
    return {text.limits.maxscroll, text.limits.maxhscroll};
}
