// Once a tick, between scripts and drawing: what changed gets its place on the screen, its colours
// and its render object, and reports the area that it covered and covers now.
//
// Only actors that were marked as changed are visited, and what stands below them when they moved
// or changed colour. A quiet stage costs nothing.

#pragma once

#include <cstdint>

#include "base/affine_matrix.h"
#include "base/color_transform.h"

struct Actor;
struct ActorPool;

// Brings an actor and all below it up to date. 0, or kOutOfMemory when memory ended. An actor that
// cannot be updated is logged and left out.
int32_t q5_actorPoolMakeAllRenderingObject(ActorPool& pool, Actor& start);

// Gives an actor that is up to date another world matrix, with the remainder of its place, and
// other colours, and carries them down to all below it. Nothing becomes dirty. 0, or kOutOfMemory;
// then the next update puts all back.
int32_t q5_actorPoolSpriteMove(ActorPool& pool, Actor& actor, const vmatrix& matrix,
                               const vcolor_transform& colour, vspoint remainder = {});

// Matrix, colours and scroll rectangle of one actor, from those of its parent.
void q5_actorTransMatrixUpdate(ActorPool& pool, Actor& actor);

// Measures where a button takes the pointer.
void q5_actorPoolMakeButtonHitBounds(ActorPool& pool, Actor& button);
