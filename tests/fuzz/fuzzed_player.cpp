/*
 * Runs a whole player through the functions that a host calls, for one movie that may be
 * malformed. The player's handle lives in the shared device record and not in the object, so only
 * one such player can be used at a time. The constructor creates and starts it, play() sends input
 * and ticks, and the destructor gives it back.
 */
#include "fuzz/fuzzed_player.h"

#include "display/input/event_queue.h"
#include "host/device.h"
#include "player/player_wrapper.h"
#include "script/run/time_limit.h"
#include "support/cell_font.h"
#include "support/gl_surface.h"

namespace {

// A tick that fails ends the player, so the handle is asked for each time.
void send(HostEventCode code, int32_t a = 0, int32_t b = 0, int32_t c = 0)
{
    q5wi_handlePlayerEvent(device().player, int32_t(code), a, b, c);
}

void touch(PlayerEventType type, int32_t x, int32_t y)
{
    // The tick follows at once, so that each touch is handled before the next one comes.
    send(HostEventCode::pointer, int32_t(type), x, y);
    send(HostEventCode::tick);
}

}  // namespace

FuzzedPlayer::FuzzedPlayer(std::span<const uint8_t> movie)
{
    // Static, so the surface is made once and serves the players of later inputs too.
    static GLSurface surface(kScreenSize, kScreenSize);
    // Limits how long scripts may run, as a movie with an endless loop would otherwise hold up the
    // run.
    set_longest_run(100);

    DeviceInfo& host = device();
    host.frame = {kScreenSize, kScreenSize};
    host.player = q5wi_createFromMemory(&host, movie.data(), movie.size(), 0x700000);
    if (!host.player) return;
    use_cell_font(host.player->kernel);
    // A movie may be refused at creation or here. It is played only if both steps succeed.
    if (q5wi_initialize(host.player, "", "")) q5wi_play(host.player);
}

FuzzedPlayer::~FuzzedPlayer() { q5wi_destroy(device().player); }

void FuzzedPlayer::set_variable(const char* name, const char* value)
{
    q5wi_setFlashVar(device().player, name, value, nullptr);
}

void FuzzedPlayer::play()
{
    constexpr int32_t kMiddle = kScreenSize / 2;
    send(HostEventCode::tick);
    touch(PlayerEventType::mouse_down, 4, 4);
    touch(PlayerEventType::mouse_move, kMiddle, kMiddle);
    touch(PlayerEventType::mouse_up, kMiddle, kMiddle);
    send(HostEventCode::key_down, 'A');
    send(HostEventCode::key_up, 'A');
    q5wi_setFullupdateMode(device().player, 0);
    for (int i = 0; i < 2; ++i) send(HostEventCode::tick);
}
