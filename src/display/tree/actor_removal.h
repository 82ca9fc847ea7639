// Taking actors off the stage.
//
// Shapes, texts and buttons are gone at once; clips end with the tick. References to all of them
// tell the difference.

#pragma once

#include <cstdint>

struct Actor;
struct ActorPool;

// An actor with everything below it.
void q5_actorPoolRemoveActorAndLink(ActorPool& pool, Actor& actor);

// All that stands below an actor.
void q5_actorPoolRemoveMovieClipActor(ActorPool& pool, Actor& parent);

// What RemoveObject and RemoveObject2 ask for, below the pool's current parent. Actors that stay
// during a replay are left alone; so is one at another depth.
void q5_actorPoolRemoveDepth(ActorPool& pool, int32_t depth);
void q5_actorPoolRemoveActorCompareDepth(ActorPool& pool, Actor* actor, int32_t depth);

// Before a timeline is read again from its first frame: takes away what the frame at `frame_index`
// does not show, and marks the rest to stay.
void q5_actorPoolMarkRemove(ActorPool& pool, Actor& clip, uint32_t frame_index);

// Takes the marks away again.
void q5_actorPoolUnSetDoNotChangeFlag(ActorPool& pool, Actor& clip);
