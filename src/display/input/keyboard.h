// What a key does, in this order: the handler of the focused actor, the clip actions of all clips,
// the first action that waits for this very key, and the listeners of Key.
//
// A key that no action waits for clicks the focused button instead of reaching the listeners, and
// the focus moves on.

#pragma once

#include <cstdint>

struct PlayerEvent;
struct VgI;

// A key that goes down or up, or a move along the tab order. kSuccess, or a negative code.
int32_t q5_eventProcess_KeyBoardEvent(VgI& vgi, const PlayerEvent& event);
