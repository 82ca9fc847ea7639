#include "vg/path/stroker.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <span>

namespace {

int32_t nearest(double value) { return to_integer<int32_t>(std::round(value)); }

ZVGIntVector2 turned_clockwise(ZVGIntVector2 v, int32_t angle)
{
    const int64_t cosine = zvgIsin(angle + kQuarterTurn) * 16, sine = zvgIsin(angle) * 16;
    return {saturate<int32_t>(fixed_multiply_wide(v.x, cosine) + fixed_multiply_wide(v.y, sine)),
            saturate<int32_t>(fixed_multiply_wide(v.y, cosine) - fixed_multiply_wide(v.x, sine))};
}

// One straight piece of a line. Its ends are not the same.
struct Piece {
    ZVGIntVector2 from, to;
    double length = 0;             // units
    ZVGIntVector2 direction = {};  // of length 1
    ZVGIntVector2 offset = {};     // from the middle to the side on the left

    ZVGIntVector2 at(double distance) const
    {
        const double part = distance / length;
        return {nearest(from.x + part * (double(to.x) - from.x)),
                nearest(from.y + part * (double(to.y) - from.y))};
    }
};

Piece make_piece(const ZVGIntVertex& from, const ZVGIntVertex& to, double half_width)
{
    Piece piece = {.from = from.point(), .to = to.point()};
    const double dx = double(to.x) - from.x, dy = double(to.y) - from.y;
    const double length = std::hypot(dx, dy);
    piece.length = length / kFixedOne;
    piece.direction = {nearest(dx / length * kFixedOne), nearest(dy / length * kFixedOne)};
    piece.offset = {nearest(-dy / length * half_width), nearest(dx / length * half_width)};
    return piece;
}

double cosine_between(const Piece& before, const Piece& after)
{
    return (double(before.direction.x) * after.direction.x +
            double(before.direction.y) * after.direction.y) /
           (double(kFixedOne) * kFixedOne);
}

// Where a line is on and off, along its way. Even elements of the pattern are on.
class Dashes {
public:
    explicit Dashes(const LineStyle& style)
        : pattern_(std::span(style.dash_pattern).first(style.dash_pattern.size() / 2 * 2)),
          phase_(style.dash_phase)
    {
        for (size_t i = 0; i < pattern_.size(); ++i) total_ += length(i);
        if (are_used()) restart();
    }

    // A pattern shorter than a unit is drawn as a full line.
    bool are_used() const { return total_ >= 1; }
    bool is_on() const { return !are_used() || index_ % 2 == 0; }
    double rest() const { return rest_; }  // units until the element ends

    void restart()
    {
        double into_pattern = std::fmod(double(phase_), total_);
        if (into_pattern < 0) into_pattern += total_;
        index_ = 0;
        while (into_pattern > 0 && into_pattern >= length(index_)) {
            into_pattern -= length(index_);
            index_ = (index_ + 1) % pattern_.size();
        }
        rest_ = length(index_) - into_pattern;
    }

    void next()
    {
        index_ = (index_ + 1) % pattern_.size();
        rest_ = length(index_);
    }

    void walk(double distance) { rest_ -= distance; }

private:
    double length(size_t index) const { return std::max(0.0, double(pattern_[index])); }

    std::span<const float> pattern_;
    float phase_;
    double total_ = 0;
    size_t index_ = 0;
    double rest_ = 0;
};

class Stroker {
public:
    Stroker(const LineStyle& style, Vector<ZVGIntVector2>& points)
        : style_(style),
          half_width_(to_integer<int32_t>(style.width * 0.5 * kFixedOne)),
          dashes_(style),
          points_(points)
    {
    }

    void add_subpath(std::span<const ZVGIntVertex> vertices)
    {
        // Vertices that repeat the one before them are no corners.
        const auto start =
            std::ranges::adjacent_find(vertices, std::not_equal_to(), &ZVGIntVertex::point);
        if (start == vertices.end()) return;
        vertices = {start, vertices.end()};
        // It needs no closing segment to come back.
        const bool is_closed = vertices.back().point() == vertices.front().point();

        if (dashes_.are_used() && style_.dash_phase_reset) dashes_.restart();
        const Piece first = make_piece(vertices[0], vertices[1], half_width_);
        const bool starts_on = dashes_.is_on();
        if (starts_on && (dashes_.are_used() || !is_closed)) add_start_cap(first.from, first);

        Piece last = first;
        add_body(first);
        for (size_t i = 1; i + 1 < vertices.size(); ++i) {
            if (vertices[i].point() == vertices[i + 1].point()) continue;
            const Piece piece = make_piece(vertices[i], vertices[i + 1], half_width_);
            if (dashes_.is_on()) add_join(last, piece, vertices[i].word & kSegmentEnd);
            add_body(piece);
            last = piece;
        }

        if (is_closed && dashes_.is_on()) add_join(last, first, true);
        if (dashes_.is_on() && (dashes_.are_used() || !is_closed)) add_end_cap(last.to, last);
    }

private:
    void zvgStrokeBevelJoin(ZVGIntVector2 a, ZVGIntVector2 b, ZVGIntVector2 c)
    {
        points_.insert(points_.end(), {a, b, c});
    }

