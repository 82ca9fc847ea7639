#include "content/library/asset_import.h"

#include "base/byte_strings.h"
#include "base/scoped_value.h"
#include "content/library/movie_body.h"
#include "content/library/resource_cache.h"
#include "content/tags/tag_handlers.h"

// A definition that another movie offers.
struct OfferedCharacter {
    Tag tag;
    Shared<Character> character = {};  // none until it is brought in; held here, it is never let go
};

// It stays with the importing pool, since a later tag may ask for more.
struct ImportedMovie {
    String url;
    Shared<SpritePayload> timeline;

    // Both by the ids in that movie.
    AssetRecord exports;
    Map<uint16_t, OfferedCharacter> offers;
};

namespace {

constexpr uint16_t kDefineSpriteTag = 39, kExportAssetsTag = 56, kSymbolClassTag = 76;

constexpr TagRow kImportable[] = {
    {10, q5_parserResFont},
    {kDefineSpriteTag, q5_parserResMovieClip},
    {48, q5_parserResFont2},
    {75, q5_parserResFont3},
};

constexpr TagTable kImportableTable(kImportable);

// It stands at the first tag. None when the file is missing or is no movie.
Shared<SpritePayload> open_timeline(std::string_view path)
{
    const Owned<ContentInputStream> file = q5a_cisCreateFromFile(path, 0);
    if (!file) return nullptr;
    FileHeader header = read_file_header(*file);
    if (header.first_letter != 'F' && header.first_letter != 'C') return nullptr;
    const auto timeline = open_body(read_whole(*file), header);
    if (!timeline) return nullptr;
    read_movie_header(*timeline, header.swf_version);
    timeline->stream->is_loaded_movie = true;
    return timeline;
}

// False when the movie exports nothing, or its names are damaged.
bool find_offers(ImportedMovie& movie)
{
    ContentInputStream& stream = *movie.timeline->stream;
    for (Tag tag = read_tag_header(stream); tag.code != kEndTag;
         tag = read_next_header(stream, tag)) {
        if (bytes_left(stream, tag) == 0) continue;
        if (tag.code == kExportAssetsTag || tag.code == kSymbolClassTag) {
            const auto assets = q5_parserReadAssets(stream, tag);
            if (!assets) return false;
            for (const AssetEntry& asset : *assets) add_asset(movie.exports, asset.id, asset.name);
        } else if (kImportableTable.find(tag.code)) {
            movie.offers.try_emplace(q5a_cisReadWord(stream), OfferedCharacter{tag});
        }
    }
    std::erase_if(movie.offers,
                  [&](const auto& offer) { return !movie.exports.names.contains(offer.first); });
    return !movie.exports.names.empty();
}

Shared<ImportedMovie> find_or_open(ResourceIndexPool& pool, std::string_view path,
                                   const String& url)
{
    for (const auto& movie : pool.imported_movies) {
        if (str_equal_loose(movie->url, url)) return movie;
    }
    const auto movie = make_shared_value<ImportedMovie>();
    movie->url = url;
    movie->timeline = open_timeline(path);
    if (!movie->timeline || !find_offers(*movie)) return nullptr;
    return pool.imported_movies.emplace_back(movie);
}

// False when the definition is malformed.
bool read_offer(TagParser& parser, const ImportedMovie& movie, OfferedCharacter& offer, uint16_t id)
{
    const ScopedValue from_there(parser.imported_movie, movie.timeline);
    const ScopedValue under_its_new_id(parser.id_override, id);
    const ScopedValue at_once(parser.load_now, true);
    ContentInputStream& stream = *movie.timeline->stream;
    q5a_cisSeek(stream, offer.tag.position);
    const Tag tag = read_tag_header(stream);
    if (kImportableTable.find(tag.code)(parser, stream, tag) < 0) return false;
    offer.character = q5_cacheGetResource(parser.cache, id, parser.pool_index);
    return true;
}

// Gives what the other movie calls `name` an id here, unless a character has that already. False
// when it is malformed.
bool bring_in(TagParser& parser, ImportedMovie& movie, const String& name, uint16_t id)
{
    ResourceCache& cache = parser.cache;
    const uint8_t pool = parser.pool_index;
    const auto found = movie.offers.find(q5_findAssetByName(movie.exports, name));
    const bool is_free = id != 0 && id != kMainTimeline && !q5_cacheCheckResource(cache, id, pool);
    if (found == movie.offers.end() || !is_free) return true;

    OfferedCharacter& offer = found->second;
    if (offer.character) {
        enter_character(cache, id, pool, offer.character, offer.tag.position);
        q5_cacheAddDefineFontList(cache, id, pool);
    } else if (!read_offer(parser, movie, offer, id)) {
        return false;
    }
    name_imported_asset(cache, pool, movie.url, {id, name});
    return true;
}

// Texts may name fonts that no tag has asked for.
bool bring_in_other_fonts(TagParser& parser, ImportedMovie& movie)
{
    uint16_t id = kMainTimeline + 1;
    for (const auto& [id_there, offer] : movie.offers) {
        if (offer.character || offer.tag.code == kDefineSpriteTag) continue;
        id = q5_cacheGetExtResIdx(parser.cache, parser.pool_index, id);
        if (id == 0) break;
        if (!bring_in(parser, movie, movie.exports.names.at(id_there), id)) return false;
    }
    return true;
}

bool import_assets(TagParser& parser, std::string_view path, const ImportRecord& record)
{
    ResourceIndexPool* const pool = q5_cacheGetResourceIndexPool(parser.cache, record.pool);
    if (!pool || !pool->main_timeline || pool->serial != record.pool_serial) return false;
    const auto movie = find_or_open(*pool, path, record.url);
    if (!movie) return false;

    const CompactionHold hold;
    const ScopedValue importing_pool(parser.pool_index, record.pool);
    for (const AssetEntry& asset : record.assets) {
        if (!bring_in(parser, *movie, asset.name, asset.id)) return false;
    }
    return bring_in_other_fonts(parser, *movie);
}

}  // namespace

int32_t q5_LoadImportAssetsEnd(TagParser& parser, std::string_view path, const ImportRecord& record)
{
    try {
        return import_assets(parser, path, record);
    } catch (const std::bad_alloc&) {
        return 0;
    }
}
