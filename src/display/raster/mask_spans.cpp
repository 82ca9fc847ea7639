#include "display/raster/mask_spans.h"

#include <algorithm>
#include <optional>

#include "base/curve_solver.h"
#include "base/numbers.h"

namespace {

void add_span(MaskSpans& spans, MaskSpan added)
{
    const auto first = std::ranges::lower_bound(spans, added.from, {}, &MaskSpan::to);
    const auto behind = std::ranges::upper_bound(spans, added.to, {}, &MaskSpan::from);
    if (first < behind)
        added = {std::min(added.from, first->from), std::max(added.to, behind[-1].to)};
    spans.insert(spans.erase(first, behind), added);
}

// The upper end belongs to an edge and the lower one does not, so a corner counts rightly.
std::optional<int32_t> crossing_of(const CurveRecord& curve, uint32_t fraction_bits, int32_t row)
{
    const int64_t y = int64_t{row} << fraction_bits;
    const vspoint from = curve.start, to = curve.end;
    if ((from.y <= y) == (to.y <= y)) return std::nullopt;
    if (curve.is_straight) {
        const double part = double(y - from.y) / (double(to.y) - from.y);
        const double x = from.x + part * (double(to.x) - from.x);
        return to_integer<int32_t>(x * (256 >> fraction_bits));
    }
    VFIXED x = 0;
    vis_bezier_get_x_from_y_shift(row, {curve.control, from, to}, x, fraction_bits, fraction_bits);
    return x >> 8;
}

}  // namespace

void q5_actorPoolGetShapeMaskSlab(std::span<const MaskEdge> edges, uint32_t fraction_bits,
                                  int32_t y, MaskSpans& spans)
{
    Vector<int32_t> crossings;
    for (const MaskEdge& edge : edges) {
        if (edge.has_fill0 == edge.has_fill1) continue;
        if (const auto x = crossing_of(edge.curve, fraction_bits, y)) crossings.push_back(*x);
    }
    std::ranges::sort(crossings);
    for (size_t i = 0; i + 1 < crossings.size(); i += 2)
        add_span(spans, {crossings[i], crossings[i + 1]});
}

bool q5_actorPoolGetEditTextMaskSlab(const vrect& field, int32_t y, MaskSpans& spans)
{
    if (y < field.y1 || y > field.y2 || field.x1 > field.x2) return false;
    add_span(spans, {field.x1 * 256, field.x2 * 256});
    return true;
}
