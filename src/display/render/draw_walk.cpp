#include "display/render/draw_walk.h"

#include "base/results.h"
#include "base/scoped_value.h"
#include "content/shapes/shape_object.h"
#include "display/masks/mask_layers.h"
#include "display/offscreen/bitmap_record.h"
#include "display/offscreen/cached_bitmap.h"
#include "display/render/bounds_update.h"
#include "display/render/focus_rectangle.h"
#include "display/render/thin_lines.h"
#include "display/render/update_walk.h"
#include "display/text_fields/device_drawing.h"
#include "display/tree/actor_pool.h"
#include "display/tree/tree_walk.h"
#include "display/upward_calls.h"
#include "kernel/log.h"
#include "kernel/player_handle.h"

namespace {

// ---- Shapes

void load_paint_matrix(const vmatrix& m)
{
    const float to_path[] = {
        float(m.a) / kFixedOne,       float(m.b) / kFixedOne,       0,
        float(m.c) / kFixedOne,       float(m.d) / kFixedOne,       0,
        float(m.tx) / kUnitsPerPixel, float(m.ty) / kUnitsPerPixel, 1,
    };
    ovgSeti(VG_MATRIX_MODE, VG_MATRIX_FILL_PAINT_TO_USER);
    ovgLoadMatrix(to_path);
}

// What a style needs besides its paint.
struct PrepareLook {
    void operator()(const GradientFill& fill) const { load_paint_matrix(fill.matrix); }
    void operator()(const BitmapFill& fill) const { load_paint_matrix(fill.matrix); }
    void operator()(const auto&) const {}
};

bool q5_actorPoolDrawVGShapes(const Renderer& renderer, const Actor& actor, SubShape& sub_shape,
                              VGPaintMode mode, VGHandle one_paint)
{
    ShapeManager& paths = mode == VG_FILL_PATH ? sub_shape.fill_paths : sub_shape.stroke_paths;
    for (VGShape& shape : paths.entries) {
        const StyleRecord& style = sub_shape.styles[shape.style];
        const VGHandle paint = one_paint ? one_paint : style.paint.get();
        if (!paint) continue;
        std::visit(PrepareLook{}, style.look);
        ovgSetPaint(paint, mode);
        if (const auto* const line = std::get_if<StrokeLook>(&style.look)) {
            draw_line(renderer, actor, shape, line->width);
        } else {
            ovgDrawPath(shape.path->get(), mode);
        }
    }
    const VGErrorCode error = ovgGetError();
    if (error == VG_OUT_OF_MEMORY_ERROR) throw std::bad_alloc();
    return error == VG_NO_ERROR;
}

// ---- The tree

bool stands_in(const Actor& actor, const Actor& top)
{
    const Actor* above = &actor;
    while (above && above != &top) above = above->parent;
    return above != nullptr;
}

enum class MaskPlace { beyond_the_draw, around_the_clip, inside_the_clip };

class DrawWalk {
public:
    DrawWalk(ActorPool& pool, Actor& top) : pool_(pool), top_(top), list_(pool, top), masks_(pool)
    {
    }

    // Also decides whether the children are drawn.
    bool enter(Actor& actor)
    {
        masks_.end_below(actor);
        if (&actor != &top_ && !is_drawn(actor)) {
            if (actor.clip_depth != 0 && !actor.invisible) masks_.begin(actor);
            return false;
        }
        // What lies around a cached clip is added when its picture is drawn.
        if (!is_being_built(actor)) {
            if (actor.has_opaque_background) draw_background(actor);
            begin_script_mask(actor, MaskPlace::around_the_clip);
            if (picture_use(actor) != PictureUse::none && draw_picture(actor)) {
                masks_.end_inside(actor);
                return false;
            }
        }
        begin_script_mask(actor, MaskPlace::inside_the_clip);
        q5_actorPoolActListPush(pool_, actor);
        if (actor.render_object && !is_transparent(actor.world_colour))
            q5_actorPoolDrawActor(actor);
        if (actor.device_text && !is_transparent(actor.world_colour)) draw_device_text(actor);
        return true;
    }

    void leave(Actor& actor)
    {
        if (actor.scene && !actor.scene_hidden) draw_scene_of(actor);
        masks_.end_inside(actor);
        q5_actorPoolActListPop(pool_, actor);
    }

private:
    bool is_drawn(const Actor& actor) const
    {
        if (actor.invisible || is_a_mask(actor)) return false;
        if (actor.first_child) return !is_empty_bounds(part_to_draw(actor.drawn_bounds));

        // A transparent bitmap is not drawn into itself.
        const BitmapDataRecord* const drawn_into = pool_.draw_context;
        return !drawn_into || !drawn_into->transparent || !is_shown_by(*drawn_into, actor);
    }

    // The pixels of bounds that are dirty and inside the scroll rectangles.
    vsrect part_to_draw(const vsrect& bounds) const
    {
        const vsrect part = visible_part(pool_, bounds);
        return pool_.dirty.full_redraw ? part : common_part(part, pool_.dirty.area);
    }

    // Makes of the bounds the pixels where they can be seen, and masks what is drawn next; false
    // when there are none.
    bool q5_actorPoolGetBoundary(vsrect& bounds)
    {
        bounds = part_to_draw(bounds);
        return masks_.apply(bounds);
    }

