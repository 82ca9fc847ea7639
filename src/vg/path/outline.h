// An outline is what draws use of a path: its vertices, and all that follows from them.
//
// Lengths are 16.16 fixed point in the path's own units. The subpaths follow each other; the first
// vertex of each counts its vertices, itself included. An outline never changes while it has more
// than one owner, so paths can share it, and with it the triangles of its lines.

#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "base/memory.h"
#include "vg/math/fixed_point.h"
#include "vg/vector_graphics.h"

struct ZVGIntVertex {
    int32_t x = 0, y = 0;
    uint32_t word = 0;  // on the first of a subpath their number, on all others a VertexKind

    ZVGIntVector2 point() const { return {x, y}; }
    bool operator==(const ZVGIntVertex&) const = default;
};

// GL reads vertices in place.
static_assert(sizeof(ZVGIntVertex) == 12 && offsetof(ZVGIntVertex, y) == 4);

enum VertexKind : uint32_t {
    kInsideCurve = 0,
    kSegmentEnd = 2,
    kSubpathClosed = 3,  // back at the subpath's start
};

// The corners belong to it. The box of zeros is also that of nothing.
struct FixedBox {
    int32_t min_x = 0, min_y = 0, max_x = 0, max_y = 0;
    bool operator==(const FixedBox&) const = default;
};

// How a line is drawn along an outline.
struct LineStyle {
    float width = 1;
    VGCapStyle cap = VG_CAP_BUTT;
    VGJoinStyle join = VG_JOIN_MITER;
    float miter_limit = 4;  // never below 1
    Vector<float> dash_pattern = {};
    float dash_phase = 0;
    bool dash_phase_reset = false;

    bool operator==(const LineStyle&) const = default;
};

// A wide line as triangles, three points each.
struct LineTriangles {
    Vector<ZVGIntVector2> points;
    FixedBox box;
    double area = 0;  // of all triangles, in square units
};

struct Outline {
    Vector<ZVGIntVertex> vertices;
    FixedBox box;  // just encloses the vertices

    // One subpath that turns one way, once around.
    bool is_convex = false;

    // Three vertices each; none until they are asked for (see triangulate).
    Vector<uint16_t> triangles;

    // The line last asked for, kept for the next draw (see zvgStrokePath).
    bool has_line = false;
    LineStyle line_style;
    LineTriangles line;
};

// The smallest box around both.
FixedBox united(const FixedBox& a, const FixedBox& b);

// Makes room for so many more items, without the growth that one at a time would cost.
template <class T>
void make_room(Vector<T>& list, size_t additional)
{
    const size_t needed = list.size() + additional;
    if (needed > list.capacity()) list.reserve(std::max(needed, 2 * list.capacity()));
}

// Brings the box and the rest up to date after vertices were added behind the first `old_count`,
// whose box was up to date.
void update_outline(Outline& outline, size_t old_count);

// Makes triangles of the outline, unless it has them already: an odd number of them covers each
// point inside, one if the outline is convex, and an even number each point outside. Small outlines
// get none, because fans are as fast, and neither do those with more vertices than 16 bits count.
void triangulate(Outline& outline);
