#include "classes/bitmap/bitmap_pixels.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

#include "classes/bitmap/bitmap_transfers.h"

namespace {

// A picture as text: rows between slashes, and a character for each pixel, which is its blue.
class Picture {
public:
    explicit Picture(std::string_view rows) : width_(int32_t(std::min(rows.find('/'), rows.size())))
    {
        for (const char blue : rows) {
            if (blue != '/') bytes_.insert(bytes_.end(), {0, 0, uint8_t(blue), 255});
        }
    }

    PixelStore store()
    {
        return {bytes_.data(), width_, int32_t(bytes_.size() / 4) / width_, false};
    }

    std::string text() const
    {
        std::string rows;
        for (size_t i = 0; i < bytes_.size() / 4; ++i) {
            if (i > 0 && i % size_t(width_) == 0) rows += '/';
            rows += char(bytes_[i * 4 + 2]);
        }
        return rows;
    }

private:
    int32_t width_;
    std::vector<uint8_t> bytes_;
};

}  // namespace

TEST(BitmapPixels, AreasAreCutToTheBitmaps)
{
    using Store = const PixelStore&;
    Picture other("AB/CD");
    const PixelStore source = other.store();
    const AlphaSource narrow = {.width = 1, .height = 9};
    const struct {
        std::function<bool(Store)> operation;
        const char* result;
    } cases[] = {
        {[](Store s) {
             return q5_bitmapDataFillRect(s, {-1, 1, 3, 9}, '.');
         },
         "abc/..f/..i"},
        {[](Store s) {
             return !q5_bitmapDataFillRect(s, {3, 0, 1, 1}, '.');
         },
         "abc/def/ghi"},
        {[](Store s) {
             return q5_bitmapDataScroll(s, {1, 1});
         },
         "abc/dab/gde"},
        {[](Store s) {
             return q5_bitmapDataScroll(s, {-2, -1});
         },
         "fbc/ief/ghi"},
        {[](Store s) {
             return !q5_bitmapDataScroll(s, {INT32_MIN, 0});
         },
         "abc/def/ghi"},
        {[&](Store s) {
             return q5_bitmapDataCopyPixels({s, source, {0, 0, 9, 9}, {2, 1}});
         },
         "abc/deA/ghC"},
        {[&](Store s) {
             return q5_bitmapDataCopyPixels({s, source, {-1, 0, 2, 2}, {0, -1}});
         },
         "aCc/def/ghi"},
        {[&](Store s) {
             return q5_bitmapDataCopyPixels({s, source, {0, 0, 2, 2}, {1, 0}}, &narrow);
         },
         "aAc/dCf/ghi"},
        {[&](Store s) {
             return !q5_bitmapDataCopyPixels({s, source, {0, 0, 2, 2}, {-1, 0}}, &narrow);
         },
         "abc/def/ghi"},
        {[&](Store s) {
             return !q5_bitmapDataCopyPixels({s, source, {0, 0, 2, 2}, {INT32_MAX, 0}});
         },
         "abc/def/ghi"},
        // Onto itself.
        {[](Store s) {
             return q5_bitmapDataCopyChannel({s, s, {0, 0, 3, 3}, {1, 1}}, 4, 4);
         },
         "abc/dab/gde"},
        {[](Store s) {
             return q5_bitmapDataThreshold({s, s, {0, 0, 3, 3}, {1, 0}},
                                           {">", 'e', 0xFF, '.', true}) == 3;
         },
         "aab/dd./g.."},
        {[](Store s) {
             return q5_bitmapDataThreshold({s, s, {0, 0, 3, 3}, {}}, {"=", 0, 0, '.'}) == 0;
         },
         "abc/def/ghi"},
    };
    for (const auto& c : cases) {
        Picture picture("abc/def/ghi");
        EXPECT_TRUE(c.operation(picture.store())) << "case " << &c - cases;
        EXPECT_EQ(picture.text(), c.result) << "case " << &c - cases;
    }
}

TEST(BitmapPixels, FloodFillGoesAroundCornersButNotAcrossThem)
{
    Picture picture(".#...#./.#.#.#./...#.#./####.../..#.###");
    q5_bitmapDataFloodFill(picture.store(), {3, 0}, 'o');
    EXPECT_EQ(picture.text(), "o#ooo#o/o#o#o#o/ooo#o#o/####ooo/..#.###");
    q5_bitmapDataFloodFill(picture.store(), {3, 0}, 'o');

    const auto bounds = [&](uint32_t colour, bool find) {
        return q5_bitmapDataGetColorBoundsRect(picture.store(), 0xFFFFFFFF, colour, find);
    };
    EXPECT_EQ(bounds('.', true), (PixelArea{0, 4, 4, 1}));
    EXPECT_EQ(bounds('o', true), (PixelArea{0, 0, 7, 4}));
    EXPECT_EQ(bounds('o', false), (PixelArea{0, 0, 7, 5}));
    EXPECT_EQ(bounds(0xFF000000 | 'o', true), PixelArea());
}

static_assert(_VCLR2ARGB_2(_ARGB2VCLR_2(0x01020304, true), false) == 0xFF020304);
static_assert(_PREMULT(0x80FF4000) == 0x80802000);
static_assert(_CXFORM(0x80402010, {512, 256, 256, 512, 1, 0, -17, 0}) == 0xFF8120FF);
