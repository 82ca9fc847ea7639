// The names under which a movie offers its characters to scripts and to other movies.

#include "content/library/resource_cache.h"
#include "content/tags/tag_handlers.h"

int32_t q5_parserExportAssets(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    AssetRecord record;
    for (uint16_t count = q5a_cisReadWord(stream); count > 0; --count) {
        if (bytes_left(stream, tag) <= 0) return kMalformedData;
        const uint16_t id = q5a_cisReadWord(stream);
        add_asset(record, id, q5a_cisReadString(stream, tag.end));
    }
    q5_cacheSetAssetsInResourceIndexPool(parser.cache, std::move(record), parser.pool_index);
    return 1;
}
