#include "j3script/stage/scene_view.h"

#include <algorithm>

#include "base/results.h"
#include "base/scoped_value.h"
#include "display/offscreen/borrowed_stage.h"
#include "display/offscreen/cached_bitmap.h"
#include "display/render/bounds_update.h"
#include "display/tree/actor_pool.h"
#include "display/upward_calls.h"
#include "j3/render/effector.h"
#include "j3/render/world_preparation.h"
#include "j3/render/world_renderer.h"
#include "j3script/objects/load_reports.h"
#include "j3script/stage/scene_clip_link.h"
#include "script/script_engine.h"
#include "vg/vector_graphics.h"

namespace {

constexpr int32_t kLongestSide = 32767;  // pixels; what 16.16 numbers hold

// ---- From the clip to the viewport

struct FinePoint {
    int64_t x, y;  // 1/32 pixel
};

// A way in pixels under the linear part of a matrix.
FinePoint mapped_way(const vmatrix& m, int64_t x, int64_t y)
{
    return {(m.a * x >> 11) + (m.c * y >> 11), (m.b * x >> 11) + (m.d * y >> 11)};
}

// Far enough for any surface, and near enough for 1/32 pixel in 32 bits.
int32_t nearest_pixel(int64_t place)
{
    constexpr int64_t farthest = 1 << 24;
    return int32_t(std::clamp((place + kUnitsPerPixel / 2) >> 5, -farthest, farthest));
}

const Actor& parent_or_self(const Actor& clip) { return clip.parent ? *clip.parent : clip; }

// A clip that is drawn by itself into a bitmap or a texture has no parent there. Its own cache is
// another matter: that only moves it.
vmatrix axes_of_view(const ActorPool& pool, const Actor& clip)
{
    if (is_being_built(clip)) return link_of(*clip.scene).axes;
    const bool is_drawn_alone = pool.borrowed_stage && &pool.borrowed_stage->source() == &clip;
    return is_drawn_alone ? clip.world_matrix : parent_or_self(clip).world_matrix;
}

void J3s_Scene3D_UpdateView(const ActorPool& pool, J3Scene& scene, const vmatrix& of_clip,
                            const vmatrix& axes)
{
    SceneClipLink& link = link_of(scene);
    link.axes = axes;
    const FinePoint diagonal = mapped_way(axes, link.width, link.height);
    const auto [left, right] =
        std::minmax({nearest_pixel(of_clip.tx), nearest_pixel(of_clip.tx + diagonal.x)});
    const auto [top, bottom] =
        std::minmax({nearest_pixel(of_clip.ty), nearest_pixel(of_clip.ty + diagonal.y)});
    const int32_t width = std::min(right - left, kLongestSide);
    const int32_t height = std::min(bottom - top, kLongestSide);
    const bool is_collapsed = width < 1 || height < 1;
    if (std::exchange(link.is_collapsed, is_collapsed) != is_collapsed) {
        scene.world.flags |= kWorldViewportMoved;
    }
    J3i_Scene3D_SetViewport(scene, {left, pool.renderer.height - top - height, width, height});
}

// A picture is mirrored with its clip's parent. It turns with the stage, unless the clip is drawn
// straight into something.
J3Orientation orientation_of(const J3Scene& scene)
{
    const SceneClipLink& link = link_of(scene);
    const vmatrix& m = link.axes;
    if (int64_t{m.a} * m.d < int64_t{m.b} * m.c) {
        const bool runs_left = mapped_way(m, link.width, link.height).x < 0;
        return runs_left ? J3Orientation::mirrored_in_x : J3Orientation::mirrored_in_y;
    }
    const bool is_straight = m.a > 0 && m.b == 0 && m.c == 0;
    return is_straight ? J3Orientation::upright : scene.context.orientation;
}

// ---- Between GL's rectangles and those of the display list

vsrect bounds_on_surface(const Renderer& surface, const WindowRect& rect)
{
    if (rect.width < 1 || rect.height < 1) return kEmptyBounds;
    const int32_t top = surface.height - rect.y - rect.height;
    return {rect.x * kUnitsPerPixel, top * kUnitsPerPixel,
            (rect.x + rect.width - 1) * kUnitsPerPixel, (top + rect.height - 1) * kUnitsPerPixel};
}

WindowRect window_rect_of(const Renderer& surface, const vsrect& bounds)
{
    const vsrect pixels = touched_pixels(bounds);
    const int32_t left = pixels.x1 >> 5, top = pixels.y1 >> 5;
    const int32_t right = pixels.x2 >> 5, bottom = pixels.y2 >> 5;
    return {left, surface.height - 1 - bottom, right - left + 1, bottom - top + 1};
}

vsrect bounds_of_picture(const Renderer& surface, const J3Scene& scene)
{
    const J3World& world = scene.world;
    if (!world.active_camera || link_of(scene).is_collapsed) return kEmptyBounds;
    const vsrect bounds = common_part(bounds_on_surface(surface, J3_GetBoundRect(world)),
                                      bounds_on_surface(surface, world.viewport));
    return is_empty_bounds(bounds) ? kEmptyBounds : bounds;
}

void report_load(const ActorPool& pool, J3Scene& scene)
{
    if (!(scene.world.flags & kWorldLoadInitPending)) return;
    J3a_Scene3D_OnLoadInit(*script_engine_of(pool), scene);
    scene.world.flags &= ~kWorldLoadInitPending;
}

}  // namespace

