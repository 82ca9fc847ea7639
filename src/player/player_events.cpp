#include <algorithm>

#include "base/results.h"
#include "classes/transfers/lazy_loads.h"
#include "classes/transfers/sound_objects.h"
#include "display/input/event_queue.h"
#include "display/input/focus.h"
#include "display/tree/actor_pool.h"
#include "player/player_operations.h"

namespace {

// Keys that have a code of their own in movies, by their virtual key.
constexpr struct {
    uint8_t virtual_key;
    uint8_t swf_key;
} kSpecialKeys[] = {
    {8, 8},    // backspace
    {9, 18},   // tab
    {13, 13},  // enter
    {27, 19},  // escape
    {33, 16},  // page up
    {34, 17},  // page down
    {35, 4},   // end
    {36, 3},   // home
    {37, 1},   // left
    {38, 14},  // up
    {39, 2},   // right
    {40, 15},  // down
    {45, 5},   // insert
    {46, 6},   // delete
};

// From the host's key (virtual key, character) to virtual key, character and key code of movies.
uint32_t getFullKeyCode(uint32_t key)
{
    const uint8_t virtual_key = uint8_t(key >> 8);
    const auto* const special = std::ranges::find(kSpecialKeys, virtual_key,
                                                  [](const auto& row) { return row.virtual_key; });
    return key << 8 | (special == std::end(kSpecialKeys) ? uint8_t(key) : special->swf_key);
}

int32_t push(SwfPlayer& player, const PlayerEvent& event)
{
    return player.state == PlayerState::playing && q5_eventQueuePush(*player.event_queue, event);
}

// Steps along the tab order wait among the keys; the other moves happen at once.
int32_t move_focus(SwfPlayer& player, FocusMove move)
{
    switch (move) {
        case FocusMove::first:
        case FocusMove::clear:
            return q5_actorPoolSetFocusByMode(*player.actor_pool, move);
        case FocusMove::previous:
            return q5_eventQueuePush(*player.event_queue,
                                     {.type = PlayerEventType::focus_previous});
        case FocusMove::next:
            return q5_eventQueuePush(*player.event_queue, {.type = PlayerEventType::focus_next});
    }
    return kSuccess;
}

}  // namespace

int32_t swf_handlePlayerEvent(SwfPlayer& player, const HostEvent& event)
{
    const auto value = uint32_t(event.value);
    switch (event.code) {
        case HostEventCode::key_down:
            return push(player,
                        {.type = PlayerEventType::key_down, .value = getFullKeyCode(value)});
        case HostEventCode::key_up:
            return push(player, {.type = PlayerEventType::key_up, .value = getFullKeyCode(value)});
        case HostEventCode::pointer:
            if (player.state != PlayerState::playing) return 0;
            push(player, {.type = PlayerEventType(uint8_t(value)), .x = event.x, .y = event.y});
            return kSuccess;
        case HostEventCode::text_input:
            return push(player, {.type = PlayerEventType::ime, .value = value});
        case HostEventCode::focus:
            return move_focus(player, FocusMove(event.value));
        case HostEventCode::sound_end:
            if (player.state == PlayerState::stopped) return 0;
            end_playback(*player.script_engine, uint16_t(value));
            return kSuccess;
        default:
            return kSuccess;
    }
}

void swf_handleHttpEvent(SwfPlayer& player, const HttpEvent& event)
{
    if (player.script_engine) handle_download_event(*player.script_engine, event);
}
