/*
 * Measures finished shapes and reworks raw curves: under a matrix, with their styles, cut for
 * filling, or as stroke paths. q5_vgStrokeCurves flattens the runs of a set into styled curves,
 * q5_vgFillCurves cuts and turns these so that they run downwards, and
 * q5_actorPoolGetNumverOfCurves counts the pieces. Stroke paths go into a SubShape that must
 * already have its styles.
 */
#include "content/shapes/curve_operations.h"

#include <algorithm>

#include "base/numbers.h"
#include "content/shapes/morph_blend.h"

namespace {

vsrect box_of(const SubShape& sub_shape, const VGShape& path, int32_t surface_height)
{
    // The library counts y upwards. On a surface of 100 pixels, y 10 and height 20 therefore give
    // top 70 and bottom 90, before the change to units. A fill has no StrokeLook and so no margin.
    float x = 0, y = 0, width = 0, height = 0;
    ovgPathBounds(path.path->get(), &x, &y, &width, &height);
    const auto* const line = std::get_if<StrokeLook>(&sub_shape.styles[path.style].look);
    const float margin = line ? line->width : 0, top = float(surface_height) - y - height;
    const auto units = [](float pixels) { return to_integer<int32_t>(pixels * kUnitsPerPixel); };
    return {units(x - margin), units(top - margin), units(x + width + margin),
            units(top + height + margin)};
}

void add_downwards(Vector<OneWayCurve>& pieces, CurveRecord curve, const StyleRun& styles)
{
    // The styles are not exchanged with the ends, so is_reversed has to tell which sides fill0 and
    // fill1 mean.
    const bool is_reversed = curve.start.y > curve.end.y;
    if (is_reversed) std::swap(curve.start, curve.end);
    pieces.push_back({curve, styles, is_reversed});
}

bool turns_back(const CurveRecord& curve)
{
    // A quadratic curve keeps one direction in y while its control point lies between the heights
    // of its ends, or level with one.
    const auto [top, bottom] = std::minmax(curve.start.y, curve.end.y);
    return !curve.is_straight && (curve.control.y < top || curve.control.y > bottom);
}

// The two halves of a curve that turns back.
std::pair<CurveRecord, CurveRecord> split_at_turn(const CurveRecord& curve)
{
    const int64_t rise = int64_t{curve.start.y} - curve.control.y;
    // Needs a curve for which turns_back holds: its control point lies beyond both ends, so both
    // differences have the same sign and the divisor is not 0. Heights 0, 96 and 64 give -96 * 256
    // / -128 = 192, and the curve is cut at height 72, where it turns.
    const int64_t at = divide(rise * 256, rise + curve.end.y - curve.control.y);  // of 256
    const auto between = [at](vspoint from, vspoint to) {
        return vspoint{int32_t(from.x + ((int64_t{to.x} - from.x) * at >> 8)),
                       int32_t(from.y + ((int64_t{to.y} - from.y) * at >> 8))};
    };
    const vspoint first = between(curve.start, curve.control);
    const vspoint second = between(curve.control, curve.end);
    const vspoint turn = between(first, second);
    return {{false, curve.start, first, turn}, {false, turn, second, curve.end}};
}

}  // namespace

vsrect q5_vgPathBounds(const ShapeObject& shape, int32_t surface_height)
{
    vsrect bounds;
    for (const SubShape& sub_shape : shape.sub_shapes) {
        for (const ShapeManager* const paths : {&sub_shape.fill_paths, &sub_shape.stroke_paths}) {
            for (const VGShape& path : paths->entries) {
                vsrect_union(bounds, bounds, box_of(sub_shape, path, surface_height));
            }
        }
    }
    return bounds;
}

Vector<CurveRecord> q5_actorPoolBuildEdge(std::span<const CurveRecord> curves,
                                          const vmatrix& matrix)
{
    Vector<CurveRecord> mapped(curves.begin(), curves.end());
    for (CurveRecord& curve : mapped) {
        for (vspoint* const point : {&curve.start, &curve.control, &curve.end}) {
            vmatrix_map_vpoint3(matrix, point->x, point->y);
        }
    }
    return mapped;
}

Vector<CurveRecord> q5_actorPoolBuildMorphEdge(const MorphPayload& morph, uint16_t ratio,
                                               const vmatrix& matrix)
{
    Vector<CurveRecord> curves;
    q5_vgIntermediateCurves(morph, ratio, curves);
    return q5_actorPoolBuildEdge(curves, matrix);
}

Vector<OneWayCurve> q5_vgStrokeCurves(const CurveSet& set)
{
    Vector<OneWayCurve> curves;
    for (const StyleRun& run : set.runs) {
        // The size of the result is also the index of the next curve. With runs up to 2 and 5 but
        // only 4 curves, each run gets two; curves after the last run are left out.
        const size_t end = std::min<size_t>(run.end, set.curves.size());
        while (curves.size() < end) curves.push_back({set.curves[curves.size()], run});
    }
    return curves;
}

void q5_vgCreateMorphStrokeVGPath(std::span<const OneWayCurve> curves, uint32_t fill_count,
                                  SubShape& sub_shape)
{
    for (auto next = curves.begin(); next != curves.end();) {
        const uint16_t line = next->styles.line;
        Vector<CurveRecord> row;
        for (; next != curves.end() && next->styles.line == line; ++next)
            row.push_back(next->curve);
        if (line == kNoStyle || fill_count + line >= sub_shape.styles.size()) continue;
        PathBuilder path;
        path.add_curves(row);
        add_stroke_path(sub_shape, path.build(), fill_count + line);
    }
}

Vector<OneWayCurve> q5_vgFillCurves(const CurveSet& set)
{
    Vector<OneWayCurve> pieces;
    for (const OneWayCurve& whole : q5_vgStrokeCurves(set)) {
        if (turns_back(whole.curve)) {
            const auto [first, second] = split_at_turn(whole.curve);
            add_downwards(pieces, first, whole.styles);
            add_downwards(pieces, second, whole.styles);
        } else if (!whole.curve.is_straight || whole.curve.start.y != whole.curve.end.y) {
            add_downwards(pieces, whole.curve, whole.styles);
        }
    }
    return pieces;
}

size_t q5_actorPoolGetNumverOfCurves(const CurveSet& set)
{
    const size_t count = q5_vgFillCurves(set).size();
    // A slanted line and a curve that turns back make 3 pieces, so the result is 4.
    return count == 0 ? 0 : count + 1;
}
