#include "classes/bitmap/bitmap_pixels.h"

#include "base/memory.h"

namespace {

void fill_run(uint8_t* place, int64_t count, uint32_t pixel)
{
    for (int64_t i = 0; i < count; ++i) store_pixel(place + size_t(i) * kPixelBytes, pixel);
}

// What each value of a channel becomes.
using ChannelTable = std::array<uint8_t, 256>;

ChannelTable table_for(int32_t multiplier, int32_t addition)
{
    ChannelTable table;
    for (int32_t value = 0; value < 256; ++value) {
        table[size_t(value)] = uint8_t(std::clamp((value * multiplier >> 8) + addition, 0, 255));
    }
    return table;
}

// The first place from `x` on, and before `end`, whose pixel is that one, or is another.
int32_t find_pixel(const uint8_t* row, int32_t x, int32_t end, uint32_t pixel)
{
    while (x < end && load_pixel(row + size_t(x) * kPixelBytes) != pixel) ++x;
    return x;
}
int32_t skip_pixel(const uint8_t* row, int32_t x, int32_t end, uint32_t pixel)
{
    const uint32_t four[] = {pixel, pixel, pixel, pixel};
    while (x + 4 <= end && std::memcmp(row + size_t(x) * kPixelBytes, four, sizeof(four)) == 0) {
        x += 4;
    }
    while (x < end && load_pixel(row + size_t(x) * kPixelBytes) == pixel) ++x;
    return x;
}

// Fills a whole run of a row at a time. Each run of old pixels that touches it from above or below
// leaves one of its pixels on the stack.
void q5_floodFill(const PixelStore& store, PixelPoint start, uint32_t old_pixel, uint32_t new_pixel)
{
    struct Seed {
        int32_t x, y;
    };
    Vector<Seed> seeds = {{int32_t(start.x), int32_t(start.y)}};
    while (!seeds.empty()) {
        auto [begin, y] = seeds.back();
        seeds.pop_back();
        const int32_t end = skip_pixel(store.at(0, y), begin, store.width, old_pixel);
        if (end == begin) continue;  // filled in the meantime
        while (begin > 0 && load_pixel(store.at(begin - 1, y)) == old_pixel) --begin;
        fill_run(store.at(begin, y), end - begin, new_pixel);

        for (const int32_t beside : {y - 1, y + 1}) {
            if (!store.contains(begin, beside)) continue;
            const uint8_t* const row = store.at(0, beside);
            for (int32_t x = begin; (x = find_pixel(row, x, end, old_pixel)) < end;) {
                seeds.push_back({x, beside});
                x = skip_pixel(row, x, end, old_pixel);
            }
        }
    }
}

// Mask and wanted value are in the order of pixels.
PixelArea q5_colorBoundRect(const PixelStore& store, uint32_t mask, uint32_t wanted, bool find)
{
    int32_t left = store.width, right = 0, top = store.height, bottom = 0;
    for (int32_t y = 0; y < store.height; ++y) {
        const uint8_t* const row = store.at(0, y);
        const auto counts = [&](int32_t x) {
            return ((load_pixel(row + size_t(x) * kPixelBytes) & mask) == wanted) == find;
        };
        int32_t begin = 0, end = store.width;
        while (begin < end && !counts(begin)) ++begin;
        if (begin == end) continue;
        while (!counts(end - 1)) --end;
        left = std::min(left, begin);
        right = std::max(right, end);
        top = std::min(top, y);
        bottom = y + 1;
    }
    return left < right ? PixelArea{left, top, right - left, bottom - top} : PixelArea();
}

uint32_t lowest_hitting_alpha(const HitShape& shape)
{
    return shape.store.transparent ? shape.threshold : 0;
}

}  // namespace

uint32_t q5_bitmapDataGetPixel32(const PixelStore& store, PixelPoint point)
{
    if (!store.contains(point.x, point.y)) return 0;
    const uint32_t colour = swap_red_and_blue(load_pixel(store.at(point.x, point.y)));
    return colour & kOpaqueAlpha ? _NONPREMULT(colour) : 0;
}

uint32_t q5_bitmapDataGetPixel(const PixelStore& store, PixelPoint point)
{
    return q5_bitmapDataGetPixel32(store, point) & ~kOpaqueAlpha;
}

