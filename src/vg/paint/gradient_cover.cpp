// Covers of linear and radial gradients: which place of the ramp colours which place of the shape.
//
// The coordinates of the gradient are those of the paint. Everything is computed in double
// precision, so that small shapes keep their colours when they are drawn large.

#include <GLES2/gl2.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "vg/paint/color_ramp.h"
#include "vg/paint/cover.h"

namespace {

struct Point {
    double x = 0, y = 0;

    Point operator+(Point other) const { return {x + other.x, y + other.y}; }
    Point operator-(Point other) const { return {x - other.x, y - other.y}; }
    Point operator*(double factor) const { return {x * factor, y * factor}; }
    double dot(Point other) const { return x * other.x + y * other.y; }
    double length() const { return std::hypot(x, y); }
};

Point point_of(int32_t x, int32_t y) { return {x / 65536.0, y / 65536.0}; }

Point transformed(const ZVGMatrix3x3& m, Point p)
{
    return {m[0] * p.x + m[1] * p.y + m[2], m[3] * p.x + m[4] * p.y + m[5]};
}

FloatPoint to_floats(Point p) { return {float(p.x), float(p.y)}; }

std::array<Point, 4> corners_of(const FixedBox& box)
{
    return {point_of(box.min_x, box.min_y), point_of(box.max_x, box.min_y),
            point_of(box.max_x, box.max_y), point_of(box.min_x, box.max_y)};
}

// ---- What both gradients set

const ZGLProgram& begin_gradient(VGContext& context, const PaintedArea& area, ZVGPaint& paint)
{
    zvgSetGradientTexGLState(paint);
    const VGFbo* const mask = area.mask.target;
    const ZGLProgram& program =
        zglUseProgram(context, mask ? Program::basicimagegradientmask : Program::basicimage);
    upload_modelview(context, program);
    updateBlendingStateGL(context, SourceColor::straight);
    if (mask) {
        bind_texture(1, mask->texture);
        ovgSetTextureMatrix(context, program.myTexM, mask->width, mask->height);
    }
    return program;
}

// Places on the ramp as a function of the position: x * p.x + y * p.y + origin.
struct RampMatrix {
    double x = 0, y = 0, origin = 0;
};

// What a gradient without extent shows: the last stop, everywhere.
constexpr RampMatrix kEndOfRamp = {.origin = (kRampTexels - 0.5) / kRampTexels};

void upload_ramp_matrix(const ZGLProgram& program, const RampMatrix& ramp)
{
    MATRIX4f matrix;
    matrix[0] = float(ramp.x);
    matrix[4] = float(ramp.y);
    matrix[12] = float(ramp.origin);
    matrix[1] = matrix[5] = 0;
    matrix[13] = 0.5f;
    glUniformMatrix4fv(program.myTexMatrix, 1, GL_FALSE, matrix.m);
}

// ---- Linear gradients

struct Range {
    double min = INFINITY, max = -INFINITY;

    void add(double value)
    {
        min = std::min(min, value);
        max = std::max(max, value);
    }
    double size() const { return max - min; }
    bool holds(double value) const { return min <= value && value <= max; }
};

// Positions along a linear gradient and across it, in lengths of the paint.
struct GradientAxes {
    Point start, along, across;
    ZVGMatrix3x3 user_to_paint;

    Point position(Point user) const
    {
        const Point offset = transformed(user_to_paint, user) - start;
        return {offset.dot(along), offset.dot(across)};
    }
};

// The rectangle, in these positions, that the whole ramp is spread over.
struct RampArea {
    Range along, across;

