// What one event of the pointer does, in this order: a dragged clip follows, all clips and the
// listeners of Mouse hear of it, and the actors that the pointer leaves, meets, presses or releases
// get the events of a button.
//
// All that the pointer remembers is whom it was over and whom it has pressed.

#pragma once

#include <cstdint>

struct PlayerEvent;
struct VgI;

// kSuccess, or a negative code.
int32_t q5_eventProcess_MouseEvent(VgI& vgi, const PlayerEvent& event);
