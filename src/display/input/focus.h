// The keyboard focus: one clip, button or text field has it, or none.
//
// It moves by touch, by script, and along the tab order. That order keeps no state: it is made anew
// from the stage for each move. Results are kSuccess, or the error of a button whose looks could
// not be placed.

#pragma once

#include <cstdint>

#include "base/memory.h"

struct Actor;
struct ActorPool;

// Null when nothing has the focus.
Actor* focused_actor(const ActorPool& pool);

// Null takes the focus away; a removed clip is refused. Both actors and the listeners of Selection
// are told.
int32_t q5_actorPoolSetFocus(ActorPool& pool, Actor* actor);

// The tab stops in their order: those with a tabIndex if there are any, else all by their places.
Vector<Actor*> q5_actorPoolGetFocusActorList(ActorPool& pool);

// By the numbers of the host's focus commands.
enum class FocusMove : int32_t { first = 1, clear = 2, previous = 3, next = 4 };

int32_t q5_actorPoolSetFocusByMode(ActorPool& pool, FocusMove move);
