#include "text/device/line_layout.h"

#include <algorithm>

#include "base/numbers.h"

namespace {

// Sums of a few of these stay far from the end of 32 bits.
int32_t scaled(std::optional<int16_t> length, uint32_t scale)
{
    const int64_t twips = int64_t{length.value_or(0)} * scale * kTwipsPerPixel >> 16;
    return saturate<int16_t>(twips / kTwipsPerPixel);
}

// To the nearest pixel.
int32_t scaled_size(std::optional<int16_t> size, uint32_t scale)
{
    return saturate<int16_t>((std::max<int64_t>(size.value_or(0), 0) * scale + 0x8000) >> 16);
}

bool is_blank(std::u16string_view text) { return text.find_first_not_of(u' ') == text.npos; }

// Where a line ends when only `fitting` characters of the text have room: behind the spaces at that
// place, else behind the last space in front of it. Nothing when it is all one word.
std::optional<size_t> word_boundary(std::u16string_view text, size_t fitting)
{
    const size_t behind_spaces = std::min(text.find_first_not_of(u' ', fitting), text.size());
    if (behind_spaces > fitting) return behind_spaces;
    const size_t last_space = text.substr(0, fitting).rfind(u' ');
    if (last_space == text.npos) return std::nullopt;
    return last_space + 1;
}

// Makes the lines of one paragraph.
class LineBreaker {
public:
    LineBreaker(VmBlock& vm, const StyledText& paragraph, const TextFormat& field_format,
                const LineRules& rules)
        : vm_(vm), paragraph_(paragraph), field_format_(field_format), rules_(rules)
    {
    }

    bool is_done() const { return unit_ == paragraph_.units.size(); }

    RecomposedStyledText q5a_TextField_Render_tokenize_StyledText()
    {
        line_ = rstCreate();
        line_.align = paragraph_.align;
        used_ = 0;
        if (!is_done()) take_margins(paragraph_.units[unit_].format);
        for (bool goes_on = true; goes_on && !is_done();) {
            goes_on = rules_.word_wrap ? add_what_fits() : add_whole_unit();
        }
        finish_line();
        return std::move(line_);
    }

private:
    void take_margins(const TextFormat& format)
    {
        const bool is_first = unit_ == 0 && offset_ == 0;
        if (is_first || !rules_.multiline) {
            const TextFormat& indented = rules_.multiline ? format : field_format_;
            line_.indent = std::max(scaled(indented.indent, rules_.x_scale), 0);
        }
        line_.left_margin = scaled(format.left_margin, rules_.x_scale);
        line_.right_margin = scaled(format.right_margin, rules_.x_scale);
        line_.block_indent = scaled(format.block_indent, rules_.x_scale);
        line_.leading = scaled(format.leading, rules_.y_scale);
    }

    // What is left of the current unit, not yet measured.
    RecomposedStyledTextUnit next_run()
    {
        const StyledTextUnit& unit = paragraph_.units[unit_];
        RecomposedStyledTextUnit run;
        run.text = std::u16string_view(unit.text).substr(offset_);
        run.colour = unit.format.color.value_or(0);
        run.size = scaled_size(unit.format.size, rules_.y_scale);
        const bool has_size = unit.format.size.value_or(0) != 0;
        run.font = q5a_deviceFontResolveFont(unit.format,
                                             has_size ? run.size : field_format_.size.value_or(0));
        return run;
    }

    // Returns how many of its characters fit.
    size_t measure(RecomposedStyledTextUnit& run, int32_t limit)
    {
        const TextMeasure measure =
            q5a_TextField_Render_get_DeviceTextMeasure(vm_, run.font, run.text, limit);
        run.width = measure.width;
        run.height = measure.height;
        return measure.count;
    }

    void next_unit()
    {
        ++unit_;
        offset_ = 0;
    }

    // The adding functions tell whether the line goes on.

    bool add_whole_unit()
    {
        RecomposedStyledTextUnit run = next_run();
        const size_t fitting = measure(run, kWidestRun);
        if (0 < fitting && fitting < run.text.size()) return add_beginning(run, fitting);
        line_.runs.push_back(std::move(run));
        next_unit();
        return true;
    }

    // Adds what fits of a run that is too wide, and the line goes on with the next one. It ends in
    // front of a space if it can: spaces at the end of a run may have no width.
    bool add_beginning(RecomposedStyledTextUnit& run, size_t fitting)
    {
        const size_t space = run.text.rfind(u' ', fitting);
        run.text = run.text.substr(0, space == 0 || space == run.text.npos ? fitting : space);
        measure(run, kWidestRun);
        offset_ += run.text.size();
        used_ += width_with_spaces(vm_, run);
        line_.runs.push_back(std::move(run));
        return true;
    }

