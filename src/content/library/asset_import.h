// Fonts and sprites that a movie takes from another one.
//
// An import tag asks the loader for the other movie. When that is there, what it exports is entered
// into the importing pool: under the ids that the tag has chosen, and the fonts that nobody asked
// for under external ids. Such characters are never read again, so compaction leaves them.

#pragma once

#include <cstdint>
#include <string_view>

#include "content/library/pool_lists.h"

struct TagParser;

// What an import tag asks for. It is a plain value: whoever gives up on it just drops it.
struct ImportRecord {
    uint8_t pool = 0;          // of the importing movie
    uint32_t pool_serial = 0;  // tells that movie from a later one in its place
    String url;                // as it stands in the tag
    Vector<AssetEntry> assets;
};

// Completes an import with the movie in the file at `path`; it may be called while a tag is read.
// 1, or 0 when the file is missing or damaged, the importing movie is gone or memory has ended.
// Nothing is thrown.
int32_t q5_LoadImportAssetsEnd(TagParser& parser, std::string_view path,
                               const ImportRecord& record);
