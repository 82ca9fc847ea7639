#include "display/offscreen/borrowed_stage.h"

#include "display/offscreen/bitmap_record.h"
#include "display/offscreen/cached_bitmap.h"
#include "display/render/bounds_update.h"
#include "display/render/draw_walk.h"
#include "display/render/update_walk.h"
#include "display/tree/actor_pool.h"

namespace {

// The screen, seen from a target where an actor has another matrix.
RealScreen screen_behind(const ActorPool& pool, const vmatrix& from, const vmatrix& to)
{
    vmatrix step = {.tx = to.tx - from.tx, .ty = to.ty - from.ty};
    if (!differ_only_in_place(from, to)) {
        vmatrix_inverse2(step, from);
        vmatrix_multiply2(step, to);
    }
    RealScreen screen = real_screen(pool);
    vmatrix_multiply2(screen.to_target, step);
    return screen;
}

}  // namespace

RealScreen real_screen(const ActorPool& pool)
{
    if (pool.borrowed_stage) return pool.borrowed_stage->screen();
    return {pool.renderer.width, pool.renderer.height, pool.root->world_matrix, {}};
}

BorrowedStage::EarlierPlace::EarlierPlace(ActorPool& pool, Actor& actor) : pool(pool), actor(actor)
{
    // What scripts have changed must reach the dirty area of the screen first. A cache is built in
    // the middle of a draw, where that has happened.
    const bool is_up_to_date = pool.borrowed_stage || is_being_built(actor);
    if (!is_up_to_date && q5_actorPoolMakeAllRenderingObject(pool, *pool.root) < 0) {
        throw std::bad_alloc();
    }
    upload_changed_bitmaps(pool);
    matrix = actor.world_matrix;
    remainder = actor.world_remainder;
    colour = actor.world_colour;
}

BorrowedStage::EarlierPlace::~EarlierPlace()
{
    q5_actorPoolSpriteMove(pool, actor, matrix, colour, remainder);
}

BorrowedStage::BorrowedStage(ActorPool& pool, Actor& source, const StageLoan& loan)
    : pool_(pool),
      earlier_place_(pool, source),
      screen_(screen_behind(pool, source.world_matrix, loan.matrix)),
      nesting_(pool.borrowed_stage ? pool.borrowed_stage->nesting() + 1 : 1),
      target_rect_{0, 0, loan.width * kUnitsPerPixel, loan.height * kUnitsPerPixel},
      borrowed_(pool.borrowed_stage, this),
      screen_rect_(pool.screen_rect, &target_rect_),
      stage_clip_(pool.stage_clip, everything()),
      width_(pool.renderer.width, loan.width),
      height_(pool.renderer.height, loan.height),
      dirty_(pool.dirty, {}),
      mask_sheets_(pool.mask_sheets, {})
{
    if (q5_actorPoolSpriteMove(pool, source, loan.matrix, loan.colour) < 0) throw std::bad_alloc();
}

void BorrowedStage::draw(const vsrect& area)
{
    pool_.dirty = {.is_dirty = true, .area = touched_pixels(area), .full_redraw = false};
    draw_subtree(pool_, source());
}

vsrect BorrowedStage::everything() const
{
    return {0, 0, target_rect_.w - kUnitsPerPixel, target_rect_.h - kUnitsPerPixel};
}
