// The code that a placement gives a clip for its events.

#pragma once

#include "content/characters/clip_action_block.h"
#include "content/tags/tag_handlers.h"

// Reads the actions of a placement up to their end mark; none when they do not fit into the tag.
Shared<ClipActionBlock> q5_parserReadClipActions(TagParser& parser, ContentInputStream& stream,
                                                 const Tag& tag);
