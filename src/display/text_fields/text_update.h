// Static texts and text fields in the update of the stage.
//
// Laying a field out changes no pixel, so scripts can have it done whenever they ask for a measure.
// Only the update gives the result to the screen. Texts in embedded fonts are shapes from then on;
// a field in the fonts of the host has its DeviceTextField instead.

#pragma once

#include "base/affine_matrix.h"

struct Actor;
struct ActorPool;

// Brings lines, extent, scroll and size of a field up to date with all that scripts have changed,
// also above it. Raises onScroller when a field in the fonts of the host gets other limits.
void lay_out_field(ActorPool& pool, Actor& field);

// The world matrix that a field is laid out for. As long as nothing has moved that of the last
// update: worked out anew it may be rounded otherwise, and the text would be laid out twice.
vmatrix coming_world_matrix(const Actor& field);

// For an actor whose world matrix and colours are up to date: what it draws, its bounds, and the
// areas that it covered and covers. A static text that is a mask needs no more than any other.
void q5_actorPoolMakeTextObject(ActorPool& pool, Actor& text);
void q5_actorPoolMakeEditTextObject(ActorPool& pool, Actor& field);

// The same while the field is carried into a picture or back: what scripts see of it stays.
void show_text_field(ActorPool& pool, Actor& field);
