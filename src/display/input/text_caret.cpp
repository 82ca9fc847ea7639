/*
 * Finds the character of a text field that is under a pixel of the screen, and the place of a
 * character on the screen, and moves the field's selection and scroll accordingly. Every
 * measurement has the field laid out first, through layout_of, and works in pixels of the field's
 * picture; the matrices count 1/32 pixel. A new selection is stored and then scrolled to. The
 * field is marked as changed only where a value differs, so that repeating a call costs no redraw.
 */
#include "display/input/text_caret.h"

#include <algorithm>

#include "display/render/bounds_update.h"
#include "display/text_fields/field_life.h"
#include "display/text_fields/text_update.h"
#include "display/tree/actor_pool.h"
#include "kernel/player_handle.h"
#include "text/device/line_metrics.h"
#include "text/text_field_state.h"

namespace {

// Null for a field that cannot be measured.
const DeviceTextObject* layout_of(ActorPool& pool, Actor& field)
{
    if (!field.text_field || field.text_field->embed_fonts) return nullptr;
    lay_out_field(pool, field);
    return field.device_text ? &field.device_text->on_screen : nullptr;
}

// Leads from the picture to the screen. q5_actorPoolFontGetCaretPosition uses it as it is,
// q5_actorPoolFontGetCaretIndex its inverse.
vmatrix picture_on_screen(const Actor& field, const DeviceTextObject& layout)
{
    return place_of_picture(coming_world_matrix(field), layout.bounds);
}

int32_t q5_actorPoolFontGetViewEndLineNum(const TextFieldState& state,
                                          const DeviceTextObject& layout)
{
    return q5a_actorPoolFontGetViewEndLineNum(layout.lines, state.scroll,
                                              layout.geometry.inner_height);
}

int32_t scroll_that_shows(const TextFieldState& state, const DeviceTextObject& layout, int32_t line)
{
    if (line < state.scroll) return line;
    if (line <= q5_actorPoolFontGetViewEndLineNum(state, layout)) return state.scroll;
    return first_line_of_view(layout.lines, line, layout.geometry.inner_height);
}

// The caret comes to stand a little inside the edge, so that what is beside it can be read.
int32_t hscroll_that_shows(const TextFieldState& state, const DeviceTextGeometry& geometry,
                           int32_t x)
{
    constexpr int32_t margin = 20;  // pixels
    if (state.word_wrap) return state.hscroll;
    // Here x counts from the left of the view. With hscroll 100 and x at -5 the result is 75,
    // which leaves the caret at 20; with hscroll 10 it would be -15 and becomes 0.
    if (x < 0) return std::max(state.hscroll + x - margin, 0);
    if (x <= geometry.inner_width + geometry.side_gutter) return state.hscroll;
    const bool begins_left = state.align == TextAlign::left || state.align == TextAlign::justify;
    // With hscroll 100, inner width 200, side gutter 2 and x at 230, text that begins left scrolls
    // to 150, so the caret stands at 180. Other alignments scroll to 128, which puts it at 202,
    // the last place that counts as in sight above.
    return state.hscroll + x - geometry.inner_width +
           (begins_left ? margin : -geometry.side_gutter);
}

void change_selection(Actor& field, int32_t anchor, int32_t caret)
{
    TextFieldState& state = *field.text_field;
    // Compared before set_selection overwrites the old values.
    if (state.selection_anchor != anchor || state.selection_caret != caret) mark_changed(field, 0);
    set_selection(state, anchor, caret);
}

void select_and_show(ActorPool& pool, Actor& field, int32_t anchor, int32_t caret)
{
    change_selection(field, anchor, caret);
    q5_actorPoolFontAdjustScrollByCaret(pool, field, caret);
}

}  // namespace

int32_t q5_actorPoolFontGetCaretIndex(ActorPool& pool, Actor& field, vpoint point)
{
    if (!field.text_field) return -1;
    const DeviceTextObject* const layout = layout_of(pool, field);
    // A valid position, unlike the -1 above: the pointer functions select at 0 but do nothing for
    // a negative one.
    if (!layout) return 0;
    vmatrix into_picture;
    vmatrix_inverse2(into_picture, picture_on_screen(field, *layout));
    int32_t x = point.x * kUnitsPerPixel + kUnitsPerPixel / 2;  // the middle of the pixel
    int32_t y = point.y * kUnitsPerPixel + kUnitsPerPixel / 2;
    vmatrix_map_vpoint3(into_picture, x, y);
    // The shift rounds down on both sides of zero: -16 becomes pixel -1, not 0, so a point just
    // left of the picture stays outside it.
    return q5a_deviceFontGetCaretIndex(pool.kernel.kernel, *field.text_field, *layout,
                                       CaretSearch::nearest, x >> 5, y >> 5);
}

