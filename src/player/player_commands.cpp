/*
 * Carries out the host's settings on a started player. Simple ones are stored, turning, scaling
 * and moving go to the stage transform functions, and a changed background sets is_picture_stale
 * so that the next tick draws everything. A resize instead ends in swf_updateFullFrameBuffer,
 * which draws within the call. The background, resize and text paths rely on the actor pool, which
 * exists only between start and stop.
 */
#include "base/results.h"
#include "display/text_fields/field_life.h"
#include "display/tree/actor_pool.h"
#include "display/tree/stage.h"
#include "kernel/log.h"
#include "kernel/player_handle.h"
#include "player/player_operations.h"
#include "player/stage_transform.h"
#include "script/run/scheduler.h"
#include "text/device/device_font_pool.h"

namespace {

void set_background(SwfPlayer& player, uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha)
{
    Actor& root = *player.actor_pool->root;
    // Red 18, green 52 and blue 86 give 0x123456. The alpha is kept in a field of its own.
    root.background_colour = uint32_t{red} << 16 | uint32_t{green} << 8 | blue;
    root.background_alpha = alpha;
    player.is_picture_stale = true;
}

}  // namespace

void swf_additionalCommandHandler(SwfPlayer& player, const PlayerCommand& command)
{
    const auto [first, second, third, fourth] = command.values;
    switch (command.code) {
        case PlayerCommandCode::loop:
            // Only the low byte counts, here and for update_mode and support_3d_view: 1 turns
            // looping on, 256 turns it off.
            player.loop = uint8_t(first) != 0;
            return;
        case PlayerCommandCode::background_color:
            return set_background(player, uint8_t(first), uint8_t(second), uint8_t(third),
                                  uint8_t(fourth));
        case PlayerCommandCode::rotate:
            return rotate_stage(player, first);
        case PlayerCommandCode::scale:
            return scale_stage(player, first, second);
        case PlayerCommandCode::translate:
            return translate_stage(player, first, second);
        case PlayerCommandCode::reset_transform:
            return reset_stage_transform(player);
        case PlayerCommandCode::update_mode:
            player.update_mode = uint8_t(first) == 0 ? UpdateMode::partial : UpdateMode::full;
            return;
        case PlayerCommandCode::support_3d_view:
            player.support_3d_view = uint8_t(first) != 0;
            return log_line(LogLevel::error, kSystemTag, "set bsupport3dmode = %d", uint8_t(first));
        case PlayerCommandCode::eye_angle:
            player.eye_angle = first;
            return log_line(LogLevel::error, kSystemTag, "set int3dangle = %d", first);
    }
}

void swf_setBackgroundAlpha(SwfPlayer& player, uint8_t alpha)
{
    Actor& root = *player.actor_pool->root;
    // Setting the same alpha again does not cost a full picture.
    if (root.background_alpha == alpha) return;
    root.background_alpha = alpha;
    player.is_picture_stale = true;
}

int32_t swf_resizeFrame(SwfPlayer& player)
{
    ActorPool& pool = *player.actor_pool;
    straighten_screen(player);
    q5_actorPoolFitScreen(pool);
    if (pool.scale_mode == StageScaleMode::no_scale) {
        // Scripts run here only in no_scale mode. A negative result returns before anything is
        // drawn, and q5wi_resizeFrame then puts the earlier display back.
        const int32_t result = q5_scriptProcess(*player.script_engine);
        if (result < 0) return result;
    }
    swf_updateFullFrameBuffer(player);
    return kSuccess;
}

void swf_updateFullFrameBuffer(SwfPlayer& player)
{
    // The call below draws the whole screen, so the next tick need not do it again.
    player.is_picture_stale = false;
    q5_vgUpdateFullFrameBuffer(*player.vgi);
}

void flush_edit_texts(SwfPlayer& player)
{
    player.handle.kernel.font_draw_pool->items.clear();
    for (Actor& actor : player.actor_pool->records) {
        // Fields are only marked here; no layout runs in this loop. Records with serial 0 are
        // passed over.
        if (actor.serial != 0 && actor.text_field) mark_for_layout(actor);
    }
}
