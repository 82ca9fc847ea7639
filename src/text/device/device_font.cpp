#include "text/device/device_font.h"

#include <algorithm>

#include "kernel/player_handle.h"
#include "text/text_format.h"

namespace {

void choose_font(VmBlock& vm, const DeviceFontKey& font)
{
    vm.font_draw_pool->host.choose(*vm.device, font.size, int32_t(font.style));
}

TextMeasure measure_whole(VmBlock& vm, const DeviceFontKey& font, std::u16string_view text,
                          int32_t limit)
{
    DeviceFontDrawPool& pool = *vm.font_draw_pool;
    if (const auto known = fdpCacheMeasureInfo(pool, font, text, limit)) return *known;

    choose_font(vm, font);
    const TextExtent answer = pool.host.measure(*vm.device, text, limit);
    const TextMeasure measure = {std::min<size_t>(answer.character_count, text.size()),
                                 answer.width, answer.height};
    fdpAddMeasureInfo(pool, font, text, limit, measure);
    return measure;
}

// Hardly a character is narrower than a pixel, so the host need not see all of a long text.
TextMeasure measure_beginning(VmBlock& vm, const DeviceFontKey& font, std::u16string_view text,
                              int32_t limit)
{
    for (size_t handed = size_t(limit) + 1;; handed *= 2) {
        const TextMeasure measure = measure_whole(vm, font, text.substr(0, handed), limit);
        if (measure.count < handed || handed >= text.size()) return measure;
    }
}

std::u16string_view without_trailing_spaces(std::u16string_view text)
{
    return text.substr(0, text.find_last_not_of(u' ') + 1);
}

}  // namespace

DeviceFontKey q5a_deviceFontResolveFont(const TextFormat& format, int32_t size)
{
    DeviceFontKey font;
    if (format.font) font.face = format.font->text;
    if (format.italic == true) font.style |= DeviceFontKey::italic;
    if (format.bold == true) font.style |= DeviceFontKey::bold;
    if (format.underline == true) font.style |= DeviceFontKey::underline;
    font.size = std::max(size, 1);
    return font;
}

TextMeasure measure_device_text(VmBlock& vm, const DeviceFontKey& font, std::u16string_view text,
                                int32_t limit)
{
    if (text.empty() || limit <= 0) return {};
    return measure_beginning(vm, font, text, limit);
}

TextMeasure q5a_TextField_Render_get_DeviceTextMeasure(VmBlock& vm, const DeviceFontKey& font,
                                                       std::u16string_view text, int32_t limit)
{
    if (text.empty() || limit <= 0) return {};
    const std::u16string_view trimmed = without_trailing_spaces(text);
    TextMeasure measure = measure_beginning(vm, font, trimmed, limit);
    if (measure.count == trimmed.size()) measure.count = text.size();
    return measure;
}

const CoveragePicture& q5a_RecomposedStyledTextUnit_make_DeviceTextBuffer(
    VmBlock& vm, const DeviceFontKey& font, std::u16string_view text, int32_t width, int32_t height)
{
    DeviceFontDrawPool& pool = *vm.font_draw_pool;
    if (const auto* const known = fdpCacheDrawInfo(pool, font, text, width, height)) return *known;

    CoveragePicture picture = {Vector<uint8_t>(size_t(width) * size_t(height)), width, height};
    choose_font(vm, font);
    pool.host.draw(*vm.device, text.substr(0, text.size() - text.ends_with(u' ')), picture.bytes,
                   width, height, 0);
    return fdpAddDrawInfo(pool, font, text, std::move(picture));
}
