// What scripts do to clips as a whole: make, copy, remove, move and find them.
//
// Depths are those of scripts, which lie above those of timelines. Clips that are made here are
// null when refused: the target is gone, or there is no such symbol.

#pragma once

#include <cstdint>
#include <string_view>

#include "base/memory.h"

struct Actor;
struct EditTextPayload;
struct ScriptObject;
struct VgI;
struct vmatrix;

// ---- Making and removing

Actor* q5_vgCreateEmptyMovieclip(VgI& vgi, Actor& target, std::string_view name, int32_t depth);
Actor* q5_vgAttachMovieclip(VgI& vgi, Actor& target, std::string_view export_name,
                            std::string_view new_name, int32_t depth);
Actor* q5_vgDuplicateMovieclip(VgI& vgi, Actor& clip, std::string_view new_name, int32_t depth);

Actor* place_made_text(VgI& vgi, Actor& target, std::string_view name, int32_t depth,
                       const vmatrix& matrix, Shared<EditTextPayload> definition);

// Clips of the timeline and the main movie stay. Always 1.
int32_t q5_vgRemoveMovieclip(VgI& vgi, Actor& clip);

// ---- Depths

// Exchanges the clip with another one of the same parent; false when that is refused.
bool q5_vgSwapDepth(VgI& vgi, Actor& clip, Actor& other);
// Moves the clip to a depth, where it changes places with whatever is there.
void q5_vgSwapDepth(VgI& vgi, Actor& clip, int32_t depth);

int32_t q5_vgGetNextHighestDepth(const VgI& vgi, const Actor& clip);
Actor* q5_vgGetSpriteNameAtDepth(VgI& vgi, Actor& clip, int32_t depth);

// ---- Names and paths

// The child with that name; null for none.
Actor* q5_vgFindActor(VgI& vgi, const Actor& parent, std::string_view name);
inline constexpr char kPathSeparator = '.';
// The names from the main movie down, such as "_level0.car.wheel"; empty for the root.
String q5_vgGetSpriteFullPath(const VgI& vgi, const Actor& actor);

// ---- Touching; edges count

// By their bounds, wherever in the tree they stand.
bool q5_vgHitTestWithSprite(VgI& vgi, Actor& a, Actor& b);
// By its bounds. The point is one of the movie, in 1/32 pixel.
bool q5_vgHitTestWithPoint(VgI& vgi, Actor& actor, int32_t x, int32_t y);

// ---- The player calls none of this

// The full path behind "_root.".
String q5_vgGetSpriteFullName(const VgI& vgi, const Actor& actor);
// The names of the children that are clips, from the lowest depth up.
Vector<String> q5_vgGetSpriteChildsName(const VgI& vgi, const Actor& clip);