bool q5_bitmapDataSetPixel32(const PixelStore& store, PixelPoint point, uint32_t colour)
{
    if (!store.contains(point.x, point.y)) return false;
    uint8_t* const place = store.at(point.x, point.y);
    const uint32_t pixel = swap_red_and_blue(store.transparent ? colour : colour & ~kOpaqueAlpha);
    store_pixel(place, with_added_alpha(pixel, load_pixel(place)));
    return true;
}

bool q5_bitmapDataFillRect(const PixelStore& store, const PixelArea& area, uint32_t colour)
{
    const PixelArea inside = common_area(area, area_of(store));
    if (inside.is_empty()) return false;
    uint8_t* const first_row = store.at(inside.x, inside.y);
    fill_run(first_row, inside.width, fill_pixel(store, colour));
    for (int64_t row = 1; row < inside.height; ++row) {
        std::memcpy(store.at(inside.x, inside.y + row), first_row, inside.row_bytes());
    }
    return true;
}

bool q5_bitmapDataColorTransform(const PixelStore& store, const PixelArea& area,
                                 const vcolor_transform& transform)
{
    const PixelArea inside = common_area(area, area_of(store));
    if (inside.is_empty()) return false;
    const ChannelTable red = table_for(transform.red_multiplier, transform.red_addition);
    const ChannelTable green = table_for(transform.green_multiplier, transform.green_addition);
    const ChannelTable blue = table_for(transform.blue_multiplier, transform.blue_addition);
    const ChannelTable alpha = table_for(transform.alpha_multiplier, transform.alpha_addition);
    for (int64_t row = 0; row < inside.height; ++row) {
        uint8_t* pixel = store.at(inside.x, inside.y + row);
        for (const uint8_t* const end = pixel + inside.row_bytes(); pixel != end;
             pixel += kPixelBytes) {
            const PixelBytes changed = {red[pixel[0]], green[pixel[1]], blue[pixel[2]],
                                        alpha[pixel[3]]};
            store_pixel(pixel, std::bit_cast<uint32_t>(changed));
        }
    }
    return true;
}

bool q5_bitmapDataFloodFill(const PixelStore& store, PixelPoint point, uint32_t colour)
{
    if (!store.contains(point.x, point.y)) return false;
    const uint32_t old_pixel = load_pixel(store.at(point.x, point.y));
    const uint32_t new_pixel = fill_pixel(store, colour);
    if (old_pixel != new_pixel) q5_floodFill(store, point, old_pixel, new_pixel);
    return true;
}

PixelArea q5_bitmapDataGetColorBoundsRect(const PixelStore& store, uint32_t mask, uint32_t colour,
                                          bool find)
{
    if (!store.transparent) mask &= ~kOpaqueAlpha;
    return q5_colorBoundRect(store, swap_red_and_blue(mask), swap_red_and_blue(colour), find);
}

bool q5_bitmapDataHitTest(const HitShape& shape, PixelPoint point)
{
    const PixelPoint inside = {point.x - shape.corner.x, point.y - shape.corner.y};
    if (!shape.store.transparent) return shape.store.contains(inside.x, inside.y);
    const uint32_t colour = q5_bitmapDataGetPixel32(shape.store, inside);
    return colour >> 24 >= shape.threshold && (colour & ~kOpaqueAlpha) != 0;
}

// An area without width or height still hits where it lies inside.
bool q5_bitmapDataHitTest(const HitShape& shape, const PixelArea& area)
{
    const PixelArea own = area_of(shape.store, shape.corner);
    return own.x < area.x + area.width && area.x < own.x + own.width &&
           own.y < area.y + area.height && area.y < own.y + own.height;
}

bool q5_bitmapDataHitTest(const HitShape& shape, const HitShape& other)
{
    const PixelArea both =
        common_area(area_of(shape.store, shape.corner), area_of(other.store, other.corner));
    if (both.is_empty()) return false;
    const uint32_t lowest = lowest_hitting_alpha(shape), other_lowest = lowest_hitting_alpha(other);
    for (int64_t y = both.y; y < both.y + both.height; ++y) {
        const uint8_t* const row = shape.store.at(both.x - shape.corner.x, y - shape.corner.y);
        const uint8_t* const other_row =
            other.store.at(both.x - other.corner.x, y - other.corner.y);
        for (size_t alpha = 3; alpha < both.row_bytes(); alpha += kPixelBytes) {
            if (row[alpha] >= lowest && other_row[alpha] >= other_lowest) return true;
        }
    }
    return false;
}
