#include "vg/path/flattener.h"

#include <cmath>
#include <cstdlib>
#include <numbers>
#include <optional>

#include "vg/path/segment_walker.h"

namespace {

ZVGIntVector2 middle(ZVGIntVector2 a, ZVGIntVector2 b)
{
    return {int32_t((int64_t{a.x} + b.x) / 2), int32_t((int64_t{a.y} + b.y) / 2)};
}

// How far a point is from the middle of a chord, across and down together.
int64_t deviation(ZVGIntVector2 point, ZVGIntVector2 from, ZVGIntVector2 to)
{
    const ZVGIntVector2 chord = middle(from, to);
    return std::abs(int64_t{point.x} - chord.x) + std::abs(int64_t{point.y} - chord.y);
}

// Curves this close to their chord are straight.
constexpr int64_t kFlatDeviation = kFixedOne;

// Whether a cubic curve stays within a quarter of a unit of its chord.
bool is_flat(ZVGIntVector2 from, ZVGIntVector2 control_1, ZVGIntVector2 control_2, ZVGIntVector2 to)
{
    const auto farther = [](int64_t from, int64_t control_1, int64_t control_2, int64_t to) {
        return std::max(std::abs(3 * control_1 - 2 * from - to),
                        std::abs(3 * control_2 - 2 * to - from));
    };
    const int64_t x = farther(from.x, control_1.x, control_2.x, to.x);
    const int64_t y = farther(from.y, control_1.y, control_2.y, to.y);
    if (x > kFixedOne || y > kFixedOne) return false;
    return fixed_multiply_wide(x, x) + fixed_multiply_wide(y, y) <= kFixedOne;
}

// An arc as a piece of an ellipse around its centre. Angles are radians on the circle that the axes
// make an ellipse of.
struct CentredArc {
    double centre_x = 0, centre_y = 0;
    double axis_x[2], axis_y[2];  // where the circle's x and y axes go
    double start, end;

    ZVGIntVector2 point_at(double angle) const
    {
        const double x = std::cos(angle), y = std::sin(angle);
        return {to_integer<int32_t>(centre_x + axis_x[0] * x + axis_y[0] * y),
                to_integer<int32_t>(centre_y + axis_x[1] * x + axis_y[1] * y)};
    }
};

// None when the arc is no more than a line. Radii that cannot reach from end to end grow until they
// do.
std::optional<CentredArc> zvgCentralizeArc(const PathSegment& arc)
{
    if (arc.radius_x == 0 || arc.radius_y == 0 || arc.from == arc.to) return std::nullopt;

    const double rotation = double(arc.rotation) / kFixedOne * std::numbers::pi / 180;
    const double cosine = std::cos(rotation), sine = std::sin(rotation);
    double radius_x = arc.radius_x, radius_y = arc.radius_y;

    // From the end to the start, and the middle between them, where the ellipse is a unit circle.
    const auto on_circle = [&](double x, double y, double& circle_x, double& circle_y) {
        circle_x = (x * cosine + y * sine) / radius_x;
        circle_y = (y * cosine - x * sine) / radius_y;
    };
    double dx, dy, middle_x, middle_y;
    const double back_x = double(arc.from.x) - arc.to.x, back_y = double(arc.from.y) - arc.to.y;
    on_circle(back_x, back_y, dx, dy);
    const double distance = std::hypot(dx, dy);
    if (distance > 2) {
        radius_x *= distance / 2;
        radius_y *= distance / 2;
        on_circle(back_x, back_y, dx, dy);
    }
    on_circle((double(arc.from.x) + arc.to.x) / 2, (double(arc.from.y) + arc.to.y) / 2, middle_x,
              middle_y);

    // Two circles pass through both ends. Around the first, the short way goes counter-clockwise.
    const double aside = std::sqrt(std::max(0.0, 1 / (dx * dx + dy * dy) - 0.25));
    const bool is_first = arc.type == VG_SCCWARC_TO || arc.type == VG_LCWARC_TO;
    const double side = is_first ? aside : -aside;
    const double x = middle_x + side * dy, y = middle_y - side * dx;

    const bool is_counter_clockwise = arc.type == VG_SCCWARC_TO || arc.type == VG_LCCWARC_TO;
    const double start = std::atan2(middle_y + dy / 2 - y, middle_x + dx / 2 - x);
    double end = std::atan2(middle_y - dy / 2 - y, middle_x - dx / 2 - x);
    if (is_counter_clockwise && end < start) end += 2 * std::numbers::pi;
    if (!is_counter_clockwise && end > start) end -= 2 * std::numbers::pi;

    CentredArc centred = {.axis_x = {radius_x * cosine, radius_x * sine},
                          .axis_y = {-radius_y * sine, radius_y * cosine},
                          .start = start,
                          .end = end};
    centred.centre_x = centred.axis_x[0] * x + centred.axis_y[0] * y;
    centred.centre_y = centred.axis_x[1] * x + centred.axis_y[1] * y;
    return centred;
}

class Flattener {
public:
    static void zvgFlattenSegment(void* flattener, const PathSegment& segment)
    {
        static_cast<Flattener*>(flattener)->add(segment);
    }

