// What a clip shows can be exchanged for a whole movie, and taken out again. Levels are clips that
// are made for that.
//
// A loaded movie owns one count of its pool, and gives it back when it is over; the pool stays
// until the tick ends.

#pragma once

#include <cstdint>

struct Actor;
struct ActorPool;
struct StageMovie;

// Removes the children and the timeline. The movie that was loaded into the clip is over, and the
// clip belongs to the movie that it stands in.
void empty_clip(ActorPool& pool, Actor& clip);

// Ends the 3D scenes that the movie has bound, and lets go of its pool.
void end_movie(ActorPool& pool, StageMovie& movie);

// The clip takes over a count of the pool, and plays that movie from its next step on. The player
// takes the movie's frame rate; a picture gets the SWF version that the clip had.
void show_loaded_movie(ActorPool& pool, Actor& clip, uint8_t pool_index);

// For a duplicate, which plays the same movie as its original: it gets a count of its own.
void share_loaded_movie(ActorPool& pool, Actor& clip);

// Bytes of the tags that the clip plays; -1 when it has none.
int64_t content_size(ActorPool& pool, const Actor& clip);

// ---- Levels. Level 0 is the main movie, and all others are among its children.

// Null when there is none.
Actor* find_level_clip(ActorPool& pool, int32_t level);
// Makes it if need be. Null for a number that no level can have.
Actor* make_level_clip(ActorPool& pool, int32_t level);
