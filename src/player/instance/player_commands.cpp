/*
 * Applies what the host sets to a player: plain values are stored, the background goes into the
 * root actor, and a new screen size goes through the renderer and the actor pool. A visible change
 * is either passed at once to the player's vgi or left as a full_redraw mark in the pool. The
 * background and resize paths dereference the actor pool, so they need a started player.
 */
#include "display/render/renderer.h"
#include "display/tree/actor_pool.h"
#include "display/tree/stage.h"
#include "kernel/player_handle.h"
#include "player/instance/player_operations.h"
#include "script/run/scheduler.h"

void swf_additionalCommandHandler(SwfPlayer& player, PlayerCommandCode code, int32_t value)
{
    switch (code) {
        case PlayerCommandCode::loop:
            player.loop = value != 0;
            break;
        case PlayerCommandCode::background_color:
            // One number carries both parts: 0x80FF0000 gives the colour 0xFF0000 and the alpha
            // 0x80.
            player.actor_pool->root->background_colour = uint32_t(value) & 0xFFFFFF;
            player.actor_pool->root->background_alpha = uint8_t(uint32_t(value) >> 24);
            q5_vgUpdateFullFrameBuffer(*player.vgi);
            break;
        case PlayerCommandCode::update_mode:
            player.update_mode = value == 0 ? UpdateMode::partial : UpdateMode::full;
            break;
        case PlayerCommandCode::support_3d_view:
            player.support_3d_view = value != 0;
            break;
        case PlayerCommandCode::eye_angle:
            player.eye_angle = value;
            break;
    }
}

void swf_setBackgroundAlpha(SwfPlayer& player, uint8_t alpha)
{
    ActorPool& pool = *player.actor_pool;
    if (pool.root->background_alpha == alpha) return;
    pool.root->background_alpha = alpha;
    pool.dirty.full_redraw = true;
}

int32_t swf_resizeFrame(SwfPlayer& player)
{
    ActorPool& pool = *player.actor_pool;
    const vsrect2& stage = player.handle.display.stage;
    // The display keeps the stage in units while the renderer is sized in pixels, hence the
    // divisions.
    q5_rendererReset(pool.renderer, stage.w / kUnitsPerPixel, stage.h / kUnitsPerPixel);
    q5_actorPoolFitScreen(pool);
    q5_actorPoolSetTransMatrix(pool, pool.root);
    if (pool.scale_mode == StageScaleMode::no_scale) {
        // A negative result leaves before the redraw mark and the frame buffer update.
        const int32_t result = q5_scriptProcess(*player.script_engine);
        if (result < 0) return result;
    }
    pool.dirty.full_redraw = true;
    q5_vgUpdateFrameBuffer(*player.vgi);
    return 1;
}

void swf_updateFullFrameBuffer(SwfPlayer& player) { q5_vgUpdateFullFrameBuffer(*player.vgi); }
