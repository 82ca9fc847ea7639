/*
 * Supplies the table through which the host layer reaches a player. swf_createPlayer stores it in
 * the handle once a movie has been opened, and calls through the handle depend on that.
 */
#include "player/player_operations.h"

#include "player/movie_file.h"

namespace {

// For screens without EGL, which this player does not serve.
int32_t swf_isPaintMaskSupported(SwfPlayer&) { return 0; }
// Empty but present, so that its slot can be called without a test for null.
void swf_paintPlayer(SwfPlayer&) {}

}  // namespace

PlayerFunctionTable player_operations()
{
    // Designated initialisers must keep the order of the table's members. A slot left out here
    // stays nullptr and must not be called.
    return {
        .start = swf_StartPlayer,
        .stop = swf_StopPlayer,
        .get_preferred_size = swf_getPreferredSize,
        .set_flash_var = swf_setFlashVar,
        .is_paint_mask_supported = swf_isPaintMaskSupported,
        .destroy = swf_destroyPlayer,
        .pause = swf_pausePlayer,
        .resume = swf_resumePlayer,
        .paint = swf_paintPlayer,
        .handle_event = swf_handlePlayerEvent,
        .handle_http_event = swf_handleHttpEvent,
        .call_frame_action = swf_callFrameAction,
        .resize_frame = swf_resizeFrame,
        .send_extended_event = swf_sendExtendedEvent,
        .command = swf_additionalCommandHandler,
        .update_full_frame_buffer = swf_updateFullFrameBuffer,
        .external_interface = swf_externalInterface,
        .external_interface_free = swf_externalInterfaceFree,
        .set_background_alpha = swf_setBackgroundAlpha,
        .set_flash_var_ex = swf_setFlashVarEx,
    };
}