// ---- The stage

void J3i_RotateFrame(J3Context& context, int32_t orientation)
{
    context.orientation = J3Orientation(orientation);
}

void J3i_ScaleFrame(J3Context& context, VFIXED x_scale, VFIXED y_scale)
{
    context.stage_scale = j3_divide(y_scale, x_scale);
}

void tell_scenes_of_stage(ActorPool& pool)
{
    ScriptEngine* const engine = script_engine_of(pool);
    const vmatrix& stage = pool.root->world_matrix;
    if (engine) J3i_ScaleFrame(j3_context_of(*engine), stage.a, stage.d);
}

// ---- The view

void J3i_Scene3D_SetViewport(J3Scene& scene, const WindowRect& viewport)
{
    J3World& world = scene.world;
    const auto [x, y, width, height] = viewport;
    if (width < 1 || height < 1 || viewport == world.viewport) return;

    const bool is_resized = width != world.viewport.width || height != world.viewport.height;
    if (is_resized) {
        for (const Shared<J3Effector>& each : world.effectors)
            J3_SetEffectorFBO(*each, width, height);
    }
    J3_SetViewport(world, x, y, width, height);
    world.flags |= is_resized ? kWorldViewChanged : kWorldViewportMoved;
}

void set_view_size(ActorPool& pool, J3Scene& scene, uint32_t width, uint32_t height)
{
    SceneClipLink& link = link_of(scene);
    const bool is_given = width != 0 && height != 0;
    if (is_given) {
        link.width = std::min<uint32_t>(width, kLongestSide);
        link.height = std::min<uint32_t>(height, kLongestSide);
    }
    Actor* const clip = link.clip();
    if (!clip) {
        if (is_given)
            J3i_Scene3D_SetViewport(scene, {0, 0, int32_t(link.width), int32_t(link.height)});
        return;
    }
    clip->view_width = is_given ? link.width : 0;
    clip->view_height = is_given ? link.height : 0;
    if (clip->removed) return;

    // At once, because the script may go on to draw the scene into a texture of that size.
    J3s_Scene3D_UpdateView(pool, scene, current_world_matrix(*clip),
                           current_world_matrix(parent_or_self(*clip)));
}

FrameHit J3i_Scene3D_HitTestPoint2D(const ActorPool& pool, J3Scene& scene, int32_t x, int32_t y)
{
    const Actor* const clip = link_of(scene).clip();
    if (!clip || clip->removed) return J3_HitTestPoint2D(scene.world, 0, 0);
    if (link_of(scene).is_collapsed) return {};

    const vmatrix& parent = parent_or_self(*clip).world_matrix;
    const FinePoint way = mapped_way(parent, x, y);
    const WindowRect& view = scene.world.viewport;
    const int32_t top = pool.renderer.height - view.y - view.height;
    const ScopedValue turned(scene.context.orientation, orientation_of(scene));
    return J3_HitTestPoint2D(scene.world, nearest_pixel(parent.tx + way.x) - view.x,
                             nearest_pixel(parent.ty + way.y) - top);
}

std::optional<vsrect> prepare_scene(ActorPool& pool, Actor& clip, SceneStep step)
{
    J3Scene& scene = *clip.scene;
    J3World& world = scene.world;
    if (clip.flags & ActorFlag::matrix_changed) {
        J3s_Scene3D_UpdateView(pool, scene, clip.world_matrix, axes_of_view(pool, clip));
    } else if (is_at_rest(world)) {
        return std::nullopt;
    }
    {
        const ScopedValue turned(scene.context.orientation, orientation_of(scene));
        step == SceneStep::next ? prepare_world(world) : settle_world(world);
    }

    // A scene that shows nothing is never rendered, and its script may wait to give it a camera.
    const vsrect bounds = bounds_of_picture(pool.renderer, scene);
    if (is_empty_bounds(bounds)) report_load(pool, scene);

    const bool has_changed = world.flags & kWorldPictureChanged || bounds != clip.screen_bounds;
    world.flags &= ~kWorldPictureChanged;
    return has_changed ? std::optional(bounds) : std::nullopt;
}

// ---- Drawing

GLForScenes::GLForScenes() { hand_over_gl(); }
GLForScenes::~GLForScenes() { vgUseLastProgramZKI(); }

void J3i_Scene3D_Render(const ActorPool& pool, J3Scene& scene,
                        const std::optional<WindowRect>& scissor)
{
    const GLForScenes lent;
    J3_SetScissorRect(scene.world, scissor);
    if (J3_RenderWorld(scene.world) == kOutOfMemory) throw std::bad_alloc();
    report_load(pool, scene);
}

void J3i_Scene3D_DrawScene(const ActorPool& pool, J3Scene& scene, int32_t width, int32_t height)
{
    const ScopedValue corner(scene.world.viewport, {0, 0, width, height});
    prepare_world(scene.world);
    J3i_Scene3D_Render(pool, scene, std::nullopt);
}

void draw_scene(ActorPool& pool, Actor& clip, const vsrect& area)
{
    J3Scene& scene = *clip.scene;
    const ScopedValue turned(scene.context.orientation, orientation_of(scene));
    J3i_Scene3D_Render(pool, scene, window_rect_of(pool.renderer, area));
}
