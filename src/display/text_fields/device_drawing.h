// Draws a field in the fonts of the host. Its picture is painted when it is first needed, and again
// only when it would look different.

#pragma once

#include "base/rectangles.h"

struct Actor;
struct ActorPool;

// For a field with a DeviceTextField, inside `area` (1/32 pixel) and under the mask in force. One
// that is too large for an image shows nothing.
void q5_actorDrawEditText(ActorPool& pool, Actor& field, const vsrect& area);
