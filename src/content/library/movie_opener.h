// Opens a movie or a picture that a script loads, and gives it a pool of the library.
//
// A plain movie is read from its file, which stays open as long as the pool; so is a JPEG or a PNG.
// Everything else is held in memory.

#pragma once

#include <cstdint>
#include <string_view>

struct DeviceInfo;
struct ResourceCache;

inline constexpr int32_t kContentMissing = -3;

// `path` is a local file, or a picture of the host ("memmovie://"). The result is the new pool,
// from 1 on, with a reference count of 1; or kFailure for content that is not recognised or cannot
// be inflated, kContentMissing when it cannot be opened, kOutOfMemory without memory or a free
// pool. Nothing is thrown.
//
// The pool tells what the header said: kind, content_length, swf_version, frame_rate, and the
// frame_count of its main_timeline. A clip plays it as the character kMainTimeline of that pool.
int32_t q5_cacheCreateExternalResIdxTable(ResourceCache& cache, DeviceInfo& device,
                                          std::string_view path, std::string_view url);

// True when every pool is taken, but some wait for their release: a load then does better to wait.
bool has_free_pool_only_later(const ResourceCache& cache);

// ---- The player calls none of this

// The loaded pool of this URL, or 0. A pool that has lost its file gets the one at `path`.
uint8_t q5_cacheCheckExternalResIdxTable(ResourceCache& cache, std::string_view path,
                                         std::string_view url);

// Makes the movie of this URL, which is opened if need be, the main movie and the only one. The
// player must be stopped. kSuccess, or what opening has answered.
int32_t q5_cacheChangeMainResIdxTable(ResourceCache& cache, DeviceInfo& device,
                                      std::string_view path, std::string_view url);
