// The handlers behind the tag reader's table, and what they share.
//
// A handler finds the stream behind the record header. It may stop anywhere up to the end of the
// tag; the reader moves on from there. Positions and lengths come from content, so whatever is read
// by length is measured against bytes_left first.

#pragma once

#include <algorithm>
#include <cstdint>

#include "content/tags/tag_parser.h"
#include "kernel/actor_type.h"

struct Tag {
    uint16_t code = 0;
    int64_t position = 0;  // of the record header
    int64_t end = 0;       // never behind the end of the stream
};

using TagHandler = int32_t (*)(TagParser&, ContentInputStream&, const Tag&);

// Reads a record header. The end of the stream reads as the End tag.
Tag read_tag_header(ContentInputStream& stream);

// Passes over what is left of a tag and reads the next record header.
Tag read_next_header(ContentInputStream& stream, const Tag& tag);

// How much of the tag is still to be read; below 0 when too much was.
inline int64_t bytes_left(const ContentInputStream& stream, const Tag& tag)
{
    return tag.end - q5a_cisGetCurPos(stream);
}

// The rest of the tag.
Vector<uint8_t> read_rest(ContentInputStream& stream, const Tag& tag);

// Decides what becomes of a definition. True when nothing is to be read: the character is there
// already, or it is enough to know where it stands.
bool q5_parserResource(TagParser& parser, const Tag& tag, uint16_t id, ActorTypeCode type);

// ---- Definitions
int32_t q5_parserResShape(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResShape2(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResShape3(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResV8ExtShape(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResMovieClip(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserExportAssets(TagParser& parser, ContentInputStream& stream, const Tag& tag);

// ---- The display list
int32_t q5_parserActorPlaceObject(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserActorPlaceObject2(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserActorPlaceObject3(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t remove_object(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t remove_object2(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t set_background_colour(TagParser& parser, ContentInputStream& stream, const Tag& tag);

// ---- Timelines and scripts
int32_t q5_parserFrameLabel(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserScriptDoAction(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserScriptDoInitAction(TagParser& parser, ContentInputStream& stream, const Tag& tag);
