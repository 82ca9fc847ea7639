// What the display list calls of 3D scenes. No script can give a clip a scene yet.

#include "display/upward_calls.h"

std::optional<vsrect> prepare_scene(ActorPool&, Actor&, SceneStep) { return std::nullopt; }

void draw_scene(ActorPool&, Actor&, const vsrect&) {}

void tell_scenes_of_stage(ActorPool&) {}
