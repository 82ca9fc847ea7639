#include "display/render/draw_walk.h"

#include "base/results.h"
#include "content/shapes/shape_object.h"
#include "display/offscreen/mask_layers.h"
#include "display/render/bounds_update.h"
#include "display/text_fields/device_drawing.h"
#include "display/tree/actor_pool.h"
#include "display/tree/tree_walk.h"
#include "kernel/log.h"
#include "kernel/player_handle.h"

namespace {

// ---- Shapes

// For the matrix from paths to the surface, whose y points upwards.
void load_path_matrix(const Renderer& renderer, const vmatrix& m)
{
    const float to_surface[] = {
        float(m.a) / kFixedOne,
        float(-m.b) / kFixedOne,
        0,
        float(m.c) / kFixedOne,
        float(-m.d) / kFixedOne,
        0,
        float(m.tx) / kUnitsPerPixel,
        float(renderer.height) - float(m.ty) / kUnitsPerPixel,
        1,
    };
    ovgSeti(VG_MATRIX_MODE, VG_MATRIX_PATH_USER_TO_SURFACE);
    ovgLoadMatrix(to_surface);
}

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
    void operator()(const StrokeLook& line) const { ovgSetf(VG_STROKE_LINE_WIDTH, line.width); }
    void operator()(const auto&) const {}
};

bool draw_paths(const SubShape& sub_shape, const ShapeManager& paths, VGPaintMode mode,
                VGHandle one_paint)
{
    for (const VGShape& shape : paths.entries) {
        const StyleRecord& style = sub_shape.styles[shape.style];
        const VGHandle paint = one_paint ? one_paint : style.paint.get();
        if (!paint) continue;
        std::visit(PrepareLook{}, style.look);
        ovgSetPaint(paint, mode);
        ovgDrawPath(shape.path->get(), mode);
    }
    const VGErrorCode error = ovgGetError();
    if (error == VG_OUT_OF_MEMORY_ERROR) throw std::bad_alloc();
    return error == VG_NO_ERROR;
}

bool draw_strokes(const SubShape& sub_shape, VGHandle one_paint)
{
    const ShapeManager& paths = sub_shape.stroke_paths;
    if (!sub_shape.strokes_as_fills) return draw_paths(sub_shape, paths, VG_STROKE_PATH, one_paint);
    ovgSeti(VG_FILL_RULE, VG_NON_ZERO);
    const bool is_drawn = draw_paths(sub_shape, paths, VG_FILL_PATH, one_paint);
    ovgSeti(VG_FILL_RULE, VG_EVEN_ODD);
    return is_drawn;
}

// ---- The tree

bool is_transparent(const vcolor_transform& colour)
{
    return colour.alpha_multiplier == 0 && colour.alpha_addition == 0;
}

class DrawWalk {
public:
    explicit DrawWalk(ActorPool& pool) : pool_(pool), list_(pool, *pool.root), masks_(pool) {}

    // Also decides whether the children are drawn.
    bool enter(Actor& actor)
    {
        masks_.end_below(actor);
        if (actor.invisible) return false;
        if (actor.flags & ActorFlag::is_mask) {
            if (actor.clip_depth != 0) masks_.begin(actor);
            return false;
        }
        if (actor.has_opaque_background) draw_background(actor);
        q5_actorPoolActListPush(pool_, actor);
        if (actor.render_object && !is_transparent(actor.world_colour)) draw_shape(actor);
        if (actor.device_text && !is_transparent(actor.world_colour)) draw_device_text(actor);
        return true;
    }

    void leave(const Actor& actor)
    {
        masks_.end_inside(actor);
        q5_actorPoolActListPop(pool_, actor);
    }

private:
    // Makes of the bounds the pixels where they can be seen; false when there are none.
    bool find_visible_part(vsrect& bounds)
    {
        bounds = visible_part(pool_, bounds);
        if (!pool_.dirty.full_redraw) bounds = common_part(bounds, pool_.dirty.area);
        return !is_empty_bounds(bounds) && masks_.apply(bounds);
    }

    void draw_background(const Actor& actor)
    {
        vsrect area = actor.scroll_rect ? actor.scroll_rect->screen : actor.screen_bounds;
        if (!find_visible_part(area)) return;
        q5_rendererClearRect(pool_.renderer, area, actor.opaque_background, 255);
    }

    void draw_shape(Actor& actor)
    {
        vsrect area = actor.screen_bounds;
        if (!find_visible_part(area)) return;
        set_scissor(pool_.renderer, area);
        if (q5_actorPoolDrawVGResShape(pool_.renderer, *actor.render_object, actor.world_matrix)) {
            return;
        }
        log_line(LogLevel::warning, kLogTag, "Character %d cannot be drawn", actor.character_id);
        actor.render_object = nullptr;
    }

    void draw_device_text(Actor& field)
    {
        vsrect area = field.screen_bounds;
        if (find_visible_part(area)) q5_actorDrawEditText(pool_, field, area);
    }

    ActorPool& pool_;
    ActListScope list_;
    MaskLayers masks_;
};

void draw_focus_rectangle(ActorPool& pool)
{
    const Actor* const actor = pool.focused_actor.get();
    if (!pool.show_focus_rect || !actor || actor->invisible || actor->focus_rect != 1 ||
        !has_placement_link(actor->type)) {
        return;
    }
    const vsrect screen = {0, 0, pool.screen_rect->w - kUnitsPerPixel,
                           pool.screen_rect->h - kUnitsPerPixel};
    vsrect clip;
    vsrect_intersect(clip, actor->screen_bounds, screen);
    q5_rendererDrawRectangle(pool.renderer, actor->screen_bounds, 0xFFFF00, 5, 255, clip);
}

bool draws_whole_frames(const ActorPool& pool)
{
    const SwfPlayer* const player = pool.kernel.player.get();
    return player && player->update_mode == UpdateMode::full;
}

}  // namespace

int32_t q5_actorPoolDraw(ActorPool& pool, bool clear)
{
    const CompactionHold nothing_drawn_goes;
    try {
        ovgGetError();  // whoever left one
        if (draws_whole_frames(pool)) pool.dirty.full_redraw = true;
        if (clear) q5_actorPoolClearDirtyRect(pool);
        if (pool.root && pool.dirty.needs_draw()) {
            DrawWalk walk(pool);
            walk_tree(
                *pool.root, [&](Actor& actor) { return walk.enter(actor); },
                [&](Actor& actor) { walk.leave(actor); });
            draw_focus_rectangle(pool);
        }
    } catch (const std::bad_alloc&) {
        return kOutOfMemory;
    }
    pool.dirty.full_redraw = true;
    return 0;
}

bool q5_actorPoolDrawVGResShape(const Renderer& renderer, const ShapeObject& shape,
                                const vmatrix& world_matrix, VGHandle one_paint)
{
    load_path_matrix(renderer, world_matrix);
    for (const SubShape& sub_shape : shape.sub_shapes) {
        if (!draw_paths(sub_shape, sub_shape.fill_paths, VG_FILL_PATH, one_paint) ||
            !draw_strokes(sub_shape, one_paint)) {
            return false;
        }
    }
    return true;
}
