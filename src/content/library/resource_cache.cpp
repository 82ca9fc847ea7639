#include "content/library/resource_cache.h"

#include "base/scoped_value.h"
#include "content/characters/button_payload.h"
#include "content/characters/font_payload.h"
#include "content/tags/tag_handlers.h"
#include "kernel/log.h"

namespace {

// The entry of an id, made if there is none, with that type. Null for ids that no character can
// have.
ResourceIndex* make_entry(ResourceCache& cache, uint16_t id, uint8_t pool_index, ActorTypeCode type)
{
    ResourceIndexPool* const pool = q5_cacheGetResourceIndexPool(cache, pool_index);
    if (!pool || id == 0 || id == kMainTimeline) return nullptr;
    ResourceIndex& entry = pool->entries.find_or_make(id);
    entry.type = type;
    return &entry;
}

// Gives a character what other tags have brought for it.
void attach_companions(const ResourceIndex& entry)
{
    if (const auto font = character_as<FontPayload>(entry.character)) {
        if (entry.font_info) font->info = entry.font_info;
    } else if (const auto button = character_as<ButtonPayload>(entry.character)) {
        button->color_transforms = entry.button_color_transforms;
        button->sounds = entry.button_sounds;
    }
}

// A download may write the file of a movie anew while it is open. Any tag could then stand at the
// noted place, also one that asks for this very character.
bool is_still_defined(const ResourceIndex& entry, ContentInputStream& stream)
{
    constexpr uint16_t type_minus_code = 255, second_form_of_morphs = 84;
    q5a_cisSeek(stream, entry.tag_position);
    const uint16_t code = read_tag_header(stream).code;
    if (code == second_form_of_morphs) return entry.type == ActorTypeCode::morph_shape;
    return entry.type == ActorTypeCode(code + type_minus_code);
}

// Reads the definition of one character out of its turn.
void read_definition(TagParser& parser, uint8_t pool, ContentInputStream& stream,
                     const ResourceIndex& entry)
{
    const PositionScope back(stream);
    const bool has_tags = parser.cache.pools[pool]->kind == ContentType::movie;
    if (has_tags && !is_still_defined(entry, stream)) return;

    const ScopedValue current_pool(parser.pool_index, pool);
    const ScopedValue load_now(parser.load_now, true);
    q5a_cisSeek(stream, entry.tag_position);
    uint16_t code = 0;
    if (q5_parserGetTagNoPayload(parser, stream, code) == kOutOfMemory) throw std::bad_alloc();
}

void drop_vector_objects(ResourceIndex& entry)
{
    if (const auto font = character_as<FontPayload>(entry.character)) {
        for (FontGlyph& glyph : font->glyphs) glyph.outline = nullptr;
    } else if (is_shape(entry.type) || is_bitmap(entry.type) || is_static_text(entry.type) ||
               entry.type == ActorTypeCode::morph_shape) {
        entry.character = nullptr;
    }
}

void q5_cacheDestroyExternalResIdxTable(ResourceCache& cache, uint8_t index)
{
    ResourceIndexPool* const pool = q5_cacheGetResourceIndexPool(cache, index);
    if (!pool || pool->reference_count == 0) return;
    if (--pool->reference_count == 0) q5_cacheRemoveResIdxTable(*pool);
}

}  // namespace

// ---- Its life

Owned<ResourceCache> q5_cacheCreate(Owned<ContentInputStream> stream, std::string_view path,
                                    ContentType kind, uint8_t swf_version, int64_t content_length)
{
    auto movie = make_owned<ResourceIndexPool>();
    movie->path = path;
    movie->kind = kind;
    movie->swf_version = swf_version;
    movie->content_length = content_length;
    movie->reference_count = 1;
    movie->main_timeline = make_character<SpritePayload>(ActorTypeCode::sprite);
    movie->main_timeline->stream = std::move(stream);

    auto cache = make_owned<ResourceCache>();
    cache->pools.push_back(std::move(movie));
    return cache;
}

void q5_resourcePool_Util_CreateMainResource(ResourceCache& cache, uint32_t frame_count)
{
    const ResourceIndexPool& movie = *cache.pools.front();
    if (movie.main_timeline) movie.main_timeline->frame_count = frame_count;
}

// An empty `_level0` goes on with the version of pool 0.
void q5_cacheRemoveResIdxTable(ResourceIndexPool& pool)
{
    const uint32_t reference_count = pool.reference_count;
    const uint8_t swf_version = pool.swf_version;
    pool = {};
    pool.swf_version = swf_version;
    pool.reference_count = reference_count;
}

void q5_cacheSetDestroyExternalResIdxTable(ResourceCache& cache, uint8_t pool)
{
    cache.release_queue.push_back(pool);
}

void q5_cacheDestroyExternalResIdxTableList(ResourceCache& cache)
{
    for (const uint8_t pool : std::exchange(cache.release_queue, {})) {
        q5_cacheDestroyExternalResIdxTable(cache, pool);
    }
}

void release_loaded_movies(ResourceCache& cache)
{
    q5_cacheDestroyExternalResIdxTableList(cache);
    cache.pools.resize(1);
}

