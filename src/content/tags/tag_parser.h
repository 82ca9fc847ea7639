// Reads the tags of a movie, one at a time, and does what each says: definitions go to the library,
// all others to the timeline that is playing.
//
// The display list drives it: it reads a timeline up to the next ShowFrame. The library drives it
// as well, for the single tag of a character that somebody asks for. So reading nests, and all that
// holds for one level only is set with ScopedValue.
//
// Results: kSuccess, kMalformedData, or kOutOfMemory when memory ended. Only the main movie
// can be malformed: in all others a tag that fails is logged and passed over. While a tag is read
// the library lets go of nothing.

#pragma once

#include "base/results.h"
#include "content/tags/replay_mode.h"
#include "kernel/streams/content_stream.h"

struct ActorPool;
struct ResourceCache;
struct ScriptEngine;
struct SpritePayload;

// The tags that are looked for by their code.
enum TagCode : uint16_t {
    kEndTag = 0,
    kShowFrameTag = 1,
    kDoActionTag = 12,
    kPlaceObject2Tag = 26,
    kFrameLabelTag = 43,
    kDoInitActionTag = 59,
    kDefineFontInfo2Tag = 62,
    kImportAssets2Tag = 71,
};

struct TagParser {
    TagParser(ResourceCache& library, ActorPool& display) : cache(library), actor_pool(display) {}
    ~TagParser();
    TagParser(const TagParser&) = delete;
    TagParser& operator=(const TagParser&) = delete;

    ResourceCache& cache;
    ActorPool& actor_pool;
    ScriptEngine* script_engine = nullptr;

    uint8_t pool_index = 0;  // the movie that is being read
    bool load_now = false;   // shapes and bitmaps are read, not only noted
    bool suppress = false;   // actions and sounds have no effect

    // While a definition of an imported movie is read: that movie's main timeline, and the id that
    // the character has here.
    Shared<SpritePayload> imported_movie;
    uint16_t id_override = 0;

    // Told by the timeline whose frame is being read.
    ReplayMode replay = ReplayMode::none;
    bool is_replay_elsewhere = false;  // the replay is that of another clip
};

// Attaches the parser to the library. The display list is only handed on to the tags of timelines.
Owned<TagParser> q5_parserCreate(ResourceCache& cache, ActorPool& actor_pool);
void q5_parserSetScriptEngine(TagParser& parser, ScriptEngine* engine);

// Reads and handles one tag and tells its code, which is 0 at the end of the timeline. The
// pool of a picture has no tags: it gets its characters, and ends.
int32_t q5_parserGetTagNoPayload(TagParser& parser, ContentInputStream& stream, uint16_t& code);

// Notes the labels from here to the end of a timeline, in which the next frame has the given index.
// The stream stays where it is.
void q5_parserReadAllLabels(TagParser& parser, ContentInputStream& stream, uint16_t sprite_id,
                            uint8_t pool, uint32_t frame);
