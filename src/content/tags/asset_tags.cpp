// The names under which a movie offers its characters to scripts and to other movies, and asks for
// those of others.

#include "content/library/asset_import.h"
#include "content/library/resource_cache.h"
#include "content/tags/tag_handlers.h"
#include "content/upward_calls.h"

std::optional<Vector<AssetEntry>> q5_parserReadAssets(ContentInputStream& stream, const Tag& tag)
{
    Vector<AssetEntry> assets;
    for (uint16_t count = q5a_cisReadWord(stream); count > 0; --count) {
        if (bytes_left(stream, tag) <= 0) return std::nullopt;
        const uint16_t id = q5a_cisReadWord(stream);
        assets.push_back({id, q5a_cisReadString(stream, tag.end)});
    }
    if (bytes_left(stream, tag) < 0) return std::nullopt;
    return assets;
}

int32_t q5_parserExportAssets(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    const auto assets = q5_parserReadAssets(stream, tag);
    if (!assets) return kMalformedData;
    AssetRecord record;
    for (const AssetEntry& asset : *assets) add_asset(record, asset.id, asset.name);
    q5_cacheSetAssetsInResourceIndexPool(parser.cache, std::move(record), parser.pool_index);
    return kSuccess;
}

int32_t q5_parserImportAssets(TagParser& parser, ContentInputStream& stream, const Tag& tag)
{
    ImportRecord record;
    record.pool = parser.pool_index;
    record.pool_serial = q5_cacheGetResourceIndexPool(parser.cache, record.pool)->serial;
    record.url = q5a_cisReadString(stream, tag.end);
    if (tag.code == kImportAssets2Tag) q5a_cisReadWord(stream);  // reserved
    auto assets = q5_parserReadAssets(stream, tag);
    if (!assets) return kMalformedData;
    record.assets = std::move(*assets);
    q5_vgImportAssetTargetLoad(parser.actor_pool, std::move(record));
    return kSuccess;
}
