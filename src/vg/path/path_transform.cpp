// Paths derived from the segments of others: mapped by a matrix, or half way between two.

#include <cmath>
#include <numbers>
#include <utility>

#include "vg/context.h"
#include "vg/path/path.h"
#include "vg/path/segment_walker.h"

namespace {

bool zvgIsArcSegment(uint8_t type) { return type >= VG_SCCWARC_TO && type <= VG_LCWARC_TO; }

// Segments on their way into a path.
struct SegmentList {
    Vector<uint8_t> segments;
    Vector<int32_t> coordinates;

    void add(const PathSegment& segment)
    {
        segments.push_back(segment.type);
        if (segment.type == VG_CLOSE_PATH) return;
        const int32_t count = coordinate_count(segment.type);
        if (zvgIsArcSegment(segment.type)) {
            coordinates.insert(coordinates.end(),
                               {segment.radius_x, segment.radius_y, segment.rotation});
        } else {
            for (int32_t i = 0; i < count / 2 - 1; ++i) add_point(segment.control[i]);
        }
        add_point(segment.to);
    }

private:
    void add_point(ZVGIntVector2 point)
    {
        coordinates.insert(coordinates.end(), {point.x, point.y});
    }
};

// The axes of the arc's ellipse after the matrix, and the way around it.
void transform_arc(PathSegment& arc, const FixedMatrix& matrix)
{
    const double rotation = double(arc.rotation) / kFixedOne * std::numbers::pi / 180;
    const double cosine = std::cos(rotation), sine = std::sin(rotation);
    const auto linear = [&matrix](int row, double x, double y) {
        return (double(matrix[row]) * x + double(matrix[row + 1]) * y) / kFixedOne;
    };
    // Where the circle's axes go that the arc's radii and rotation make an ellipse of.
    const double ax = linear(0, cosine, sine) * arc.radius_x;
    const double ay = linear(3, cosine, sine) * arc.radius_x;
    const double bx = linear(0, -sine, cosine) * arc.radius_y;
    const double by = linear(3, -sine, cosine) * arc.radius_y;
    const double area = ax * by - ay * bx;
    if (area == 0) {
        arc.radius_x = arc.radius_y = arc.rotation = 0;
        return;
    }

    // The same circle stretched along two axes at right angles, and then turned.
    const double mean = std::hypot(ax + by, ay - bx) / 2;
    const double stretch = std::hypot(ax - by, ay + bx) / 2;
    const double turn = (std::atan2(ay - bx, ax + by) + std::atan2(ay + bx, ax - by)) / 2;
    arc.radius_x = to_integer<int32_t>(std::round(mean + stretch));
    arc.radius_y = to_integer<int32_t>(std::round(std::abs(mean - stretch)));
    arc.rotation = to_integer<int32_t>(std::round(turn * 180 / std::numbers::pi * kFixedOne));
    if (area > 0) return;

    // A mirrored arc goes the other way.
    constexpr std::pair<VGPathSegment, VGPathSegment> opposites[] = {{VG_SCCWARC_TO, VG_SCWARC_TO},
                                                                     {VG_LCCWARC_TO, VG_LCWARC_TO}};
    for (const auto& [a, b] : opposites) {
        if (arc.type != a && arc.type != b) continue;
        arc.type = arc.type == a ? b : a;
        return;
    }
}

struct Transformation {
    FixedMatrix matrix;
    SegmentList result;
};

void zvgTransformSegment(void* data, const PathSegment& segment)
{
    auto& [matrix, result] = *static_cast<Transformation*>(data);
    PathSegment mapped = segment;
    for (ZVGIntVector2& control : mapped.control) control = transform_point(matrix, control);
    mapped.to = transform_point(matrix, segment.to);
    if (zvgIsArcSegment(segment.type)) transform_arc(mapped, matrix);
    result.add(mapped);
}

void zvgInterpolateSegment(void* data, const PathSegment& segment)
{
    static_cast<SegmentList*>(data)->add(segment);
}

SegmentList plain_segments(const ZVGPath& path)
{
    SegmentList list;
    zvgProcessPathData(path, kWriteOutSmooth, zvgInterpolateSegment, &list);
    return list;
}

// Makes `start` what lies between it and `end`; false when their segments do not match.
bool interpolate(SegmentList& start, const SegmentList& end, float amount)
{
    if (start.segments.size() != end.segments.size()) return false;
    for (size_t i = 0; i < start.segments.size(); ++i) {
        const uint8_t from = start.segments[i], to = end.segments[i];
        const bool are_arcs = zvgIsArcSegment(from) && zvgIsArcSegment(to);
        if (!are_arcs && from != to) return false;
        if (amount >= 0.5f) start.segments[i] = to;
    }
    const double part = double(float_to_fixed(amount)) / kFixedOne;
    for (size_t i = 0; i < start.coordinates.size(); ++i) {
        const double distance = double(end.coordinates[i]) - start.coordinates[i];
        start.coordinates[i] =
            to_integer<int32_t>(start.coordinates[i] + std::round(distance * part));
    }
    return true;
}

}  // namespace

void ovgTransformPath(VGHandle destination, VGHandle source)
{
    in_context([&](VGContext& context) {
        const ZVGPath* const from = find_path(context, source, VG_PATH_CAPABILITY_TRANSFORM_FROM);
        if (!from) return;
        ZVGPath* const to = find_path(context, destination, VG_PATH_CAPABILITY_TRANSFORM_TO);
        if (!to) return;
        Transformation transformation = {zvgMatrixToFixed(context.path_user_to_surface), {}};
        zvgProcessPathData(*from, 0, zvgTransformSegment, &transformation);
        append_segments(*to, transformation.result.segments, transformation.result.coordinates);
    });
}

void ovgInterpolatePath(VGHandle destination, VGHandle start, VGHandle end, float amount)
{
    in_context([&](VGContext& context) {
        const ZVGPath* const from = find_path(context, start, VG_PATH_CAPABILITY_INTERPOLATE_FROM);
        if (!from) return;
        const ZVGPath* const to = find_path(context, end, VG_PATH_CAPABILITY_INTERPOLATE_FROM);
        if (!to) return;
        ZVGPath* const path = find_path(context, destination, VG_PATH_CAPABILITY_INTERPOLATE_TO);
        if (!path) return;
        SegmentList between = plain_segments(*from);
        if (interpolate(between, plain_segments(*to), amount))
            append_segments(*path, between.segments, between.coordinates);
    });
}
