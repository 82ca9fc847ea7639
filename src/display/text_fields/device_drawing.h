// Draws a field in the fonts of the host.
//
// Its picture consists of tiles, so that a text can be of any length. Each is painted when it is
// first needed, and again only when it would look different. Those that a draw finds out of sight
// go.

#pragma once

#include "base/rectangles.h"

struct Actor;
struct ActorPool;

// For a field with a DeviceTextField, inside `area` (1/32 pixel) and under the mask in force.
void q5_actorDrawEditText(ActorPool& pool, Actor& field, const vsrect& area);