    Vector<ZVGIntVertex> vertices;

private:
    void add(const PathSegment& segment)
    {
        const auto& control = segment.control;
        switch (segment.type) {
            case VG_MOVE_TO:
                subpath_start_ = vertices.size();
                zvgFlattenAddVertex(segment.to, 0);
                return;
            case VG_CLOSE_PATH:
                zvgFlattenAddVertex(segment.to, kSubpathClosed);
                return;
            case VG_LINE_TO:
                break;
            case VG_QUAD_TO:
                add_between(segment.from, control[0], segment.to);
                break;
            case VG_CUBIC_TO:
                add_between(segment.from, control[0], control[1], segment.to);
                break;
            default:
                if (const auto arc = zvgCentralizeArc(segment))
                    add_between(*arc, segment.from, segment.to, arc->start, arc->end);
        }
        zvgFlattenAddVertex(segment.to, kSegmentEnd);
    }

    // These add what lies between the ends of a curve. Each half is four times as flat as the
    // whole, so even the longest curve is halved no more than nine times.
    void add_between(ZVGIntVector2 from, ZVGIntVector2 control, ZVGIntVector2 to)
    {
        if (deviation(control, from, to) <= kFlatDeviation) return;
        const ZVGIntVector2 first = middle(from, control), second = middle(control, to);
        const ZVGIntVector2 half = middle(first, second);
        add_between(from, first, half);
        zvgFlattenAddVertex(half, kInsideCurve);
        add_between(half, second, to);
    }

    void add_between(ZVGIntVector2 from, ZVGIntVector2 control_1, ZVGIntVector2 control_2,
                     ZVGIntVector2 to)
    {
        if (is_flat(from, control_1, control_2, to)) return;
        const ZVGIntVector2 first = middle(from, control_1), last = middle(control_2, to);
        const ZVGIntVector2 top = middle(control_1, control_2);
        const ZVGIntVector2 before = middle(first, top), after = middle(top, last);
        const ZVGIntVector2 half = middle(before, after);
        add_between(from, first, before, half);
        zvgFlattenAddVertex(half, kInsideCurve);
        add_between(half, after, last, to);
    }

    void add_between(const CentredArc& arc, ZVGIntVector2 from, ZVGIntVector2 to, double start,
                     double end)
    {
        const double half_way = (start + end) / 2;
        const ZVGIntVector2 half = arc.point_at(half_way);
        const bool is_flat = deviation(half, from, to) <= kFlatDeviation;
        if (!is_flat) add_between(arc, from, half, start, half_way);
        zvgFlattenAddVertex(half, kInsideCurve);
        if (!is_flat) add_between(arc, half, to, half_way, end);
    }

    void zvgFlattenAddVertex(ZVGIntVector2 point, uint32_t word)
    {
        if (vertices.size() >= kMostVertices) return;
        vertices.push_back({point.x, point.y, word});
        ++vertices[subpath_start_].word;
    }

    size_t subpath_start_ = 0;
};

}  // namespace

Vector<ZVGIntVertex> zvgFlattenPath(const ZVGPath& path)
{
    Flattener flattener;
    flattener.vertices.reserve(path.segments.size() + 1);
    zvgProcessPathData(path, kWriteOutSmooth | kTidySubpaths, Flattener::zvgFlattenSegment,
                       &flattener);
    return std::move(flattener.vertices);
}
