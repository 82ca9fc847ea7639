// The library of a player: the characters of every movie that it has open.
//
// Each movie has a pool, which knows its characters by their ids. Pool 0 is the main movie. An
// entry remembers where the definition of its character stands, and shapes and bitmaps are read
// only when somebody asks for them. Compaction lets go of all that nobody shows or holds; the
// entries stay, and the next request reads the definition again.

#pragma once

#include "content/characters/sprite_payload.h"
#include "content/library/entry_table.h"
#include "content/library/gpu_memory.h"
#include "content/library/object_handles.h"
#include "content/library/pool_lists.h"
#include "kernel/streams/content_type.h"

struct ImportedMovie;
struct TagParser;

// The id of a movie's main timeline. Ids above it belong to characters of imported movies, which
// are never read again and so never let go.
inline constexpr uint16_t kMainTimeline = 0xC000;

// Tags of a main timeline that follow each other and have done all they ever do: a timeline that
// comes by again jumps over them.
struct TagSpan {
    int64_t start = 0;
    int64_t end = 0;
};

struct ResourceIndexPool {
    String path;  // of the content's file
    String url;   // without its query
    ContentType kind = ContentType::movie;
    int64_t content_length = 0;
    uint8_t swf_version = 0;
    uint16_t frame_rate = 0;       // 8.8; of a loaded movie
    uint32_t file_attributes = 0;  // flags of the tag with that name
    uint32_t reference_count = 0;  // clips that the movie was loaded into; 0 for an empty pool
    uint32_t serial = 0;           // tells a loaded movie from others that had its place

    Shared<SpritePayload> main_timeline;  // none in an empty pool
    EntryTable entries;
    Vector<TagSpan> done_tags;  // ascending
    Vector<uint8_t> jpeg_tables;

    LabelList labels;  // of the main timeline
    Vector<AssetRecord> assets;
    Vector<Shared<ImportedMovie>> imported_movies;
    Vector<uint16_t> fonts;        // those with a name in their definition; the newest last
    Vector<bool> init_actions;     // by the id of a sprite: it has run its own
    int64_t init_actions_end = 0;  // the frames before this position have brought theirs
};

struct ResourceCache {
    uint32_t vmemory = 0;          // bytes of GPU memory in use
    uint32_t shown_vmemory = 0;    // what the last compaction could not free of it
    uint32_t refused_targets = 0;  // offscreen ones that have found no memory, so far
    ObjectTable objects;
    Vector<Owned<ResourceIndexPool>> pools;
    uint32_t last_pool_serial = 0;
    Vector<uint8_t> release_queue;  // pools to let go of after the frame
    TagParser* parser = nullptr;    // while the player runs
};

// ---- Its life

// A cache with the main movie in pool 0.
Owned<ResourceCache> q5_cacheCreate(Owned<ContentInputStream> stream, std::string_view path,
                                    ContentType kind, uint8_t swf_version, int64_t content_length);

// Tells the main timeline of pool 0 how many frames it has.
void q5_resourcePool_Util_CreateMainResource(ResourceCache& cache, uint32_t frame_count);

// Empties a pool; its place is used again.
void q5_cacheRemoveResIdxTable(ResourceIndexPool& pool);

// Queues a pool for release; releases all that are queued.
void q5_cacheSetDestroyExternalResIdxTable(ResourceCache& cache, uint8_t pool);
void q5_cacheDestroyExternalResIdxTableList(ResourceCache& cache);

// Ends all pools but the first, when the clips that showed them have gone with the display list.
void release_loaded_movies(ResourceCache& cache);

// Lets go of all that holds objects of the vector library, before its context ends.
void q5_cacheDestroyVGResObject(ResourceCache& cache);

// ---- Pools

// Null for a number without a pool.
ResourceIndexPool* q5_cacheGetResourceIndexPool(const ResourceCache& cache, uint8_t pool);
ContentInputStream* q5_cacheGetCis(const ResourceCache& cache, uint8_t pool);
uint8_t q5_cacheGetSWFVersion(const ResourceCache& cache, uint8_t pool);

// The tables that the JPEG data of DefineBits follows; empty when the movie has brought none.
std::span<const uint8_t> q5_cacheGetJpegTableInfo(const ResourceCache& cache, uint8_t pool);
void q5_cacheSetJpegTableInfo(ResourceCache& cache, uint8_t pool, Vector<uint8_t> tables);

// ---- Characters

// The character, read now if need be; none when the movie does not define it. It stays as long as
// the reference is held.
Shared<Character> q5_cacheGetResource(ResourceCache& cache, uint16_t id, uint8_t pool);

// Also known for characters that were not read yet. Clips without a character (id 0) count as
// sprites.
ActorTypeCode q5_cacheGetResourceType(const ResourceCache& cache, uint16_t id, uint8_t pool);

// The character as the record that the caller expects. Another kind of character gives none, and is
// not read for that.
template <class Record>
Shared<Record> q5_cacheGetResource(ResourceCache& cache, uint16_t id, uint8_t pool)
{
    if (!Record::is_kind(q5_cacheGetResourceType(cache, id, pool))) return {};
    return character_as<Record>(q5_cacheGetResource(cache, id, pool));
}

// True when the character is there without reading.
bool q5_cacheCheckResource(const ResourceCache& cache, uint16_t id, uint8_t pool);

// The entry of an id; null when there is none. It may move when a definition is entered.
ResourceIndex* q5_cacheGetResourceIndex(const ResourceCache& cache, uint16_t id, uint8_t pool);

// Enters where a definition stands, or a character that was read. False for an id that no character
// can have.
bool q5_cacheSetResourceIdxOnly(ResourceCache& cache, uint16_t id, uint8_t pool, ActorTypeCode type,
                                int64_t tag_position);
bool enter_character(ResourceCache& cache, uint16_t id, uint8_t pool, Shared<Character> character,
                     int64_t tag_position);

// The first id from `lowest` on, which is above kMainTimeline, that has no character; 0 when all
// have one.
uint16_t q5_cacheGetExtResIdx(const ResourceCache& cache, uint8_t pool, uint16_t lowest);

// ---- What is in use

void q5_cacheSetResourceMark(ResourceCache& cache, uint16_t id, uint8_t pool, bool in_use);

// Marks what the actors of the display tree show.
void q5_cacheMarkResources(ResourceCache& cache);

// Lets go of the characters that no actor shows and nobody holds. Fonts stay.
void q5_cacheCompact(ResourceCache& cache);

// Compacts when images and targets take too much GPU memory, unless that has been of no use.
void limit_gpu_memory(ResourceCache& cache);

// ---- The player calls none of this

// The file that the content was opened from.
std::string_view q5_cacheGetFilePath(const ResourceCache& cache, uint8_t pool);

// How many entries the pool has.
size_t q5_cacheGetSizeResourceIndexPool(const ResourceCache& cache, uint8_t pool);
