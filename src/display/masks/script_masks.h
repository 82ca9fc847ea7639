// setMask: one actor is no longer drawn, and another one shows only where it lies.
//
// An actor is one end of one pair at most. A mask stays unseen when its clip is removed.

#pragma once

struct Actor;
struct ActorPool;
struct VgI;

// Takes both out of their earlier pairs. Refused for removed actors and for an actor with itself.
void q5_vgSetMask(VgI& vgi, Actor& maskee, Actor& mask);

// Ends the pair that the actor is either end of.
void q5_vgUnsetMask(VgI& vgi, Actor& actor);

// For an actor that is removed.
void leave_mask_pair(ActorPool& pool, Actor& actor);
