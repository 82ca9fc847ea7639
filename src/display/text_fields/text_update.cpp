#include "display/text_fields/text_update.h"

#include <algorithm>

#include "base/numbers.h"
#include "content/library/resource_cache.h"
#include "display/input/clip_events.h"
#include "display/render/actor_shapes.h"
#include "display/render/bounds_update.h"
#include "display/text_fields/field_life.h"
#include "display/tree/actor_pool.h"
#include "kernel/player_handle.h"
#include "text/device/field_layout.h"
#include "text/embedded/field_shape.h"
#include "text/embedded/static_text.h"

namespace {

void keep_scroll_in_limits(TextFieldState& state)
{
    state.scroll = std::min(state.scroll, state.maxscroll);
    state.hscroll = std::min(state.hscroll, state.maxhscroll);
}

// ---- In the fonts of the host

void keep_selection_in_text(ActorPool& pool, Actor& field)
{
    TextFieldState& state = *field.text_field;
    if (state.selection_anchor <= 0 && state.selection_caret <= 0) return;
    const int32_t length = shown_length(pool, field);
    if (state.selection_anchor <= length && state.selection_caret <= length) return;
    set_selection(state, std::min(state.selection_anchor, length),
                  std::min(state.selection_caret, length));
}

// The host measures in pixels of the screen; scripts reckon in those of the field.
int32_t unscaled(int32_t pixels, uint32_t scale)
{
    return saturate<int32_t>(divide(int64_t{pixels} * kFixedOne + scale / 2, int64_t{scale}));
}

// True when the lines do not suit the new place.
bool place_on_screen(DeviceTextObject& object, const TextFieldState& state, const vmatrix& world)
{
    vmatrix_get_vsrect_boundary(world, state.bounds, object.bounds);
    const DeviceTextGeometry geometry =
        q5a_TextField_Render_make_DeviceTextRenderingInfo(state, world, object.bounds);
    return std::exchange(object.geometry, geometry) != geometry;
}

void q5_actorPoolMakeEditTextDeviceObject(ActorPool& pool, Actor& field, const vmatrix& world)
{
    TextFieldState& state = *field.text_field;
    if (!field.device_text) {
        invalidate_layout(state);
        field.device_text = make_shared_value<DeviceTextObject>();
    }
    DeviceTextObject& object = *field.device_text;
    if (place_on_screen(object, state, world)) invalidate_layout(state);
    if (state.layout_key) return;

    const std::pair old_limits(state.maxscroll, state.maxhscroll);
    String text = q5a_TextField_Native_get_Text(pool, field);
    keep_selection_in_text(pool, field);
    q5a_TextField_Render_make_DeviceTextRenderingObject(pool.kernel.kernel, state, object, text,
                                                        pool.swf_version);
    // Lines that wrap keep their width, so the new size has the same lines.
    if (state.auto_size != AutoSize::none && !object.lines.empty() && !pool.is_moving) {
        state.bounds = auto_sized_bounds(state, object);
        place_on_screen(object, state, world);
        set_scroll_limits(state, object);
    }
    state.layout_key = std::move(text);
    // Size and scroll stay those of the screen while the field is drawn into a picture.
    if (field.flags & ActorFlag::no_events || pool.is_moving) return;

    keep_scroll_in_limits(state);
    state.text_width = unscaled(object.text_width, object.geometry.x_scale);
    state.text_height = unscaled(object.text_height, object.geometry.y_scale);
    if (old_limits != std::pair(state.maxscroll, state.maxhscroll)) {
        q5_eventProcess_InternalEvent(*pool.vgi, field, ActorEventId::scroller);
    }
}

void show_device_text(ActorPool& pool, Actor& field)
{
    add_dirty_bounds(pool, field.screen_bounds);
    field.screen_bounds = field.device_text->bounds;
    add_dirty_bounds(pool, field.screen_bounds);
}

// ---- In embedded fonts

void lay_out_glyphs(ActorPool& pool, Actor& field)
{
    TextFieldState& state = *field.text_field;
    const GlyphTextObject* const old = state.glyph_text.get();
    // A font that was missing may have arrived.
    if (state.layout_key && old && old->has_font && !old->text.lacks_font) return;

    String text = q5a_TextField_Native_get_Text(pool, field);
    state.glyph_text = make_shared_value<GlyphTextObject>(q5_actorMakeEditTextGlyphObject(
        {pool.cache, field.pool_index}, state, text, pool.swf_version));
    state.layout_key = std::move(text);
    keep_scroll_in_limits(state);
}

// What the actor draws may be a copy, in its own colours, of a shape that it no longer shows.
void show_shape(ActorPool& pool, Actor& actor, ShapeObject& shape)
{
    const auto has_same_paths = [&](ShapeManager SubShape::*paths) {
        return std::ranges::equal((actor.render_object->sub_shapes[0].*paths).entries,
                                  (shape.sub_shapes[0].*paths).entries, {}, &VGShape::path,
                                  &VGShape::path);
    };
    const bool is_current = actor.render_object && has_same_paths(&SubShape::fill_paths) &&
                            has_same_paths(&SubShape::stroke_paths);
    if (!is_current) actor.render_object = nullptr;
    q5_actorPoolMakeShapeObject(pool, actor, shape);
}

void show_glyphs(ActorPool& pool, Actor& field)
{
    const TextFieldState& state = *field.text_field;
    show_shape(pool, field,
               shape_of_field(*state.glyph_text, state, zoom_under(field.world_matrix)));
}

// As long as nothing has moved, that of the last update: worked out anew it may be rounded
// otherwise, and the text would be laid out twice.
vmatrix coming_world_matrix(const Actor& field)
{
    for (const Actor* above = &field; above; above = above->parent) {
        if (above->flags & ActorFlag::matrix_changed) return current_world_matrix(field);
    }
    return field.world_matrix;
}

void lay_out(ActorPool& pool, Actor& field, const vmatrix& world)
{
    const TextFieldState& state = *field.text_field;
    if (state.embed_fonts) {
        lay_out_glyphs(pool, field);
    } else {
        q5_actorPoolMakeEditTextDeviceObject(pool, field, world);
    }
    const vsrect& bounds = state.embed_fonts ? state.glyph_text->bounds : state.bounds;
    if (std::exchange(field.own_bounds, bounds) != bounds) mark_changed(field, 0);
}

}  // namespace

void lay_out_field(ActorPool& pool, Actor& field)
{
    // The path of a variable has led here, and the text to lay out may be that variable's.
    if (pool.is_finding_text) return;
    lay_out(pool, field, coming_world_matrix(field));
}

void q5_actorPoolMakeTextObject(ActorPool& pool, Actor& text)
{
    const auto definition =
        q5_cacheGetResource<TextPayload>(pool.cache, text.character_id, text.pool_index);
    if (!definition) return;
    show_shape(
        pool, text,
        *shape_of_text({pool.cache, text.pool_index}, *definition, zoom_under(text.world_matrix)));
}

void q5_actorPoolMakeEditTextObject(ActorPool& pool, Actor& field)
{
    lay_out(pool, field, field.world_matrix);
    // Its size may have changed, which those above it have to hear.
    field.flags |= ActorFlag::child_changed;
    if (field.text_field->embed_fonts) return show_glyphs(pool, field);
    show_device_text(pool, field);
}
