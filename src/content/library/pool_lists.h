// What a movie knows about its characters besides their definitions: frame labels, names for
// export, fonts by name, and which sprites have run their init actions.
//
// Names compare without regard to case. If several match, the first counts.

#pragma once

#include <string_view>

#include "base/memory.h"

struct ResourceCache;

// Whether the labels of a timeline are known.
enum class LabelStatus : uint8_t { not_scanned = 0, collecting = 1, has_labels = 2, none = 3 };

struct LabelList {
    LabelStatus status = LabelStatus::not_scanned;
    Map<String, uint32_t> frames;  // counted from 0, by the label in lower case
};

struct AssetEntry {
    uint16_t id = 0;
    String name;
};

// The names that one movie has given to characters of the pool.
struct AssetRecord {
    String url;                   // of that movie; empty for the pool's own
    Map<uint16_t, String> names;  // by character id
    Map<String, uint16_t> ids;    // by the name in lower case
};

// ---- Frame labels. The id kMainTimeline means the main timeline of the movie.

LabelStatus q5_cacheGetLableInfoStatus(const ResourceCache& cache, uint16_t id, uint8_t pool);

// All labels of the timeline are in the list.
void q5_cacheSetDoneLabelInfoStatus(ResourceCache& cache, uint16_t id, uint8_t pool);

// Notes a label of the frame with this index, unless the timeline has one of that name already.
void q5_cacheAddLabelList(ResourceCache& cache, uint16_t id, uint8_t pool, std::string_view name,
                          uint32_t frame);

// The frame of a label, counted from 0; -1 without one, and as long as not all labels are known.
int32_t q5_cacheGetFrameNo(const ResourceCache& cache, uint16_t id, uint8_t pool,
                           std::string_view name);

// ---- Assets

// The character with that name; 0 for none.
uint16_t q5_cacheFindAsset(const ResourceCache& cache, std::string_view name, uint8_t pool);

// The name of a character, which the cache owns; null for none.
const String* q5_cacheFindAssetByResID(const ResourceCache& cache, uint16_t id, uint8_t pool);

// Names a character. It keeps a name that it has, and answers to both.
void add_asset(AssetRecord& record, uint16_t id, const String& name);

// The character that the record knows by this name; 0 for none.
uint16_t q5_findAssetByName(const AssetRecord& record, std::string_view name);

// The name now means this character, whichever it has meant among those from that URL.
void name_imported_asset(ResourceCache& cache, uint8_t pool, const String& url,
                         const AssetEntry& asset);

// Files a record. One of the same source takes over the entries that are new to it.
void q5_cacheSetAssetsInResourceIndexPool(ResourceCache& cache, AssetRecord record, uint8_t pool);

// ---- Fonts

// Lists a character if it is a font with a name in its definition.
void q5_cacheAddDefineFontList(ResourceCache& cache, uint16_t id, uint8_t pool);

struct FontStyle {
    bool is_bold = false, is_italic = false;
};

// The listed font of that name that comes closest to the style; 0 for none. One with glyphs goes
// before all without. Among equals it is the `preferred` one, else the newest.
uint16_t q5_cacheFindDefineFontList(ResourceCache& cache, std::string_view name, uint8_t pool,
                                    FontStyle style = {}, uint16_t preferred = 0);

// ---- Init actions

bool q5_cacheGetInitAction(const ResourceCache& cache, uint8_t pool, uint16_t sprite_id);
void q5_cacheAddInitAction(ResourceCache& cache, uint8_t pool, uint16_t sprite_id);
