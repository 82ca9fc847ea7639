// The keyboard focus: one clip, button or text field has it, or none.

#pragma once

#include "display/tree/actor_pool.h"

// Null when nothing has the focus.
inline Actor* focused_actor(const ActorPool& pool)
{
    Actor* const actor = pool.focused_actor.get();
    return actor == pool.root ? nullptr : actor;
}