    // Where the mask that scripts gave a clip applies. One that stands in the clip cuts the clip's
    // content, and so is turned and bent with its picture; any other cuts what is seen of the clip.
    MaskPlace place_of_mask(const Actor& clip, const Actor& mask) const
    {
        if (!stands_in(mask, top_)) return MaskPlace::beyond_the_draw;
        return stands_in(mask, clip) ? MaskPlace::inside_the_clip : MaskPlace::around_the_clip;
    }

    void begin_script_mask(const Actor& actor, MaskPlace place)
    {
        Actor* const mask = extras_of(actor).mask.get();
        if (!mask || actor.type != ActorTypeCode::sprite) return;
        if (place_of_mask(actor, *mask) == place) masks_.begin_script_mask(actor, *mask);
    }

    void draw_background(const Actor& actor)
    {
        const vsrect area = masks_.part_of(part_to_draw(background_area(actor)));
        if (is_empty_bounds(area)) return;
        q5_rendererClearRect(pool_.renderer, area, actor.opaque_background, 255);
    }

    // False when the clip has no picture, and its children have to be drawn.
    bool draw_picture(Actor& actor)
    {
        const PictureUse use = picture_use(actor);
        vsrect area = part_to_draw(actor.drawn_bounds);
        if (!is_turned(use) && actor.scroll_rect) {
            area = common_part(area, touched_pixels(actor.scroll_rect->screen));
        }
        if (is_empty_bounds(masks_.part_of(area))) return true;
        if (use == PictureUse::flat && !shows_more_than_its_edge(actor)) return false;

        const std::optional<PicturePlace> place = q5_actorPoolCacheAsBitmapMake(pool_, actor);
        if (!place) return false;
        if (use == PictureUse::filtered) area = common_part(area, pixels_of(place->picture));
        if (masks_.apply(area)) {
            set_scissor(pool_.renderer, area);
            q5_actorPoolCacheAsBitmapDraw(pool_, actor, *place);
        }
        return true;
    }

    void draw_scene_of(Actor& clip)
    {
        const vsrect area = part_to_draw(clip.screen_bounds);
        if (!is_empty_bounds(area)) draw_scene(pool_, clip, area);
    }

    void q5_actorPoolDrawActor(Actor& actor)
    {
        vsrect area = actor.drawn_bounds;
        if (!q5_actorPoolGetBoundary(area)) return;
        set_scissor(pool_.renderer, area);
        if (q5_actorPoolDrawVGResShape(pool_.renderer, actor)) return;
        log_line(LogLevel::warning, kLogTag, "Character %d cannot be drawn", actor.character_id);
        actor.render_object = nullptr;
    }

    bool shows_more_than_its_edge(const Actor& actor) const
    {
        return !is_empty_bounds(visible_inside(pool_, actor.screen_bounds));
    }

    void draw_device_text(Actor& field)
    {
        if (!shows_more_than_its_edge(field)) return;
        vsrect area = field.drawn_bounds;
        if (q5_actorPoolGetBoundary(area)) q5_actorDrawEditText(pool_, field, area);
    }

    ActorPool& pool_;
    Actor& top_;
    ActListScope list_;
    MaskLayers masks_;
};

bool draws_whole_frames(const ActorPool& pool)
{
    const SwfPlayer* const player = pool.kernel.player.get();
    return player && player->update_mode == UpdateMode::full;
}

}  // namespace

bool is_transparent(const vcolor_transform& colour)
{
    return colour.alpha_multiplier == 0 && colour.alpha_addition == 0;
}

int32_t q5_actorPoolDraw(ActorPool& pool, bool clear)
{
    try {
        if (pool.root && q5_actorPoolMakeAllRenderingObject(pool, *pool.root) < 0)
            return kOutOfMemory;
        upload_changed_bitmaps(pool);
        if (draws_whole_frames(pool)) pool.dirty.full_redraw = true;
        if (clear) q5_actorPoolClearDirtyRect(pool);
        if (pool.root && pool.dirty.needs_draw()) {
            const ScopedValue scale(pool.renderer.movie_scale,
                                    movie_scale(pool.root->world_matrix));
            draw_subtree(pool, *pool.root);
            draw_focus_rectangle(pool);
        }
        release_unused_sheets(pool);
    } catch (const std::bad_alloc&) {
        return kOutOfMemory;
    }
    pool.dirty.full_redraw = true;
    return 0;
}

void draw_subtree(ActorPool& pool, Actor& top)
{
    const CompactionHold nothing_drawn_goes;
    ovgGetError();  // whoever left one
    const RunOfDraws only_the_library_draws;
    DrawWalk walk(pool, top);
    redraw_changed_masks(pool);
    walk_tree(
        top, [&](Actor& actor) { return walk.enter(actor); },
        [&](Actor& actor) { walk.leave(actor); });
}

bool q5_actorPoolDrawVGResShape(const Renderer& renderer, const Actor& actor, VGHandle one_paint)
{
    load_surface_matrix(renderer, VG_MATRIX_PATH_USER_TO_SURFACE, actor.world_matrix,
                        actor.world_remainder);
    for (SubShape& sub_shape : actor.render_object->sub_shapes) {
        for (const VGPaintMode mode : {VG_FILL_PATH, VG_STROKE_PATH}) {
            if (!q5_actorPoolDrawVGShapes(renderer, actor, sub_shape, mode, one_paint)) {
                return false;
            }
        }
    }
    return true;
}
