#include "display/tree/stage.h"

#include <algorithm>

#include "base/numbers.h"
#include "content/library/resource_cache.h"
#include "content/tags/tag_parser.h"
#include "display/render/draw_walk.h"
#include "display/render/update_walk.h"
#include "display/tree/actor_pool.h"
#include "display/tree/player_settings.h"
#include "display/upward_calls.h"
#include "kernel/player_handle.h"
#include "kernel/services.h"

namespace {

int32_t pixels(int32_t length) { return length / kUnitsPerPixel; }

// The size of the movie in pixels.
vspoint movie_size(const ActorPool& pool)
{
    const vsrect& frame = pool.frame_rect;
    return {pixels(frame.x2 - frame.x1), pixels(frame.y2 - frame.y1)};
}

struct StageScale {
    VFIXED x, y;
};

// How much larger the screen is than the movie; 0 for a movie without extent.
StageScale screen_by_movie(const ActorPool& pool)
{
    const vspoint movie = movie_size(pool);
    const auto ratio = [](int32_t screen, int32_t length) {
        return saturate<VFIXED>(divide(int64_t{pixels(screen)} << 16, int64_t{length}));
    };
    return {ratio(pool.screen_rect->w, movie.x), ratio(pool.screen_rect->h, movie.y)};
}

StageScale stage_scale(StageScaleMode mode, StageScale fit)
{
    switch (mode) {
        case StageScaleMode::exact_fit:
            return fit;
        case StageScaleMode::show_all:
            fit.x = fit.y = std::min(fit.x, fit.y);
            return fit;
        case StageScaleMode::no_border:
            fit.x = fit.y = std::max(fit.x, fit.y);
            return fit;
        case StageScaleMode::no_scale:
            break;
    }
    return {kFixedOne, kFixedOne};
}

int32_t scaled(int32_t length, VFIXED scale) { return int32_t(int64_t{length} * scale >> 16); }

enum class Side { near, middle, far };

struct Sides {
    Side x, y;
};

// By StageAlign.
constexpr Sides kSides[] = {
    {Side::middle, Side::near}, {Side::middle, Side::far}, {Side::near, Side::middle},
    {Side::far, Side::middle},  {Side::near, Side::near},  {Side::far, Side::near},
    {Side::near, Side::far},    {Side::far, Side::far},    {Side::middle, Side::middle},
};

int32_t place_at(Side side, int32_t free_length)
{
    if (side == Side::near) return 0;
    return side == Side::far ? free_length : free_length >> 1;
}

// What is left of the screen beside a movie that is shown whole stays empty. Both rectangles end
// where their last pixels begin.
vsrect visible_stage(const ActorPool& pool, StageScale fit, const vsrect& movie)
{
    vsrect visible = {0, 0, pool.screen_rect->w - kUnitsPerPixel,
                      pool.screen_rect->h - kUnitsPerPixel};
    if (pool.scale_mode != StageScaleMode::show_all) return visible;
    if (fit.x > fit.y) {
        visible.x1 = movie.x1;
        visible.x2 = movie.x2;
    } else if (fit.x < fit.y) {
        visible.y1 = movie.y1;
        visible.y2 = movie.y2;
    }
    return visible;
}

bool is_laid_out(const ActorPool& pool) { return pool.root && pool.root->world_matrix.a != 0; }

}  // namespace

int32_t q5_actorPoolSetParser(ActorPool& pool, TagParser& parser)
{
    pool.parser = &parser;
    return q5_rendererInitialize(pool.renderer, pool.kernel) == kSuccess ? 0 : kFailure;
}

int32_t q5_actorPoolComposeHierarchy(ActorPool& pool)
{
    Actor& root = q5_actorPool_Util_CreateActor(pool, ActorTypeCode::sprite);
    pool.root = &root;

    Actor& level0 = q5_actorPool_Util_CreateActor(pool, ActorTypeCode::sprite);
    level0.character_id = kMainTimeline;
    level0.movie = make_shared_value<StageMovie>(&level0, uint8_t(0), pool.swf_version);
    root.movie = level0.movie;
    link_actor(root, level0);
    pool.level0 = &level0;

    mark_changed(level0, ActorFlag::matrix_changed | ActorFlag::colour_changed);
    q5_actorPoolFitScreen(pool);
    return kSuccess;
}