void q5_cacheDestroyVGResObject(ResourceCache& cache)
{
    for (const auto& pool : cache.pools) {
        for (ResourceIndex& entry : pool->entries) drop_vector_objects(entry);
    }
}

// ---- Pools

ResourceIndexPool* q5_cacheGetResourceIndexPool(const ResourceCache& cache, uint8_t pool)
{
    return pool < cache.pools.size() ? cache.pools[pool].get() : nullptr;
}

ContentInputStream* q5_cacheGetCis(const ResourceCache& cache, uint8_t pool)
{
    const ResourceIndexPool* const movie = q5_cacheGetResourceIndexPool(cache, pool);
    return movie && movie->main_timeline ? movie->main_timeline->stream.get() : nullptr;
}

uint8_t q5_cacheGetSWFVersion(const ResourceCache& cache, uint8_t pool)
{
    const ResourceIndexPool* const movie = q5_cacheGetResourceIndexPool(cache, pool);
    return movie ? movie->swf_version : 0;
}

std::span<const uint8_t> q5_cacheGetJpegTableInfo(const ResourceCache& cache, uint8_t pool)
{
    const ResourceIndexPool* const movie = q5_cacheGetResourceIndexPool(cache, pool);
    return movie ? movie->jpeg_tables : std::span<const uint8_t>();
}

void q5_cacheSetJpegTableInfo(ResourceCache& cache, uint8_t pool, Vector<uint8_t> tables)
{
    ResourceIndexPool* const movie = q5_cacheGetResourceIndexPool(cache, pool);
    if (movie) movie->jpeg_tables = std::move(tables);
}

// ---- Characters

Shared<Character> q5_cacheGetResource(ResourceCache& cache, uint16_t id, uint8_t pool)
{
    if (id == kMainTimeline) {
        const ResourceIndexPool* const movie = q5_cacheGetResourceIndexPool(cache, pool);
        return movie ? as_character(movie->main_timeline) : nullptr;
    }

    ResourceIndex* entry = q5_cacheGetResourceIndex(cache, id, pool);
    if (!entry) return nullptr;
    if (entry->character) return entry->character;

    // What came from an imported movie does not stand in this one.
    ContentInputStream* const stream = q5_cacheGetCis(cache, pool);
    if (entry->type == ActorTypeCode::none || id > kMainTimeline || !stream || !cache.parser) {
        return nullptr;
    }
    read_definition(*cache.parser, pool, *stream, *entry);
    entry = q5_cacheGetResourceIndex(cache, id, pool);
    if (!entry->character) {
        log_line(LogLevel::warning, kLogTag, "Character %u is malformed and left out", id);
        entry->type = ActorTypeCode::none;  // nobody needs to try again
    }
    return entry->character;
}

ActorTypeCode q5_cacheGetResourceType(const ResourceCache& cache, uint16_t id, uint8_t pool)
{
    if (id == 0 || id == kMainTimeline) return ActorTypeCode::sprite;
    const ResourceIndex* const entry = q5_cacheGetResourceIndex(cache, id, pool);
    return entry ? entry->type : ActorTypeCode::none;
}

bool q5_cacheCheckResource(const ResourceCache& cache, uint16_t id, uint8_t pool)
{
    const ResourceIndex* const entry = q5_cacheGetResourceIndex(cache, id, pool);
    return entry && entry->character;
}

ResourceIndex* q5_cacheGetResourceIndex(const ResourceCache& cache, uint16_t id, uint8_t pool)
{
    ResourceIndexPool* const movie = q5_cacheGetResourceIndexPool(cache, pool);
    return movie ? movie->entries.find(id) : nullptr;
}

bool q5_cacheSetResourceIdxOnly(ResourceCache& cache, uint16_t id, uint8_t pool, ActorTypeCode type,
                                int64_t tag_position)
{
    ResourceIndex* const entry = make_entry(cache, id, pool, type);
    if (!entry) return false;
    entry->character = nullptr;
    entry->tag_position = tag_position;
    return true;
}

bool enter_character(ResourceCache& cache, uint16_t id, uint8_t pool, Shared<Character> character,
                     int64_t tag_position)
{
    ResourceIndex* const entry = make_entry(cache, id, pool, character->type);
    if (!entry) return false;
    entry->character = std::move(character);
    entry->tag_position = tag_position;
    entry->in_use = id > kMainTimeline;
    attach_companions(*entry);
    return true;
}

uint16_t q5_cacheGetExtResIdx(const ResourceCache& cache, uint8_t pool, uint16_t lowest)
{
    uint16_t id = lowest;
    while (id != 0 && q5_cacheCheckResource(cache, id, pool)) ++id;
    return id;
}

// ---- The player calls none of this

std::string_view q5_cacheGetFilePath(const ResourceCache& cache, uint8_t pool)
{
    const ResourceIndexPool* const movie = q5_cacheGetResourceIndexPool(cache, pool);
    return movie ? movie->path : std::string_view();
}

size_t q5_cacheGetSizeResourceIndexPool(const ResourceCache& cache, uint8_t pool)
{
    const ResourceIndexPool* const movie = q5_cacheGetResourceIndexPool(cache, pool);
    return movie ? movie->entries.size() : 0;
}
