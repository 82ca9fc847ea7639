#include "text/device/caret_position.h"

#include <algorithm>

#include "base/numbers.h"
#include "text/device/line_metrics.h"

namespace {

int32_t canvas_width_of(const TextFieldState& state, const DeviceTextObject& object)
{
    return object.geometry.inner_width + state.hscroll;
}

// The first line that does not end above y, else the last. There must be one.
VisualLine line_at(const TextLines& lines, int64_t y)
{
    VisualLines walk(lines);
    const VisualLine* line = walk.next();
    while (line->next_top() < y && !walk.is_at_last()) line = walk.next();
    return *line;
}

// How many characters of the run lie in front of a point that is `distance` behind its start. A
// point beyond the canvas reaches a little further, so that dragging there scrolls on.
int32_t characters_before(VmBlock& vm, const RecomposedStyledTextUnit& run, int32_t distance,
                          int32_t canvas_width, CaretSearch search)
{
    const int32_t limit = distance > canvas_width ? distance + run.height : distance;
    const TextMeasure before = measure_device_text(vm, run.font, run.text, limit);
    const auto count = int32_t(before.count);
    if (search == CaretSearch::strict || before.count == run.text.size()) return count;
    const int32_t next_width = width_up_to(vm, run, count + 1) - before.width;
    return distance - before.width > next_width >> 1 ? count + 1 : count;
}

}  // namespace

int32_t q5a_deviceFontGetCaretIndex(VmBlock& vm, const TextFieldState& state,
                                    const DeviceTextObject& object, CaretSearch search, int32_t x,
                                    int32_t y, const RecomposedStyledTextUnit** found_run)
{
    const int64_t text_x = int64_t{x} - object.geometry.side_gutter + state.hscroll;
    const int64_t text_y =
        int64_t{y} - object.geometry.gutter + getHeightByScroll(object.lines, state.scroll);
    if (object.lines.empty() || (text_x < 0 && text_y < 0)) return 0;

    const VisualLine line = line_at(object.lines, text_y);
    int32_t position = line.position;
    const int32_t canvas_width = canvas_width_of(state, object);
    int64_t distance = text_x - line.start_x(canvas_width);
    for (const RecomposedStyledTextUnit& run : line.runs()) {
        const int32_t count =
            characters_before(vm, run, saturate<int16_t>(distance), canvas_width, search);
        if (search == CaretSearch::strict && size_t(count) == run.text.size()) return -1;
        position += count;
        distance -= width_with_spaces(vm, run);
        if (distance > 0) continue;
        if (found_run) *found_run = &run;
        break;
    }
    return position;
}

CaretPlace q5a_actorPoolFontGetCaretPosition(VmBlock& vm, const TextFieldState& state,
                                             const DeviceTextObject& object, int32_t index)
{
    VisualLines walk(object.lines);
    const VisualLine* line = walk.next();
    // The place where word wrap has ended a line belongs to the next one.
    const auto holds_index = [&] {
        const int32_t end = line->position + line->length();
        return index < end || (index == end && (line->line->break_count > 0 || walk.is_at_last()));
    };
    while (line && !holds_index()) line = walk.next();
    if (!line || index < 0) return {};

    int32_t x = line->start_x(canvas_width_of(state, object));
    int32_t rest = index - line->position;
    for (const RecomposedStyledTextUnit& run : line->runs()) {
        const int32_t count = std::min(rest, int32_t(run.text.size()));
        x += width_up_to(vm, run, count);
        rest -= count;
    }
    const int64_t y = line->top - getHeightByScroll(object.lines, state.scroll);
    return {.x = object.geometry.side_gutter - state.hscroll + x,
            .y = saturate<int32_t>(object.geometry.gutter + y),
            .height = line->height(),
            .line = line->number,
            .line_width = line->line->width};
}

int32_t width_up_to(VmBlock& vm, const RecomposedStyledTextUnit& run, int32_t count)
{
    if (size_t(count) == run.text.size()) return width_with_spaces(vm, run);
    return measure_device_text(vm, run.font, run.text.substr(0, size_t(count)), kUnlimitedWidth)
        .width;
}
