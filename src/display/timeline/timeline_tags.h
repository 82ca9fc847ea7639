// The tags that act on a running timeline: on the clip that is the pool's current parent.

#pragma once

#include "content/tags/tag_handlers.h"

// ---- Placing and removing
int32_t q5_parserActorPlaceObject(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserActorPlaceObject2(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserActorPlaceObject3(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t remove_object(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t remove_object2(TagParser& parser, ContentInputStream& stream, const Tag& tag);

// The only frame of a picture that plays as a movie.
int32_t place_picture(TagParser& parser);

// Forgets what held for the frame that ends.
void q5a_cisNoRemoveFinalize(ContentInputStream& stream);

// ---- Sounds
int32_t q5_parserStartSound(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserSoundStreamHead(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t play_stream_block(TagParser& parser, ContentInputStream& stream, const Tag& tag);

// ---- What else a frame may hold
int32_t set_background_colour(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserFrameLabel(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserScriptDoAction(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserScriptDoInitAction(TagParser& parser, ContentInputStream& stream, const Tag& tag);

// Queues the init actions of the frame that begins here, unless a timeline has come by before. They
// run before the clips of that frame do anything, which may be of the classes that they define. The
// stream stays where it is.
void q5_preParseAS2(TagParser& parser, ContentInputStream& stream);

// The timeline of the current parent, which keeps the code that its tags have brought; none when
// the stream is not its own.
Shared<SpritePayload> timeline_being_read(const TagParser& parser,
                                          const ContentInputStream& stream);
