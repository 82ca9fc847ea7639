#include "text/format_ranges.h"

#include <algorithm>

void format_range(Vector<TextFormatItem>& ranges, int32_t begin, int32_t end,
                  const TextFormat& format)
{
    // Only the ranges that the span touches are made anew.
    const auto first = std::ranges::upper_bound(ranges, begin, {}, &TextFormatItem::end);
    const auto last =
        std::ranges::lower_bound(first, ranges.end(), end, {}, &TextFormatItem::begin);

    Vector<TextFormatItem> parts;
    const auto keep = [&](int32_t from, int32_t to, const TextFormat& old) {
        if (from < to) parts.push_back({from, to, old});
    };
    const auto change = [&](int32_t from, int32_t to, const TextFormat& old) {
        keep(from, to, old);
        if (from < to) q5a_TextFormat_overwrite_textFormat(parts.back().format, format);
    };
    int32_t done = begin;
    for (const TextFormatItem& range : std::span(first, last)) {
        keep(range.begin, begin, range.format);
        change(done, range.begin, {});
        done = std::min(range.end, end);
        change(std::max(range.begin, begin), done, range.format);
        keep(end, range.end, range.format);
    }
    change(done, end, {});

    // New ones first: without memory for them the old ones stay.
    const auto place = first - ranges.begin(), replaced = last - first;
    ranges.insert(last, std::move_iterator(parts.begin()), std::move_iterator(parts.end()));
    ranges.erase(ranges.begin() + place, ranges.begin() + place + replaced);
}

const TextFormat* format_of_span(std::span<const TextFormatItem> ranges, int32_t begin, int32_t end)
{
    const auto range = std::ranges::upper_bound(ranges, begin, {}, &TextFormatItem::end);
    const bool holds_all = range != ranges.end() && range->begin <= begin && end <= range->end;
    return holds_all ? &range->format : nullptr;
}

RangeWalk::Stretch RangeWalk::stretch_at(size_t position, size_t most)
{
    while (!rest_.empty() && size_t(rest_.front().end) <= position) rest_ = rest_.subspan(1);
    if (rest_.empty()) return {most, nullptr};

    const TextFormatItem& range = rest_.front();
    const bool is_inside = size_t(range.begin) <= position;
    const size_t end = size_t(is_inside ? range.end : range.begin);
    return {std::min(most, end - position), is_inside ? &range.format : nullptr};
}