    void zvgStrokeAddQuad(ZVGIntVector2 a, ZVGIntVector2 b, ZVGIntVector2 c, ZVGIntVector2 d)
    {
        zvgStrokeBevelJoin(a, b, c);
        zvgStrokeBevelJoin(c, d, a);
    }

    // A straight part, `side` wide on each side. GL rounds corners to its own grid, so triangles
    // meet without cracks only where they overlap or share both ends of an edge. Joins and round
    // caps therefore begin at a whole end of a part, not in the middle of the line.
    void add_part(ZVGIntVector2 from, ZVGIntVector2 to, ZVGIntVector2 side)
    {
        zvgStrokeAddQuad(to + side, from + side, from - side, to - side);
    }

    void add_body(const Piece& piece)
    {
        if (!dashes_.are_used()) {
            add_part(piece.from, piece.to, piece.offset);
            return;
        }
        double walked = 0;
        ZVGIntVector2 from = piece.from;
        while (walked + dashes_.rest() <= piece.length) {
            walked += dashes_.rest();
            const ZVGIntVector2 to = piece.at(walked);
            if (dashes_.is_on()) {
                add_part(from, to, piece.offset);
                add_end_cap(to, piece);
            } else {
                add_start_cap(to, piece);
            }
            dashes_.next();
            from = to;
        }
        if (dashes_.is_on() && walked < piece.length) add_part(from, piece.to, piece.offset);
        dashes_.walk(piece.length - walked);
    }

    // From the end of the shorter piece the join reaches into the longer one, as far as this covers
    // it: all the way, unless the line turns sharply in steps that are shorter than it is wide.
    ZVGIntVector2 side_of_join(const Piece& before, const Piece& after, double turn) const
    {
        const bool from_before = before.length < after.length;
        const ZVGIntVector2 side = from_before ? before.offset : after.offset;
        const double room = (from_before ? after : before).length * kFixedOne;
        const double whole_way = std::abs(turn) / half_width_;
        if (whole_way <= room) return side;
        return {nearest(side.x * (room / whole_way)), nearest(side.y * (room / whole_way))};
    }

    // `corner` is false where a curve was broken into lines.
    void add_join(const Piece& before, const Piece& after, bool corner)
    {
        if (before.offset == ZVGIntVector2{} || after.offset == ZVGIntVector2{}) return;

        // Above 0 for a turn to the right, whose outer side is on the left.
        const double turn =
            double(before.offset.y) * after.offset.x - double(before.offset.x) * after.offset.y;
        const ZVGIntVector2 corner_point = after.from;
        const bool outer_is_left = turn >= 0;
        const ZVGIntVector2 side = side_of_join(before, after, turn);
        const ZVGIntVector2 inner = outer_is_left ? corner_point - side : corner_point + side;
        if (corner && style_.join == VG_JOIN_ROUND) {
            return zvgStrokeRoundJoin(before, after, outer_is_left, inner);
        }
        if (turn == 0) return;

        const ZVGIntVector2 a =
            outer_is_left ? corner_point + before.offset : corner_point - before.offset;
        const ZVGIntVector2 b =
            outer_is_left ? corner_point + after.offset : corner_point - after.offset;
        if (corner && style_.join == VG_JOIN_MITER && is_mitred(before, after)) {
            zvgStrokeMiterJoin(before, after, a, b, inner);
        } else {
            zvgStrokeBevelJoin(a, b, inner);
        }
    }

    // Whether the tip of a corner is within the limit, measured from the middle of the line in half
    // widths.
    bool is_mitred(const Piece& before, const Piece& after) const
    {
        const double cosine = cosine_between(before, after);
        const double half_turn_cosine = std::sqrt(std::max(0.0, (1 + cosine) / 2));
        return half_turn_cosine * style_.miter_limit >= 1;
    }