    bool add_what_fits()
    {
        int32_t room = rules_.width - line_.left_margin - line_.right_margin - line_.block_indent -
                       line_.indent - used_;
        if (used_ > 0) room = std::max(room, 0);
        // Margins that leave less than nothing cannot be kept.
        const int32_t limit = room < 0 ? kWidestRun : std::min(room, kWidestRun);

        RecomposedStyledTextUnit run = next_run();
        const size_t fitting = measure(run, limit);
        if (0 < fitting && fitting < run.text.size() && limit < room)
            return add_beginning(run, fitting);
        if (fitting == 0 && used_ == 0 && !run.text.empty()) return find_room();
        if (fitting < run.text.size() && end_line_inside(run, fitting, limit)) return false;

        line_.runs.push_back(std::move(run));
        next_unit();
        if (!is_done()) used_ += width_with_spaces(vm_, line_.runs.back());
        return room > 0;
    }

    // Not one character fits on an empty line: the indent goes, and then the unit.
    bool find_room()
    {
        if (std::exchange(line_.indent, 0) != 0) return true;
        line_.empty_line_height = next_run().size;
        next_unit();
        return false;
    }

    // Cuts a run that does not fit, behind a word if it can, and measures what stays on the line.
    void q5a_TextField_Render_get_DeviceTextWordwrapMeasure(RecomposedStyledTextUnit& run,
                                                            size_t fitting, int32_t limit)
    {
        const bool follows_space = used_ > 0 && line_.runs.back().text.ends_with(u' ');
        const size_t count = word_boundary(run.text, fitting).value_or(follows_space ? 0 : fitting);
        if (count == run.text.size()) return;
        run.text = run.text.substr(0, count);
        measure(run, limit);
    }

    // False when only spaces did not fit.
    bool end_line_inside(RecomposedStyledTextUnit& run, size_t fitting, int32_t limit)
    {
        const size_t length = run.text.size();
        q5a_TextField_Render_get_DeviceTextWordwrapMeasure(run, fitting, limit);
        if (run.text.size() == length) return false;
        if (run.text.empty()) return true;

        offset_ += run.text.size();
        line_.runs.push_back(std::move(run));
        return true;
    }

    // Spaces count where something follows them on the line.
    void widen_inner_runs()
    {
        bool is_followed = false;
        for (auto run = line_.runs.rbegin(); run != line_.runs.rend(); ++run) {
            if (is_followed) run->width = width_with_spaces(vm_, *run);
            is_followed = is_followed || !is_blank(run->text);
        }
    }

    void finish_line()
    {
        widen_inner_runs();
        int64_t width = line_.left_margin + line_.right_margin + line_.block_indent + line_.indent;
        for (const RecomposedStyledTextUnit& run : line_.runs) {
            width += run.width;
            line_.height = std::max(line_.height, run.height);
            line_.empty_line_height = std::max(line_.empty_line_height, run.size);
        }
        line_.width = saturate<int32_t>(std::min<int64_t>(width, INT32_MAX / 4));
        if (paragraph_.units.empty()) {
            line_.empty_line_height = scaled_size(field_format_.size, rules_.y_scale);
        }
        if (line_.height == 0) line_.height = line_.empty_line_height;
        if (line_.runs.empty()) line_.leading = 0;
        if (is_done()) line_.break_count = paragraph_.break_count;
    }

    VmBlock& vm_;
    const StyledText& paragraph_;
    const TextFormat& field_format_;
    const LineRules& rules_;

    size_t unit_ = 0, offset_ = 0;  // the first character that has no line yet
    RecomposedStyledText line_;
    int32_t used_ = 0;  // by the runs of the line, with their spaces
};

}  // namespace

TextLines q5a_TextField_Render_make_RecomposedStyledText(VmBlock& vm, const Paragraphs& paragraphs,
                                                         const TextFormat& field_format,
                                                         const LineRules& field_rules)
{
    LineRules rules = field_rules;
    if (paragraphs.empty() || (rules.word_wrap && rules.width <= 0)) return {};
    if (paragraphs.size() > 1 || paragraphs[0].break_count > 0) rules.multiline = true;

    TextLines lines;
    for (const StyledText& paragraph : paragraphs) {
        if (paragraph.units.empty() && !rules.multiline) continue;
        LineBreaker breaker(vm, paragraph, field_format, rules);
        do {
            lines.push_back(breaker.q5a_TextField_Render_tokenize_StyledText());
        } while (!breaker.is_done());
    }
    return lines;
}

void convert_local_characters(Paragraphs& paragraphs)
{
    for (StyledText& paragraph : paragraphs) {
        for (StyledTextUnit& unit : paragraph.units) unit.text = unicode_of_local(unit.text);
    }
}

int32_t width_with_spaces(VmBlock& vm, const RecomposedStyledTextUnit& run)
{
    if (!run.text.ends_with(u' ')) return run.width;
    return measure_device_text(vm, run.font, run.text, kUnlimitedWidth).width;
}
