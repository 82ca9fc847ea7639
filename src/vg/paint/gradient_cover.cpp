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
    double cross(Point other) const { return x * other.y - y * other.x; }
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
};

// Distances from the start of a linear gradient, in lengths of the paint.
struct GradientAxis {
    Point start, direction;
    ZVGMatrix3x3 user_to_paint;

    double distance(Point user) const
    {
        return (transformed(user_to_paint, user) - start).dot(direction);
    }
};

// The part of the axis that the whole ramp is spread over: as far as the outline reaches, or the
// box of a large one.
Range measure(const GradientAxis& axis, const ZVGPath& path)
{
    constexpr size_t small_outline = 6;  // vertices of a closed rectangle
    Range range;
    const Vector<ZVGIntVertex>& vertices = path.outline().vertices;
    if (vertices.size() > small_outline) {
        for (const Point corner : corners_of(path.bounds)) range.add(axis.distance(corner));
    } else {
        for (const ZVGIntVertex& vertex : vertices) {
            range.add(axis.distance(point_of(vertex.x, vertex.y)));
        }
    }
    return range;
}

// ---- Radial gradients

// The focus may come this close to the circle, as a part of the radius.
constexpr double kFarthestFocus = 0.995;

// The ramp begins at the focus and reaches the circle in every direction.
class RadialGradient {
public:
    RadialGradient(Point center, Point focus, double radius) : center_(center), radius_(radius)
    {
        focus_from_center_ = focus - center;
        const double distance = focus_from_center_.length();
        if (distance > radius)
            focus_from_center_ = focus_from_center_ * (radius * kFarthestFocus / distance);
    }

    Point focus() const { return center_ + focus_from_center_; }
    bool is_centered() const { return focus_from_center_.length() == 0; }

    // 1 on the circle.
    double place_on_ramp(Point point) const
    {
        const Point offset = point - focus();
        const double distance = offset.length();
        const double b = focus_from_center_.dot(offset) / distance;
        const double c = focus_from_center_.dot(focus_from_center_) - radius_ * radius_;
        const double to_circle = std::sqrt(std::max(b * b - c, 0.0)) - b;
        return distance / std::max(to_circle, radius_ / 1024);
    }

private:
    Point center_, focus_from_center_;
    double radius_;
};

// The corners of a box around the area that has the focus well inside.
std::array<Point, 4> corners_around(const FixedBox& area, Point focus)
{
    const auto [min_x, min_y] = point_of(area.min_x, area.min_y);
    const auto [max_x, max_y] = point_of(area.max_x, area.max_y);
    const double left = std::min(min_x, focus.x - 1), right = std::max(max_x, focus.x + 1);
    const double bottom = std::min(min_y, focus.y - 1), top = std::max(max_y, focus.y + 1);
    return {{{left, bottom}, {right, bottom}, {right, top}, {left, top}}};
}

// Triangles around the focus show circles as polygons. Their angle is the widest that keeps these
// within a fifth of a pixel of the circle, but a hundredth of a turn is always narrow enough.
double widest_triangle(const RadialGradient& gradient, double reach_in_pixels)
{
    constexpr double hundredth = 2 * std::numbers::pi / 100, deviation = 0.2;
    if (!gradient.is_centered()) return hundredth;
    return std::clamp(2 * std::sqrt(2 * deviation / reach_in_pixels), hundredth, 1.0);
}

void add_corner(Cover& cover, Point user, double place_on_ramp)
{
    cover.positions.push_back(to_floats(user));
    cover.texture_coordinates.push_back({float(place_on_ramp), 0});
}

// Adds the triangles between the focus and a side of the area, except for the last corner. Returns
// the angle that they fill.
double add_triangles(Cover& cover, const RadialGradient& gradient,
                     const ZVGMatrix3x3& user_to_paint, Point from, Point to, double widest)
{
    const Point a = transformed(user_to_paint, from) - gradient.focus();
    const Point b = transformed(user_to_paint, to) - gradient.focus();
    const double angle = std::abs(std::atan2(a.cross(b), a.dot(b)));
    const int32_t count = std::max(1, to_integer<int32_t>(std::ceil(angle / widest)));
    for (int32_t i = 0; i < count; ++i) {
        // Where the side is crossed by the line that cuts off this part of the angle.
        const double before = a.length() * std::sin(angle * i / count);
        const double after = b.length() * std::sin(angle * (count - i) / count);
        const Point user = from + (to - from) * (before / (before + after));
        add_corner(cover, user, gradient.place_on_ramp(transformed(user_to_paint, user)));
    }
    return angle;
}

}  // namespace

void prepare_linear_gradient(VGContext& context, const PaintedArea& area, ZVGPaint& paint)
{
    const ZGLProgram& program = begin_gradient(context, area, paint);
    const auto& [x0, y0, x1, y1] = paint.linear_gradient;
    const Point direction = Point{x1, y1} - Point{x0, y0};
    GradientAxis axis;
    // Less than one unit counts as no length at all.
    if (!(direction.length() >= 1) ||
        !zvgInvertMatrix(paint_to_user(context, area.mode), axis.user_to_paint))
        return upload_ramp_matrix(program, kEndOfRamp);

    axis.start = {x0, y0};
    axis.direction = direction * (1 / direction.length());
    const Range ramp = measure(axis, area.path);
    if (!(ramp.size() > 0)) return upload_ramp_matrix(program, kEndOfRamp);

    const auto place_on_ramp = [&](Point user) {
        return (axis.distance(user) - ramp.min) / ramp.size();
    };
    const double origin = place_on_ramp({0, 0});
    upload_ramp_matrix(program, {.x = place_on_ramp({1, 0}) - origin,
                                 .y = place_on_ramp({0, 1}) - origin,
                                 .origin = origin});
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

    const RadialGradient gradient({cx, cy}, {fx, fy}, radius);
    const Point focus = transformed(matrix, gradient.focus());
    const std::array<Point, 4> corners = corners_around(area.box, focus);
    double reach = 0;  // pixels
    for (const Point corner : corners) {
        const ZVGMatrix3x3& m = context.path_user_to_surface;
        reach = std::max(reach, (transformed(m, corner) - transformed(m, focus)).length());
    }
    const double widest = widest_triangle(gradient, reach);

    add_corner(cover, focus, 0);
    double turn = 0;
    for (size_t i = 0; i < corners.size(); ++i) {
        turn += add_triangles(cover, gradient, user_to_paint, corners[i],
                              corners[(i + 1) % corners.size()], widest);
    }
    cover.positions.push_back(cover.positions[1]);
    cover.texture_coordinates.push_back(cover.texture_coordinates[1]);
    upload_ramp_matrix(program, {.x = 1});

    // Very large numbers are not exact enough to close the circle.
    cover.is_partial = !(turn > 6.28 && reach < 65536);
}
