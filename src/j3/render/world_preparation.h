// What a world does once a tick, before it is drawn: it takes a step, finds out what has changed,
// and works out where everything stands, what it covers and in which order it is drawn.
//
// Afterwards kWorldPictureChanged in its flags tells whether it needs drawing, and J3_GetBoundRect
// where. Who shows the world clears those flags. A world in which nothing plays costs next to
// nothing while no object of the context is marked.

#pragma once

#include "j3/scene/world.h"

// Does nothing without an active camera.
void prepare_world(J3World& world);

// The same without the step: animations, particles and effects stay where they are.
void settle_world(J3World& world);

// True when a preparation would surely find nothing, unless the screen has turned.
bool is_at_rest(const J3World& world);
