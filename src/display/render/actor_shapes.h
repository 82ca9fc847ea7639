// What shape actors show: their render objects.
//
// Paths stay in the shape's own space; the world matrix is applied when they are drawn. So all
// actors whose colours are not changed share the character itself, with its paints. Under a colour
// transform an actor has a copy with paints of its own. A morph actor always has its own shape.

#pragma once

struct Actor;
struct ActorPool;
struct ShapeObject;

// Brings the render object and the bounds of an actor up to date after a change of its matrix,
// colours or shape, and reports the area that it covered and covers now. The shape is one that
// make_shared_value has made.
void q5_actorPoolMakeShapeObject(ActorPool& pool, Actor& actor, ShapeObject& shape);

// The same for a morph actor, which is blended anew only when its ratio has changed.
void q5_actorPoolMakeMorphObject(ActorPool& pool, Actor& actor);
