#include "support/cell_font.h"

#include <algorithm>

#include "host/device.h"
#include "kernel/player_handle.h"
#include "text/device/device_font_pool.h"

namespace {

CellFontCalls calls;

int32_t width_of(char16_t character) { return character >= 0x1100 ? calls.size : calls.size / 2; }

void choose(DeviceInfo&, int32_t size, int32_t style)
{
    ++calls.choices;
    calls.size = size;
    calls.style = style;
}

TextExtent measure(DeviceInfo&, std::u16string_view text, int32_t limit)
{
    ++calls.measures;
    calls.measured_characters += text.size();
    TextExtent extent = {.height = uint16_t(calls.size + 2)};
    for (const char16_t character : text) {
        if (extent.width + width_of(character) > limit) break;
        extent.width = uint16_t(extent.width + width_of(character));
        ++extent.character_count;
    }
    return extent;
}

void draw(DeviceInfo&, std::u16string_view text, std::span<uint8_t> destination, int32_t width,
          int32_t height, int32_t row_extra)
{
    ++calls.drawings;
    if (calls.drawn.size() < 10000) (calls.drawn += text) += u'|';
    int32_t left = 0;
    for (const char16_t character : text) {
        const int32_t right = std::min(left + width_of(character), width);
        for (int32_t y = 0; y < std::min(height, calls.size + 2) && character != u' '; ++y) {
            std::fill_n(destination.begin() + y * (width + row_extra) + left, right - left, 255);
        }
        left = right;
    }
}

}  // namespace

CellFontCalls& use_cell_font(VmBlock& vm)
{
    static DeviceInfo no_device;
    if (!vm.device) vm.device = &no_device;
    if (!vm.font_draw_pool) vm.font_draw_pool = q5a_deviceFontDrawPoolInit();
    vm.font_draw_pool->host = {choose, measure, draw};
    vm.font_draw_pool->items.clear();
    return calls = {};
}
