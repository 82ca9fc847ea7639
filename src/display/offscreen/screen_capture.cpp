#include "display/offscreen/screen_capture.h"

#include <algorithm>

#include "base/numbers.h"
#include "display/offscreen/bitmap_record.h"
#include "display/tree/actor_pool.h"

namespace {

constexpr int32_t kBytesPerPixel = 4;

// One direction of a capture, as far as the bitmap has room for it.
struct Stretch {
    int32_t from, to, length;
};

Stretch stretch_of(int32_t from, int32_t length, int32_t to, int32_t room)
{
    const int64_t before_the_bitmap = std::max(-int64_t{to}, int64_t{0});
    const int64_t fitting = std::min(int64_t{room} - to, int64_t{length});
    return {saturate<int32_t>(std::max(from, 0) + before_the_bitmap), std::max(to, 0),
            saturate<int32_t>(fitting - before_the_bitmap)};
}

// Rows of the surface count from the bottom.
int32_t lowest_row(const Renderer& renderer, const Stretch& rows)
{
    return saturate<int32_t>(int64_t{renderer.height} - rows.from - rows.length);
}

void copy_upright(const Renderer& renderer, BitmapDataRecord& bitmap, const Stretch& columns,
                  const Stretch& rows)
{
    if (columns.length < 1 || rows.length < 1) return;
    const int32_t stride = columns.length * kBytesPerPixel;
    Vector<uint8_t> read(size_t(stride) * size_t(rows.length));
    ovgReadPixels(read.data(), stride, VG_sRGBA_8888, columns.from, lowest_row(renderer, rows),
                  columns.length, rows.length);
    for (int32_t row = 0; row < rows.length; ++row) {
        const int32_t place = (rows.to + row) * bitmap.stride() + columns.to * kBytesPerPixel;
        std::copy_n(read.begin() + (rows.length - 1 - row) * stride, stride,
                    bitmap.pixels.begin() + place);
    }
}

}  // namespace

void q5_vgGlesGetScreen(VgI& vgi, BitmapDataRecord& bitmap, const ScreenCapture& capture)
{
    if (bitmap.disposed) return;
    const Renderer& renderer = vgi.actor_pool->renderer;
    const Stretch columns = stretch_of(capture.x, capture.width, capture.to_x, bitmap.width);
    const Stretch rows = stretch_of(capture.y, capture.height, capture.to_y, bitmap.height);
    if (capture.keeps_order) {
        ovgReadPixels(bitmap.pixels.data(), bitmap.stride(), VG_sRGBA_8888, std::max(capture.x, 0),
                      lowest_row(renderer, rows), bitmap.width, bitmap.height);
    } else {
        copy_upright(renderer, bitmap, columns, rows);
    }
    bitmap.modified = true;
    q5_notifyBitmapDataActorUpdate(bitmap);
}
