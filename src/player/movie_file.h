// Opens a movie: its file header, its body, which may be compressed, and the library that will hold
// its characters.

#pragma once

#include "base/memory.h"
#include "kernel/streams/content_stream.h"

struct PlayerHandle;
struct SwfPlayer;
struct vrect;

// A stopped player for the content, and the handle's table of operations filled; none when the
// content is no movie or is malformed.
Owned<SwfPlayer> swf_createPlayer(PlayerHandle& handle, Owned<ContentInputStream> content);

// Lets go of the library and the content. The player must be stopped.
void swf_destroyPlayer(SwfPlayer& player);

// The movie's frame rectangle in pixels: kSuccess, or 0 when a load has replaced the main movie.
int32_t swf_getPreferredSize(SwfPlayer& player, vrect& size);

// Where the movie header begins in the content stream.
int64_t movie_header_position(const SwfPlayer& player);

// ---- The player calls none of this

// As swf_getPreferredSize, for content that tells only a width and a height, at a fixed place.
int32_t vis_getPreferredSize(SwfPlayer& player, vrect& size);
