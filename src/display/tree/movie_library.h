// What a movie on the stage finds in its library.

#pragma once

#include <string_view>

#include "content/library/resource_cache.h"
#include "display/tree/stage_movie.h"

// The character as the record that the caller expects; none when the movie has no such one.
template <class Record>
Shared<Record> character_of(ResourceCache& cache, const StageMovie& movie, uint16_t id)
{
    return q5_cacheGetResource<Record>(cache, id, movie.pool_index);
}

// The character that the movie exports under the name; 0 for none.
inline uint16_t find_symbol(const ResourceCache& cache, const StageMovie& movie,
                            std::string_view name)
{
    return q5_cacheFindAsset(cache, name, movie.pool_index);
}
