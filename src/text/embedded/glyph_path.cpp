#include "text/embedded/glyph_path.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/numbers.h"
#include "content/shapes/glyph_outlines.h"
#include "text/embedded/font_lookup.h"

namespace {

constexpr int32_t kLinesOfCutCurve = 8;

vspoint mapped(const vmatrix& matrix, vspoint point)
{
    vmatrix_map_vpoint3(matrix, point.x, point.y);
    return point;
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

void GlyphPath::add(FontPayload& font, uint32_t index, const vmatrix& matrix)
{
    GlyphOutline* const outline = glyph_outline(font, index);
    if (!outline) return;
    if (window_) {
        vsrect box;
        vmatrix_get_vsrect_boundary(matrix, outline->bounds, box);
        const vsrect seen = {std::max(box.x1, window_->x1), std::max(box.y1, window_->y1),
                             std::min(box.x2, window_->x2), std::min(box.y2, window_->y2)};
        if (seen.x1 >= seen.x2 || seen.y1 >= seen.y2) return;
        if (seen != box) return add_cut(*outline, matrix);
    }
    if (open()) q5_vgPathAppendTransformedShape(path_.get(), *outline, matrix);
}

Shared<VectorPath> GlyphPath::take()
{
    if (std::exchange(has_cut_outlines_, false)) {
        const Shared<VectorPath> cut = cut_outlines_.build();
        if (cut && open()) ovgCopyPathZKI(path_.get(), cut->get());
    }
    VectorPath path = std::move(path_);
    if (!path || !vector_library_agreed()) return nullptr;
    return make_shared_value<VectorPath>(std::move(path));
}

// What lies outside the window is pressed onto its edges, where it encloses nothing.
void GlyphPath::add_cut(const GlyphOutline& outline, const vmatrix& matrix)
{
    has_cut_outlines_ = true;
    std::optional<vspoint> pen;
    for (const CurveRecord& curve : outline.curves) {
        const vspoint start = mapped(matrix, curve.start), control = mapped(matrix, curve.control),
                      end = mapped(matrix, curve.end);
        if (pen != start) cut_outlines_.move_to(nearest_inside(*window_, start));
        pen = start;
        const int32_t lines = curve.is_straight ? 1 : kLinesOfCutCurve;
        for (int32_t i = 1; i <= lines; ++i) {
            const double part = double(i) / lines;
            const vspoint next =
                between(between(start, control, part), between(control, end, part), part);
            cut_line_to(*pen, next);
            pen = next;
        }
    }
}

void GlyphPath::cut_line_to(vspoint from, vspoint to)
{
    std::array parts = {crossing(from.x, to.x, window_->x1), crossing(from.x, to.x, window_->x2),
                        crossing(from.y, to.y, window_->y1), crossing(from.y, to.y, window_->y2)};
    std::ranges::sort(parts);
    for (const double part : parts) {
        if (part < 1) cut_outlines_.line_to(nearest_inside(*window_, between(from, to, part)));
    }
    cut_outlines_.line_to(nearest_inside(*window_, to));
}

bool GlyphPath::open()
{
    if (!path_) {
        path_ = make_vector_path();
        if (!path_) vector_library_agreed();
    }
    return bool(path_);
}

VFIXED glyph_scale(const FontPayload& font, int32_t size)
{
    return size * (kFixedOne / 1024) / fineness_of(font);
}
