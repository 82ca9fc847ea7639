// The yellow rectangle around the clip or button that has the focus. It lies above all actors, and
// nothing but the edge of the stage cuts it.

#pragma once

struct ActorPool;

// After the update: when it belongs elsewhere now, or nowhere, both places are dirty.
void update_focus_rectangle(ActorPool& pool);

void draw_focus_rectangle(ActorPool& pool);
