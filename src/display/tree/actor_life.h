// What happens when an actor begins and ceases to exist: script objects, events and first frames.

#pragma once

#include <cstdint>

#include "display/tree/actor.h"

struct ActorPool;

// Starts an actor that stands in the tree. kSuccess, or the error of the scripts or tags that ran;
// the actor stays in the tree then.
int32_t q5_actorPoolInitializeActor(ActorPool& pool, Actor& actor);

// Runs the first frames that a goto has left for its end.
int32_t q5_actorPoolUpdateForMovieClipFirstSet(ActorPool& pool, Actor& clip);

// Ends an actor that has no children any more: its events and script object, drag and focus, and
// all that is drawn of it. It still stands among the children of its parent.
void q5_actorPoolFinalizeActor(ActorPool& pool, Actor& actor);
