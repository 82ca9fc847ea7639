/*
 * Hands a player's requests to the porting layer, adding the player's device where the platform
 * function takes one; kernel.device must be set before those calls. Presenting a frame also leaves
 * its outcome in the player, and painting goes through the player's function table.
 */
#include "kernel/services.h"

#include "kernel/log.h"
#include "kernel/player_handle.h"
#include "kernel/porting_layer.h"

void q5a_knlSetTimer(PlayerHandle& handle, uint32_t milliseconds)
{
    q5wa_knlSetTimer(*handle.kernel.device, milliseconds);
}

int32_t q5a_knlGetTimezone(PlayerHandle& handle)
{
    return q5wa_knlGetTimezone(*handle.kernel.device);
}

void q5a_knlFscommand2(PlayerHandle& handle, const char* command, std::span<const String> arguments)
{
    q5wa_knlFscommand2(*handle.kernel.device, command, arguments);
}

void q5a_knlMouseEventReturn(PlayerHandle& handle, int32_t code, int16_t x, int16_t y)
{
    q5wa_knlMouseEventReturn(*handle.kernel.device, code, x, y);
}

int32_t q5a_eglCreate(PlayerHandle& handle) { return q5wa_glesEglCreate(*handle.kernel.device); }

int32_t q5a_eglSwapBuffers(PlayerHandle& handle)
{
    if (q5wa_glesEglSwapBuffers(*handle.kernel.device)) {
        handle.player->ticks_without_present = 0;
    } else {
        log_line(LogLevel::error, kLogTag, "the frame did not reach the screen");
        // ticks_without_present keeps its count on this path.
        handle.player->is_picture_stale = true;
    }
    return kSuccess;
}

void q5a_knlReportError(ErrorCode code, const char* text)
{
    q5wa_knlReportError(int32_t(code), text);
}

void q5w_disPaintFrame(PlayerHandle& handle) { handle.functions.paint(*handle.player); }

void q5w_disFlushLCD(vrect& pending)
{
    q5wa_disFlushLCD(pending.x1, pending.y1, vrect_width(pending), vrect_height(pending));
    // Emptied after the call has used it, so that the next flush covers only later changes.
    pending = {};
}