void q5_actorPoolFitScreen(ActorPool& pool)
{
    if (!pool.root) return;
    const StageScale fit = screen_by_movie(pool);
    const StageScale scale = stage_scale(pool.scale_mode, fit);
    vmatrix& stage = pool.root->world_matrix;
    stage = {};
    stage.a = scale.x;
    stage.d = scale.y;

    const vsrect& frame = pool.frame_rect;
    const int32_t width = scaled(frame.x2 - frame.x1, scale.x);
    const int32_t height = scaled(frame.y2 - frame.y1, scale.y);
    const Sides sides = kSides[uint32_t(pool.align)];
    const int32_t x = place_at(sides.x, pool.screen_rect->w - width);
    const int32_t y = place_at(sides.y, pool.screen_rect->h - height);
    pool.stage_clip =
        visible_stage(pool, fit, {x, y, x + width - kUnitsPerPixel, y + height - kUnitsPerPixel});
    stage.tx = x - scaled(frame.x1, scale.x);
    stage.ty = y - scaled(frame.y1, scale.y);
    q5_actorPoolSetTransMatrix(pool, pool.root);
    tell_scenes_of_stage(pool);
}

StageAlign q5_vgStageGetAlign(const VgI& vgi) { return vgi.actor_pool->align; }

StageScaleMode q5_vgStageGetScaleMode(const VgI& vgi) { return vgi.actor_pool->scale_mode; }

bool q5_vgStageGetShowMenu(const VgI& vgi) { return vgi.actor_pool->show_menu; }

int32_t q5_vgStageGetWidth(const VgI& vgi)
{
    const ActorPool& pool = *vgi.actor_pool;
    return pool.scale_mode == StageScaleMode::no_scale ? pixels(pool.screen_rect->w)
                                                       : movie_size(pool).x;
}

int32_t q5_vgStageGetHeight(const VgI& vgi)
{
    const ActorPool& pool = *vgi.actor_pool;
    return pool.scale_mode == StageScaleMode::no_scale ? pixels(pool.screen_rect->h)
                                                       : movie_size(pool).y;
}

bool q5_vgStageSetAlign(VgI& vgi, StageAlign align)
{
    ActorPool& pool = *vgi.actor_pool;
    if (!is_laid_out(pool)) return false;
    pool.align = std::min(align, StageAlign::centre);
    pool.dirty.full_redraw = true;
    q5_actorPoolFitScreen(pool);
    return true;
}

bool q5_vgStageSetScaleMode(VgI& vgi, StageScaleMode mode)
{
    ActorPool& pool = *vgi.actor_pool;
    if (!is_laid_out(pool)) return false;
    pool.scale_mode = mode;
    return q5_vgStageSetAlign(vgi, pool.align);
}

void q5_vgStageSetShowMenu(VgI& vgi, bool show)
{
    vgi.actor_pool->show_menu = show;
    q5_vgFscommand(vgi, "showmenu", show ? "true" : "false");
}

bool q5_vgUpdateFrameBuffer(VgI& vgi)
{
    ActorPool& pool = *vgi.actor_pool;
    if (!pool.root || q5_actorPoolMakeAllRenderingObject(pool, *pool.root) < 0) return false;
    if (pool.dirty.needs_draw() && q5_actorPoolDraw(pool, true) < 0) return false;
    pool.dirty.clear();
    q5a_eglSwapBuffers(pool.kernel);
    return true;
}

bool q5_vgUpdateFullFrameBuffer(VgI& vgi)
{
    vgi.actor_pool->dirty.full_redraw = true;
    return q5_vgUpdateFrameBuffer(vgi);
}
