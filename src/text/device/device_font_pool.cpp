#include "text/device/device_font_pool.h"

#include <algorithm>

namespace {

auto find_item(DeviceFontDrawPool& pool, const DeviceFontKey& font, std::u16string_view text)
{
    return std::ranges::find_if(pool.items, [&](const DeviceFontDrawItem& item) {
        return item.text == text && item.font == font;
    });
}

// Drops the newest item without a picture; when all have one, the newest makes way for another
// picture only.
bool make_room(DeviceFontDrawPool& pool, bool is_for_picture)
{
    if (pool.items.size() < DeviceFontDrawPool::kLimit) return true;
    const auto plain = std::find_if(pool.items.rbegin(), pool.items.rend(),
                                    [](const DeviceFontDrawItem& item) { return !item.picture; });
    if (plain == pool.items.rend() && !is_for_picture) return false;
    pool.items.erase(std::prev(plain == pool.items.rend() ? pool.items.end() : plain.base()));
    return true;
}

// The item of the text, a new one if need be; null when there is no room.
DeviceFontDrawItem* fdpAddItem(DeviceFontDrawPool& pool, const DeviceFontKey& font,
                               std::u16string_view text, bool is_for_picture)
{
    if (const auto item = find_item(pool, font, text); item != pool.items.end()) return &*item;
    if (!make_room(pool, is_for_picture)) return nullptr;
    DeviceFontDrawItem item;
    item.text = text;
    item.font = font;
    return &pool.items.emplace_back(std::move(item));
}

}  // namespace

Shared<DeviceFontDrawPool> q5a_deviceFontDrawPoolInit()
{
    return make_shared_value<DeviceFontDrawPool>();
}

std::optional<TextMeasure> fdpCacheMeasureInfo(DeviceFontDrawPool& pool, const DeviceFontKey& font,
                                               std::u16string_view text, int32_t limit)
{
    const auto item = find_item(pool, font, text);
    if (item == pool.items.end() || !item->measure) return std::nullopt;
    const bool fits_all_the_more =
        item->measure->count == text.size() && limit > item->measure_limit;
    if (limit != item->measure_limit && !fits_all_the_more) return std::nullopt;
    item->measure_limit = limit;
    return item->measure;
}

void fdpAddMeasureInfo(DeviceFontDrawPool& pool, const DeviceFontKey& font,
                       std::u16string_view text, int32_t limit, TextMeasure measure)
{
    DeviceFontDrawItem* const item = fdpAddItem(pool, font, text, false);
    if (!item) return;
    item->measure = measure;
    item->measure_limit = limit;
}

const CoveragePicture* fdpCacheDrawInfo(DeviceFontDrawPool& pool, const DeviceFontKey& font,
                                        std::u16string_view text, int32_t width, int32_t height)
{
    const auto item = find_item(pool, font, text);
    if (item == pool.items.end() || !item->picture) return nullptr;
    if (item->picture->width < width || item->picture->height < height) return nullptr;
    std::rotate(pool.items.begin(), item + 1, pool.items.end());
    return &*pool.items.back().picture;
}

const CoveragePicture& fdpAddDrawInfo(DeviceFontDrawPool& pool, const DeviceFontKey& font,
                                      std::u16string_view text, CoveragePicture picture)
{
    return fdpAddItem(pool, font, text, true)->picture.emplace(std::move(picture));
}