    void add(Point position)
    {
        along.add(position.x);
        across.add(position.y);
    }
    bool holds(Point position) const { return along.holds(position.x) && across.holds(position.y); }
};

// A closed rectangle has 6 vertices: its corners, and the start twice more. Outlines up to this
// size are measured by their first four vertices, all others by their box.
constexpr size_t kSmallOutline = 6;

RampArea measure(const GradientAxes& axes, const ZVGPath& path)
{
    RampArea area;
    const Vector<ZVGIntVertex>& vertices = path.outline().vertices;
    if (vertices.size() > kSmallOutline) {
        for (const Point corner : corners_of(path.bounds)) area.add(axes.position(corner));
    } else {
        const size_t count = std::min<size_t>(vertices.size(), 4);
        for (size_t i = 0; i < count; ++i) {
            area.add(axes.position(point_of(vertices[i].x, vertices[i].y)));
        }
    }
    return area;
}

// Small outlines are painted only where the ramp is.
void limit_to_ramp(const PaintedArea& area, const GradientAxes& axes, const RampArea& ramp,
                   const ZVGMatrix3x3& paint_to_user, Cover& cover)
{
    const Vector<ZVGIntVertex>& vertices = area.path.outline().vertices;
    const auto is_on_ramp = [&](const ZVGIntVertex& vertex) {
        return ramp.holds(axes.position(point_of(vertex.x, vertex.y)));
    };
    if (area.mode != VG_FILL_PATH || vertices.size() > kSmallOutline ||
        std::ranges::all_of(vertices, is_on_ramp))
        return;

    const auto add_corner = [&](double along, double across) {
        const Point corner = axes.start + axes.along * along + axes.across * across;
        cover.positions.push_back(to_floats(transformed(paint_to_user, corner)));
    };
    add_corner(ramp.along.min, ramp.across.min);
    add_corner(ramp.along.max, ramp.across.min);
    add_corner(ramp.along.max, ramp.across.max);
    add_corner(ramp.along.min, ramp.across.max);
    cover.is_partial = true;
}

// ---- Radial gradients

constexpr int32_t kSpokes = 100;

// The focus may come this close to the circle, as a part of the radius.
constexpr double kFarthestFocus = 0.995;

// How far the polygon of the spokes reaches beyond the area, so that its sides still enclose it.
constexpr double kPolygonReach = 1.01;

// From the focus, the way to the circle in a direction of length 1.
double distance_to_circle(Point focus_from_center, double radius, Point direction)
{
    const double b = focus_from_center.dot(direction);
    const double c = focus_from_center.dot(focus_from_center) - radius * radius;
    const double distance = std::sqrt(std::max(b * b - c, 0.0)) - b;
    return std::max(distance, radius / 1024);
}

}  // namespace

void prepare_linear_gradient(VGContext& context, const PaintedArea& area, ZVGPaint& paint,
                             Cover& cover)
{
    const ZGLProgram& program = begin_gradient(context, area, paint);
    const auto& [x0, y0, x1, y1] = paint.linear_gradient;
    const Point direction = Point{x1, y1} - Point{x0, y0};
    const ZVGMatrix3x3& matrix = paint_to_user(context, area.mode);
    GradientAxes axes;
    // Less than one unit counts as no length at all.
    if (!(direction.length() >= 1) || !zvgInvertMatrix(matrix, axes.user_to_paint))
        return upload_ramp_matrix(program, kEndOfRamp);

    axes.start = {x0, y0};
    axes.along = direction * (1 / direction.length());
    axes.across = {-axes.along.y, axes.along.x};
    const RampArea ramp = measure(axes, area.path);
    if (!(ramp.along.size() > 0)) return upload_ramp_matrix(program, kEndOfRamp);

    const auto place_on_ramp = [&](Point user) {
        return (axes.position(user).x - ramp.along.min) / ramp.along.size();
    };
    const double origin = place_on_ramp({0, 0});
    upload_ramp_matrix(program, {.x = place_on_ramp({1, 0}) - origin,
                                 .y = place_on_ramp({0, 1}) - origin,
                                 .origin = origin});
    limit_to_ramp(area, axes, ramp, matrix, cover);
}

void prepare_radial_gradient(VGContext& context, const PaintedArea& area, ZVGPaint& paint,
                             Cover& cover)
{
    const ZGLProgram& program = begin_gradient(context, area, paint);
    const auto& [cx, cy, fx, fy, radius] = paint.radial_gradient;
    const ZVGMatrix3x3& matrix = paint_to_user(context, area.mode);
    ZVGMatrix3x3 user_to_paint;
    if (!(radius > 0) || !zvgInvertMatrix(matrix, user_to_paint))
        return upload_ramp_matrix(program, kEndOfRamp);

    const Point center = {cx, cy};
    Point focus_from_center = Point{fx, fy} - center;
    if (focus_from_center.length() > radius) {
        focus_from_center =
            focus_from_center * (radius * kFarthestFocus / focus_from_center.length());
    }
    const Point focus = center + focus_from_center;
    double reach = 0;
    for (const Point corner : corners_of(area.box)) {
        reach = std::max(reach, (transformed(user_to_paint, corner) - focus).length());
    }
    reach *= kPolygonReach;

    // Along each spoke the ramp begins at the focus, and its end lies on the circle.
    cover.positions.reserve(kSpokes + 2);
    cover.texture_coordinates.reserve(kSpokes + 2);
    cover.positions.push_back(to_floats(transformed(matrix, focus)));
    cover.texture_coordinates.push_back({0, 0});
    for (int32_t spoke = 0; spoke <= kSpokes; ++spoke) {
        const double angle = 2 * std::numbers::pi * (spoke % kSpokes) / kSpokes;
        const Point direction = {std::cos(angle), std::sin(angle)};
        const double to_circle = distance_to_circle(focus_from_center, radius, direction);
        cover.positions.push_back(to_floats(transformed(matrix, focus + direction * reach)));
        cover.texture_coordinates.push_back({float(reach / to_circle), 0});
    }
    upload_ramp_matrix(program, {.x = 1});
}
