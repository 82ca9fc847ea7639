#include "text/embedded/glyph_path.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/numbers.h"
#include "content/characters/text_payload.h"
#include "content/shapes/glyph_outlines.h"
#include "text/embedded/font_lookup.h"

namespace {

constexpr int32_t kLinesOfCutCurve = 8;

CurveRecord mapped(const vmatrix& matrix, CurveRecord curve)
{
    for (vspoint* const point : {&curve.start, &curve.control, &curve.end}) {
        vmatrix_map_vpoint3(matrix, point->x, point->y);
    }
    return curve;
}

int32_t between(double from, double to, double part)
{
    return to_integer<int32_t>(std::round(from + (to - from) * part));
}

vspoint between(vspoint from, vspoint to, double part)
{
    return {between(from.x, to.x, part), between(from.y, to.y, part)};
}

vspoint nearest_inside(const vsrect& window, vspoint point)
{
    return {std::clamp(point.x, window.x1, window.x2), std::clamp(point.y, window.y1, window.y2)};
}

// How far on the way from one value to the other a third lies; 1 when it is not met.
double crossing(double from, double to, double edge)
{
    return (from < edge) != (to < edge) ? (edge - from) / (to - from) : 1;
}

}  // namespace

int32_t zoom_under(const vmatrix& world_matrix)
{
    return std::clamp(doublings_of(world_matrix), 0, kMostTextZoom);
}

void GlyphPath::add(FontPayload& font, uint32_t index, const vmatrix& matrix)
{
    GlyphOutline* const outline = glyph_outline(font, index);
    if (!outline) return;
    bool is_cut = false;
    if (window_) {
        vsrect box;
        vmatrix_get_vsrect_boundary(matrix, outline->bounds, box);
        const vsrect seen = {std::max(box.x1, window_->x1), std::max(box.y1, window_->y1),
                             std::min(box.x2, window_->x2), std::min(box.y2, window_->y2)};
        if (seen.x1 >= seen.x2 || seen.y1 >= seen.y2) return;
        is_cut = seen != box;
    }
    if (is_cut) {
        for (const CurveRecord& curve : outline->curves) add_cut(mapped(matrix, curve));
    } else if (open()) {
        q5_vgPathAppendTransformedShape(whole_glyphs_.get(), *outline, matrix, zoom_);
    }
}

Shared<VectorPath> GlyphPath::take()
{
    Shared<VectorPath> rest;
    if (!cut_lines_.empty()) {
        PathBuilder builder;
        builder.add_curves(cut_lines_);
        cut_lines_.clear();
        rest = builder.build();
    }
    VectorPath path = std::move(whole_glyphs_);
    if (!path) return rest;
    if (rest) ovgCopyPathZKI(path.get(), rest->get());
    if (!vector_library_agreed()) return nullptr;
    return make_shared_value<VectorPath>(std::move(path));
}

void GlyphPath::add_cut(const CurveRecord& curve)
{
    const int32_t lines = curve.is_straight ? 1 : kLinesOfCutCurve;
    vspoint from = curve.start;
    for (int32_t i = 1; i <= lines; ++i) {
        const double part = double(i) / lines;
        const vspoint to = between(between(curve.start, curve.control, part),
                                   between(curve.control, curve.end, part), part);
        add_cut_line(std::exchange(from, to), to);
    }
}

// What lies outside the window is pressed onto its edges, where it encloses nothing.
void GlyphPath::add_cut_line(vspoint from, vspoint to)
{
    std::array parts = {crossing(from.x, to.x, window_->x1), crossing(from.x, to.x, window_->x2),
                        crossing(from.y, to.y, window_->y1), crossing(from.y, to.y, window_->y2),
                        1.0};
    std::ranges::sort(parts);
    vspoint start = nearest_inside(*window_, from);
    for (const double part : parts) {
        const vspoint end = nearest_inside(*window_, between(from, to, part));
        if (end != start) cut_lines_.push_back({true, start, between(start, end, 0.5), end});
        start = end;
    }
}

bool GlyphPath::open()
{
    if (!whole_glyphs_) whole_glyphs_ = make_vector_path();
    if (!whole_glyphs_) vector_library_agreed();
    return bool(whole_glyphs_);
}

VFIXED glyph_scale(const FontPayload& font, int32_t size)
{
    return size * (kFixedOne / 1024) / fineness_of(font);
}
