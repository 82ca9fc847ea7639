// Remembers what the host measured and drew with its fonts, so that a text that did not change
// costs no call.
//
// No two items have the same text and font. Pictures cost more than measures, so a measure never
// takes the place of one.

#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "base/memory.h"
#include "kernel/porting_layer.h"
#include "text/code_page.h"

struct DeviceFontKey {
    enum Style : uint32_t { italic = 1, bold = 2, underline = 4 };

    int32_t size = 0;  // pixels
    uint32_t style = 0;
    String face;  // the host is not told
    bool operator==(const DeviceFontKey&) const = default;
};

struct TextMeasure {
    size_t count = 0;  // characters that fit
    int32_t width = 0, height = 0;
};

// A byte for each pixel, row by row.
struct CoveragePicture {
    Vector<uint8_t> bytes;
    int32_t width = 0, height = 0;
};

// One text in one font, with its measure, its picture or both.
struct DeviceFontDrawItem {
    Ucs2String text;
    DeviceFontKey font;
    std::optional<TextMeasure> measure;
    int32_t measure_limit = 0;  // pixels that the text could take
    std::optional<CoveragePicture> picture;
};

// Whose answers these are. Tests put a font of their own here.
struct HostFonts {
    decltype(&q5wa_fontGet) choose = q5wa_fontGet;
    decltype(&q5wa_fontMeasureText) measure = q5wa_fontMeasureText;
    decltype(&q5wa_fontDrawText) draw = q5wa_fontDrawText;
};

struct DeviceFontDrawPool {
    static constexpr size_t kLimit = 5;

    HostFonts host;
    Vector<DeviceFontDrawItem> items;  // oldest first
};

// An empty pool. It ends with its last owner.
Shared<DeviceFontDrawPool> q5a_deviceFontDrawPoolInit();

// A text that fitted whole is also known for every wider limit.
std::optional<TextMeasure> fdpCacheMeasureInfo(DeviceFontDrawPool& pool, const DeviceFontKey& font,
                                               std::u16string_view text, int32_t limit);
void fdpAddMeasureInfo(DeviceFontDrawPool& pool, const DeviceFontKey& font,
                       std::u16string_view text, int32_t limit, TextMeasure measure);

// A picture of at least this size, or null. Pictures are good until the pool changes.
const CoveragePicture* fdpCacheDrawInfo(DeviceFontDrawPool& pool, const DeviceFontKey& font,
                                        std::u16string_view text, int32_t width, int32_t height);
const CoveragePicture& fdpAddDrawInfo(DeviceFontDrawPool& pool, const DeviceFontKey& font,
                                      std::u16string_view text, CoveragePicture picture);