Caret q5_actorPoolFontGetCaretPosition(ActorPool& pool, Actor& field, int32_t position)
{
    const DeviceTextObject* const layout = layout_of(pool, field);
    if (!layout) return {};
    CaretPlace place =
        q5a_actorPoolFontGetCaretPosition(pool.kernel.kernel, *field.text_field, *layout, position);
    const DeviceTextGeometry& geometry = layout->geometry;
    const bool is_in_sight =
        place.x >= 0 && place.y >= 0 && place.x <= geometry.width && place.y <= geometry.height;
    // The place is still returned, because scrolling needs the line and x of a caret that is out
    // of sight.
    if (!is_in_sight) return {place};

    // Cuts off what hangs below the text area: with gutter 2, inner height 100 and y at 95, a
    // height of 12 becomes 7. The inner max keeps the upper limit from falling below the lower
    // one, which std::clamp does not allow.
    place.height =
        std::clamp(geometry.gutter + geometry.inner_height - place.y, 0, std::max(place.height, 0));
    const vsrect in_picture = {place.x * kUnitsPerPixel, place.y * kUnitsPerPixel,
                               (place.x + 1) * kUnitsPerPixel,
                               (place.y + place.height) * kUnitsPerPixel};
    return {place, mapped_bounds(picture_on_screen(field, *layout), in_picture)};
}

void q5_actorPoolSelectCaret(ActorPool& pool, Actor& field, SelectionMode mode, int32_t begin,
                             int32_t end)
{
    if (!field.text_field) return;
    // Stored even for `unchanged`, as q5_actorPoolSetCaretOnSetFocus goes by it the next time.
    field.text_field->selection_mode = uint8_t(mode);
    if (mode == SelectionMode::unchanged) return;

    const int32_t length = shown_length(pool, field);
    // For a text of 8 characters, `all` gives 0 to 8, `at_start` 0 to 0 and `at_end` 8 to 8.
    if (mode != SelectionMode::range) {
        begin = mode == SelectionMode::at_end ? length : 0;
        end = mode == SelectionMode::at_start ? 0 : length;
    }
    // A range from 3 to 20 in 8 characters becomes 3 to 8. The -1 of a cleared selection becomes
    // 0.
    select_and_show(pool, field, std::clamp(begin, 0, length), std::clamp(end, 0, length));
}

// Mode and scroll stay as they are, so the next focus still follows the old mode.
void clear_selection(Actor& field)
{
    if (field.text_field) change_selection(field, -1, -1);
}

void q5_actorPoolFontAdjustScrollByCaret(ActorPool& pool, Actor& field, int32_t position)
{
    const CaretPlace caret = q5_actorPoolFontGetCaretPosition(pool, field, position).place;
    // A negative height means no place. The lines below use text_field and device_text unchecked,
    // so a field that cannot be measured has to leave here.
    if (caret.height < 0) return;
    TextFieldState& state = *field.text_field;
    const DeviceTextObject& layout = field.device_text->on_screen;
    const int32_t scroll = scroll_that_shows(state, layout, caret.line);
    const int32_t hscroll = hscroll_that_shows(state, layout.geometry, caret.x);
    if (scroll == state.scroll && hscroll == state.hscroll) return;
    state.scroll = scroll;
    state.hscroll = hscroll;
    mark_changed(field, 0);
}

bool put_caret_at_pointer(ActorPool& pool, Actor& field)
{
    const int32_t position = q5_actorPoolFontGetCaretIndex(pool, field, pool.mouse_position);
    if (position >= 0) select_and_show(pool, field, position, position);
    return position >= 0;
}

void extend_selection_to_pointer(ActorPool& pool, Actor& field)
{
    const int32_t position = q5_actorPoolFontGetCaretIndex(pool, field, pool.mouse_position);
    if (position < 0) return;
    // A field that has got the focus without a selection has no anchor yet.
    const int32_t anchor = field.text_field->selection_anchor;
    // The anchor stays while the caret moves, and may come to lie behind it: from anchor 4, the
    // pointer at 9 selects 4 to 9, and at 2 it selects 4 to 2.
    select_and_show(pool, field, anchor < 0 ? position : anchor, position);
}

void q5_actorPoolSetCaretOnSetFocus(ActorPool& pool, Actor& field)
{
    if (!field.text_field) return;
    const TextFieldState& state = *field.text_field;
    const auto mode = SelectionMode(state.selection_mode);
    if (mode == SelectionMode::unchanged) {
        put_caret_at_pointer(pool, field);
    } else {
        q5_actorPoolSelectCaret(pool, field, mode, state.selection_anchor, state.selection_caret);
    }
}
