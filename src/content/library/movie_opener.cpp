#include "content/library/movie_opener.h"

#include <algorithm>

#include "base/results.h"
#include "content/library/movie_body.h"
#include "content/library/resource_cache.h"
#include "kernel/network/urls.h"
#include "kernel/streams/host_picture.h"

namespace {

Shared<SpritePayload> open_host_picture(DeviceInfo& device, std::string_view url)
{
    Vector<uint8_t> picture = q5a_knlGetMemMovie(device, url.substr(url.find("//") + 2));
    return picture.empty() ? nullptr : timeline_in_memory(std::move(picture), 0);
}

Shared<SpritePayload> open_file(std::string_view path)
{
    const auto timeline = make_character<SpritePayload>(ActorTypeCode::sprite);
    timeline->stream = q5a_cisCreateFromFile(path, 0);
    return timeline->stream ? timeline : nullptr;
}

ContentType recognise(ContentInputStream& stream)
{
    uint8_t start[4];
    const PositionScope back(stream);
    return q5w_GetContentMIMEType(std::span(start, q5a_cisRead(stream, start, sizeof start)));
}

void prepare_picture(ResourceIndexPool& pool)
{
    ContentInputStream& stream = *pool.main_timeline->stream;
    pool.content_length = q5a_cisGetEnd(stream);
    pool.frame_rate = 1;
    if (pool.kind == ContentType::raw_image && stream.file) {
        pool.main_timeline = timeline_in_memory(read_whole(stream), 0);
    }
}

// False when the movie is too short or cannot be inflated.
bool prepare_movie(ResourceIndexPool& pool)
{
    ContentInputStream& stream = *pool.main_timeline->stream;
    if (q5a_cisGetEnd(stream) < kFileHeaderSize) return false;
    FileHeader header = read_file_header(stream);
    if (header.first_letter != 'F') {
        Vector<uint8_t> file = read_whole(stream);
        if (header.is_own_variant && !restore_header_block(file)) return false;
        pool.main_timeline = open_body(std::move(file), header);
        if (!pool.main_timeline) return false;
    }
    pool.swf_version = header.swf_version;
    pool.content_length = header.length;
    pool.frame_rate = read_movie_header(*pool.main_timeline, pool.swf_version);
    pool.file_attributes = read_file_attributes(*pool.main_timeline->stream, pool.swf_version);
    return true;
}

// Fills in the main timeline and all that the first bytes tell. 0, or a negative code.
int32_t q5_cacheParseSWFContentsHeader(DeviceInfo& device, ResourceIndexPool& pool)
{
    pool.main_timeline =
        is_memmovie_url(pool.path) ? open_host_picture(device, pool.path) : open_file(pool.path);
    if (!pool.main_timeline) return kContentMissing;

    pool.kind = recognise(*pool.main_timeline->stream);
    if (pool.kind == ContentType::gif || pool.kind == ContentType::unknown) return kFailure;
    if (pool.kind == ContentType::movie) return prepare_movie(pool) ? 0 : kFailure;
    prepare_picture(pool);
    return 0;
}

constexpr size_t kMostPools = 255;

// The place of a pool that was emptied, or a new one; 0 when all are taken.
uint8_t find_free_pool(ResourceCache& cache)
{
    for (size_t index = 1; index < kMostPools; ++index) {
        if (index == cache.pools.size()) cache.pools.push_back(make_owned<ResourceIndexPool>());
        if (!cache.pools[index]->main_timeline) return uint8_t(index);
    }
    return 0;
}

int32_t open_into_pool(ResourceCache& cache, DeviceInfo& device, std::string_view path,
                       std::string_view url)
{
    ResourceIndexPool pool;
    pool.path = path;
    pool.url = url.substr(0, url.find('?'));
    const int32_t result = q5_cacheParseSWFContentsHeader(device, pool);
    if (result < 0) return result;

    const uint8_t index = find_free_pool(cache);
    if (index == 0) return kOutOfMemory;
    pool.main_timeline->stream->is_loaded_movie = true;
    pool.reference_count = 1;
    pool.serial = ++cache.last_pool_serial;
    *cache.pools[index] = std::move(pool);
    return index;
}

}  // namespace

int32_t q5_cacheCreateExternalResIdxTable(ResourceCache& cache, DeviceInfo& device,
                                          std::string_view path, std::string_view url)
{
    try {
        return open_into_pool(cache, device, path, url);
    } catch (const std::bad_alloc&) {
        return kOutOfMemory;
    }
}

bool has_free_pool_only_later(const ResourceCache& cache)
{
    const auto is_taken = [](const auto& pool) { return bool(pool->main_timeline); };
    return !cache.release_queue.empty() && cache.pools.size() == kMostPools &&
           std::all_of(cache.pools.begin() + 1, cache.pools.end(), is_taken);
}

uint8_t q5_cacheCheckExternalResIdxTable(ResourceCache& cache, std::string_view path,
                                         std::string_view url)
{
    for (size_t index = 1; index < cache.pools.size(); ++index) {
        const ResourceIndexPool& pool = *cache.pools[index];
        if (!pool.main_timeline || pool.url != url) continue;
        ContentInputStream& stream = *pool.main_timeline->stream;
        if (q5a_cisIsDetached(stream)) {
            stream.path = path;
            q5a_cisAttach(stream);
        }
        return uint8_t(index);
    }
    return 0;
}

int32_t q5_cacheChangeMainResIdxTable(ResourceCache& cache, DeviceInfo& device,
                                      std::string_view path, std::string_view url)
{
    cache.release_queue.clear();
    int32_t index = q5_cacheCheckExternalResIdxTable(cache, path, url);
    if (index == 0) index = q5_cacheCreateExternalResIdxTable(cache, device, path, url);
    if (index < 0) return index;
    std::swap(cache.pools.front(), cache.pools[size_t(index)]);
    cache.pools.resize(1);
    cache.pools.front()->reference_count = 1;
    return kSuccess;
}
