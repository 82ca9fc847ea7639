// A sprite is a timeline of its own: a stream of tags, frame after frame. The main timeline of a
// movie is one too.

#pragma once

#include <algorithm>

#include "content/characters/character.h"
#include "kernel/streams/content_stream.h"

struct ClipActionBlock;
struct CodeBlock;

struct SpritePayload : Character {
    static constexpr bool is_kind(ActorTypeCode type) { return type == ActorTypeCode::sprite; }

    Owned<ContentInputStream> stream;  // never null; position 0 is the first tag of frame 1
    uint32_t frame_count = 1;          // at least

    Shared<Vector<uint8_t>> content;  // what the stream reads, unless the player owns that

    // Byte code of frames that were played, by the position of its tag: a timeline that comes round
    // again finds it parsed.
    HashMap<int64_t, Shared<CodeBlock>> frame_actions;
    HashMap<int64_t, Shared<ClipActionBlock>> clip_actions;
};

// From the header of a movie or a sprite. Some tools write 0 there, and mean one frame.
inline uint16_t read_frame_count(ContentInputStream& stream)
{
    return std::max<uint16_t>(q5a_cisReadWord(stream), 1);
}