    void zvgStrokeMiterJoin(const Piece& before, const Piece& after, ZVGIntVector2 a,
                            ZVGIntVector2 b, ZVGIntVector2 inner)
    {
        // Nearly parallel sides have no crossing that can be trusted, and no tip that shows.
        constexpr double straightest = 0.9999;
        ZVGIntVector2 tip = a;
        if (cosine_between(before, after) < straightest) {
            zvgLineLineXsection(a, before.direction, b, after.direction, tip);
        }
        zvgStrokeAddQuad(tip, a, inner, b);
    }

    void zvgStrokeRoundJoin(const Piece& before, const Piece& after, bool outer_is_left,
                            ZVGIntVector2 inner)
    {
        constexpr int32_t step = 17157;  // 4.19 degrees
        const ZVGIntVector2 middle = after.from;
        const ZVGIntVector2 first = outer_is_left ? before.offset : ZVGIntVector2{} - after.offset;
        const ZVGIntVector2 last = outer_is_left ? after.offset : ZVGIntVector2{} - before.offset;
        const int32_t angle = zvgIacos(nearest(cosine_between(before, after) * 4096));
        ZVGIntVector2 previous = middle + first;
        for (int32_t turned = step; turned < angle; turned += step) {
            const ZVGIntVector2 next = middle + turned_clockwise(first, turned);
            zvgStrokeBevelJoin(previous, next, inner);
            previous = next;
        }
        zvgStrokeBevelJoin(previous, middle + last, inner);
    }

    void add_start_cap(ZVGIntVector2 point, const Piece& piece)
    {
        add_cap(point, ZVGIntVector2{} - piece.offset);
    }
    void add_end_cap(ZVGIntVector2 point, const Piece& piece) { add_cap(point, piece.offset); }

    // Beyond `point`, to the right of `offset`.
    void add_cap(ZVGIntVector2 point, ZVGIntVector2 offset)
    {
        if (style_.cap == VG_CAP_ROUND) zvgStrokeRoundCap(point, offset);
        if (style_.cap == VG_CAP_SQUARE) zvgStrokeSquareCap(point, offset);
    }

    void zvgStrokeRoundCap(ZVGIntVector2 point, ZVGIntVector2 offset)
    {
        constexpr int32_t triangles = 12;
        ZVGIntVector2 previous = point + offset;
        for (int32_t i = 1; i <= triangles; ++i) {
            const ZVGIntVector2 next = point + turned_clockwise(offset, i * kHalfTurn / triangles);
            zvgStrokeBevelJoin(previous, next, point - offset);
            previous = next;
        }
    }

    void zvgStrokeSquareCap(ZVGIntVector2 point, ZVGIntVector2 offset)
    {
        const ZVGIntVector2 beyond = point + turned_clockwise(offset, kQuarterTurn);
        add_part(point, beyond, offset);
    }

    const LineStyle& style_;
    const int32_t half_width_;  // 16.16
    Dashes dashes_;
    Vector<ZVGIntVector2>& points_;
};

FixedBox box_of(std::span<const ZVGIntVector2> points)
{
    if (points.empty()) return {};
    FixedBox box = {points[0].x, points[0].y, points[0].x, points[0].y};
    for (const ZVGIntVector2 point : points)
        box = united(box, {point.x, point.y, point.x, point.y});
    return box;
}

double area_of(std::span<const ZVGIntVector2> triangles)
{
    double twice = 0;
    for (size_t i = 0; i < triangles.size(); i += 3) {
        const ZVGIntVector2 a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
        twice += std::abs((double(b.x) - a.x) * (double(c.y) - a.y) -
                          (double(b.y) - a.y) * (double(c.x) - a.x));
    }
    return twice / 2 / kFixedOne / kFixedOne;
}

}  // namespace

const LineTriangles& zvgStrokePath(Outline& outline, const LineStyle& style)
{
    if (outline.has_line && outline.line_style == style) return outline.line;

    outline.has_line = false;
    outline.line_style = style;
    auto& points = outline.line.points;
    points.clear();

    Stroker stroker(outline.line_style, points);
    const std::span<const ZVGIntVertex> vertices = outline.vertices;
    for (size_t start = 0; start < vertices.size(); start += vertices[start].word) {
        const size_t count = vertices[start].word;
        if (count >= 2) stroker.add_subpath(vertices.subspan(start, count));
    }
    outline.line.box = box_of(points);
    outline.line.area = area_of(points);
    outline.has_line = true;
    return outline.line;
}
