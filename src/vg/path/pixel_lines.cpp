#include "vg/path/pixel_lines.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <span>

namespace {

// Moves points of a path to the corners of pixels.
class PointMover {
public:
    // None where the surface shows level lines neither level nor upright.
    static std::optional<PointMover> onto(const ZVGMatrix3x3& m)
    {
        const bool keeps_axes = (m[1] == 0 && m[3] == 0) || (m[0] == 0 && m[4] == 0);
        ZVGMatrix3x3 back;
        if (!keeps_axes || !zvgInvertMatrix(m, back)) return {};
        return PointMover(m, back);
    }

    // To the right or down when no more than `most` of a pixel is missing, else to the left or up.
    ZVGIntVector2 moved(int32_t x, int32_t y, double most) const
    {
        const double unit_x = double(x) / kFixedOne, unit_y = double(y) / kFixedOne;
        const double right = m_[0] * unit_x + m_[1] * unit_y + m_[2];
        const double up = m_[3] * unit_x + m_[4] * unit_y + m_[5];
        const double new_right = std::floor(right + most) - m_[2];
        const double new_up = std::ceil(up - most) - m_[5];
        return {to_integer<int32_t>((back_[0] * new_right + back_[1] * new_up) * kFixedOne),
                to_integer<int32_t>((back_[3] * new_right + back_[4] * new_up) * kFixedOne)};
    }

private:
    PointMover(const ZVGMatrix3x3& m, const ZVGMatrix3x3& back) : m_(m), back_(back) {}

    ZVGMatrix3x3 m_, back_;
};

bool is_slanted(const ZVGIntVertex& a, const ZVGIntVertex& b) { return a.x != b.x && a.y != b.y; }

// Whether the line is two pixels wide, and no piece of it is slanted or shorter than a pixel.
bool fits_on_pixels(const ZVGMatrix3x3& m, const Vector<ZVGIntVertex>& vertices, float width)
{
    const auto is_two_pixels = [width](double x, double y) {
        return std::abs(width * std::hypot(x, y) - 2) < 0.02;
    };
    if (!is_two_pixels(m[0], m[3]) || !is_two_pixels(m[1], m[4])) return false;

    const double pixel = width * kFixedOne / 2;
    const auto breaks = [pixel](const ZVGIntVertex& a, const ZVGIntVertex& b) {
        const double length = std::abs(double(a.x) - b.x) + std::abs(double(a.y) - b.y);
        return is_slanted(a, b) || (length > 0 && length < pixel);
    };
    for (size_t first = 0; first < vertices.size(); first += vertices[first].word) {
        const auto subpath = std::span(vertices).subspan(first, vertices[first].word);
        if (std::ranges::adjacent_find(subpath, breaks) != subpath.end()) return false;
    }
    return true;
}

}  // namespace

Vector<ZVGIntVertex> thin_line_on_pixels(const ZVGMatrix3x3& to_surface,
                                         const Vector<ZVGIntVertex>& vertices)
{
    constexpr double trace = 0.125;  // where a fill does not meet a sample yet
    Vector<ZVGIntVertex> settled = vertices;
    const std::optional<PointMover> mover = PointMover::onto(to_surface);
    if (!mover) return settled;

    const auto differ = [](const ZVGIntVertex& a, const ZVGIntVertex& b) {
        return a.point() != b.point();
    };
    for (size_t first = 0; first < vertices.size(); first += vertices[first].word) {
        const auto subpath = std::span(vertices).subspan(first, vertices[first].word);
        if (std::ranges::adjacent_find(subpath, is_slanted) != subpath.end()) continue;
        const auto moved = std::span(settled).subspan(first, subpath.size());
        for (ZVGIntVertex& vertex : moved) {
            const ZVGIntVector2 point = mover->moved(vertex.x, vertex.y, trace);
            vertex = {point.x, point.y, vertex.word};
        }
        const bool has_vanished = std::ranges::adjacent_find(moved, differ) == moved.end();
        if (has_vanished) std::ranges::copy(subpath, moved.begin());
    }
    return settled;
}

std::optional<LineTriangles> wide_line_on_pixels(const ZVGMatrix3x3& to_surface,
                                                 const Outline& outline, float width,
                                                 const LineTriangles& line)
{
    const std::optional<PointMover> mover = PointMover::onto(to_surface);
    if (!mover || !fits_on_pixels(to_surface, outline.vertices, width)) return {};

    constexpr double half = 0.51;  // and a trace, or one edge may go left and the other right
    LineTriangles settled = line;
    for (ZVGIntVector2& point : settled.points) point = mover->moved(point.x, point.y, half);
    FixedBox& box = settled.box;
    const ZVGIntVector2 least = mover->moved(box.min_x, box.min_y, half);
    const ZVGIntVector2 most = mover->moved(box.max_x, box.max_y, half);
    box = {least.x, least.y, most.x, most.y};
    return settled;
}
