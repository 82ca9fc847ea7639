// A page that turns like a sheet of paper.
//
// The page lies in the plane z = 0 around the origin. Somewhere it meets a fold line; on one side
// of the line it stays flat, on the other it rises round a cylinder, and what lies beyond half a
// turn comes back flat on top. It is cut into bands along the fold, which make one triangle strip.

#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "base/memory.h"
#include "j3/math/vector3.h"

// A point of the sheet: its place while it is flat, its texture coordinate, and where it lies
// between the middle (0, 0) and the corners (+-1, +-1).
struct PagePoint {
    float x = 0, y = 0;
    float u = 0, v = 0;
    float side_x = 0, side_y = 0;
};

struct PageVertex {
    VECTOR3 position;
    VFIXED u = 0, v = 0;
};

// A point at the edge of a shadow, and how far the shadow reaches from there.
struct PageShadowPoint {
    VECTOR3 position;
    VFIXED reach_x = 0, reach_y = 0;
};

// Where the page has risen, in pairs from both its edges: below half of the full height, which
// darkens what lies under the page, and above, which darkens the page itself.
struct PageShadows {
    Vector<PageShadowPoint> drop, self;
};

// A strip has two vertices for each of its 22 bands, and each corner adds up to four.
inline constexpr size_t kMostPageVertices = 64;

// What makes a mesh a page or the shadow of one. It has room for any turn, so that turning takes no
// memory; so has a copy.
struct J3PageBuffer {
    // The block of a shadow.
    J3PageBuffer();
    // A flat page, sizes in 16.16.
    J3PageBuffer(VFIXED width, VFIXED height);
    J3PageBuffer(const J3PageBuffer& original);

    bool casts_shadows = false;
    std::array<PagePoint, 4> corners;  // left above, left below, right above, right below
    PageShadows shadows;               // of the last turn
    Vector<PageVertex> strip;          // of the last turn
};

// How two points a and b turn a page. Scripts give the number; others do nothing.
enum class PageTurn : int32_t {
    edge = 1,   // the fold follows b, which came from (-ax, ay), and tightens towards the left edge
    point = 2,  // the point of the page at a has been pulled to b
};

// Turns the page by two points in its own units and gives its triangle strip. When the points make
// no fold, the strip is empty, and the page stays as it is.
std::span<const PageVertex> curl_page(J3PageBuffer& page, PageTurn mode, int32_t ax, int32_t ay,
                                      int32_t bx, int32_t by);

// Makes the triangle strip of one shadow in its block.
std::span<const PageVertex> page_shadow_strip(J3PageBuffer& shadow,
                                              std::span<const PageShadowPoint> points);
