#include "player/stage_transform.h"

#include <cmath>
#include <utility>

#include "base/fixed_point.h"
#include "display/tree/actor_pool.h"
#include "j3script/stage/scene_view.h"
#include "kernel/player_handle.h"
#include "script/clips/view_eye.h"
#include "script/script_engine.h"

namespace {

const vmatrix& root_matrix(const SwfPlayer& player)
{
    return player.actor_pool->root->world_matrix;
}

void set_root_matrix(SwfPlayer& player, const vmatrix& matrix)
{
    ActorPool& pool = *player.actor_pool;
    pool.root->world_matrix = matrix;
    q5_actorPoolSetTransMatrix(pool, pool.root);
    player.is_picture_stale = true;
}

// The matrix is kept, not worked out backwards: a scale by 0 has no inverse.
vmatrix untransformed(const SwfPlayer& player)
{
    const std::optional<HostTransform>& transform = player.host_transform;
    const bool is_in_force = transform && transform->after == root_matrix(player);
    return is_in_force ? transform->before : root_matrix(player);
}

void transform(SwfPlayer& player, const vmatrix& change)
{
    vmatrix changed = root_matrix(player);
    vmatrix_multiply2r(change, changed);
    player.host_transform = {.before = untransformed(player), .after = changed};
    set_root_matrix(player, changed);
}

vspoint pivot_on_screen(const SwfPlayer& player)
{
    const auto middle = [](int32_t from, int32_t to) {
        return (from + to) / 2 / kUnitsPerPixel * kUnitsPerPixel;
    };
    const vsrect& frame = player.actor_pool->frame_rect;
    vspoint pivot = {middle(frame.x1, frame.x2), middle(frame.y1, frame.y2)};
    vmatrix_map_vpoint3(root_matrix(player), pivot.x, pivot.y);
    return pivot;
}

void transform_about_pivot(SwfPlayer& player, const vmatrix& change)
{
    const vspoint before = pivot_on_screen(player);
    transform(player, change);
    const vspoint after = pivot_on_screen(player);
    transform(player, {.tx = before.x - after.x, .ty = before.y - after.y});
}

vmatrix turned_by(int32_t quarters, int32_t width, int32_t height)
{
    constexpr VFIXED one = kFixedOne;
    const vmatrix turns[] = {{one, 0, 0, one, 0, 0},
                             {0, -one, one, 0, 0, width},
                             {-one, 0, 0, -one, width, height},
                             {0, one, -one, 0, height, 0}};
    return turns[quarters];
}

void use_surface(SwfPlayer& player, const vsrect2& surface, int32_t quarters)
{
    ActorPool& pool = *player.actor_pool;
    pool.orientation = uint8_t(quarters);
    pool.screen_rect = &surface;
    const EyePosition earlier_eye = usual_eye(pool.renderer.width, pool.renderer.height);
    q5_rendererReset(pool.renderer, surface.w / kUnitsPerPixel, surface.h / kUnitsPerPixel);
    follow_usual_eye(*player.script_engine, earlier_eye,
                     usual_eye(pool.renderer.width, pool.renderer.height));
    J3i_RotateFrame(j3_context_of(*player.script_engine), quarters);
}

}  // namespace

void rotate_stage(SwfPlayer& player, VFIXED degrees)
{
    const double radians = convert_fixed_to_double(degrees) * 3.141592 / 180;
    const VFIXED cosine = convert_double_to_fixed(std::cos(radians));
    const VFIXED sine = convert_double_to_fixed(std::sin(radians));
    transform_about_pivot(player, {.a = cosine, .b = sine, .c = -sine, .d = cosine});
}

void scale_stage(SwfPlayer& player, VFIXED x_factor, VFIXED y_factor)
{
    transform_about_pivot(player, {.a = x_factor, .d = y_factor});
}

void translate_stage(SwfPlayer& player, VFIXED x, VFIXED y)
{
    transform(player, {.tx = x / kFixedOne * kUnitsPerPixel, .ty = y / kFixedOne * kUnitsPerPixel});
}

void reset_stage_transform(SwfPlayer& player)
{
    set_root_matrix(player, untransformed(player));
    player.host_transform.reset();
}

void turn_screen(SwfPlayer& player, int32_t quarters)
{
    ActorPool& pool = *player.actor_pool;
    if (quarters < 0 || quarters > 3 || quarters == pool.orientation) return;
    const vsrect2& display = player.handle.display.stage;
    pool.turned_screen = display;
    if (quarters % 2 == 1) std::swap(pool.turned_screen.w, pool.turned_screen.h);
    use_surface(player, pool.turned_screen, quarters);
    vsrect2_to_vsrect(pool.stage_clip, pool.turned_screen);
    set_root_matrix(player, turned_by(quarters, display.w, display.h));
}

void straighten_screen(SwfPlayer& player) { use_surface(player, player.handle.display.stage, 0); }

void swf_rotateFrame90(SwfPlayer& player)
{
    const vsrect2& surface = *player.actor_pool->screen_rect;
    const bool is_turned = root_matrix(player).b == kFixedOne;
    const bool is_tall = is_turned ? surface.h < surface.w : surface.w < surface.h;
    set_root_matrix(player, turned_by(is_tall ? 0 : 3, surface.h, surface.w));
}
