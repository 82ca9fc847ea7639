// Rectangles, points and sizes, in whole pixels (16 bits) and in 1/32 pixel (32 bits).
//
// The corners of a rectangle belong to it: one pixel wide means x1 == x2. The rectangle of zeros is
// null. Sums are made in 32 bits and wrap when they are stored. The target of an operation may be
// one of its operands.

#pragma once

#include <cstdint>

// Units of display coordinates in one pixel.
inline constexpr int32_t kUnitsPerPixel = 32;

struct vpoint {
    int16_t x = 0, y = 0;
    bool operator==(const vpoint&) const = default;
};

// A rectangle in pixels.
struct vrect {
    int16_t x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    bool operator==(const vrect&) const = default;
};

// A rectangle in 1/32 pixel; the far corner is where the last pixel begins.
struct vsrect {
    int32_t x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    bool operator==(const vsrect&) const = default;
};

// A vsrect by its place and size.
struct vsrect2 {
    int32_t x = 0, y = 0, w = 0, h = 0;
    bool operator==(const vsrect2&) const = default;
};

// What a bounding box starts from: any point that is added becomes the whole box.
inline constexpr vsrect kEmptyBounds = {INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};

void vsrect_to_vsrect2(vsrect2& dst, const vsrect& src);
void vsrect2_to_vsrect(vsrect& dst, const vsrect2& src);

// ---- The player calls none of this

struct vsize {
    int16_t width = 0, height = 0;
    bool operator==(const vsize&) const = default;
};

// A vrect by its place and size.
struct vrect2 {
    int16_t x = 0, y = 0, w = 0, h = 0;
    bool operator==(const vrect2&) const = default;
};

inline int32_t vrect_width(const vrect& r) { return r.x2 + 1 - r.x1; }
inline int32_t vrect_height(const vrect& r) { return r.y2 + 1 - r.y1; }
inline bool vrect_is_null(const vrect& r) { return r == vrect{}; }
inline bool vrect_pt_in_rect(const vrect& r, const vpoint& p)
{
    return r.x1 <= p.x && p.x <= r.x2 && r.y1 <= p.y && p.y <= r.y2;
}
vsize vrect_size(const vrect& r);
inline vpoint vrect_point1(const vrect& r) { return {r.x1, r.y1}; }
inline vpoint vrect_point2(const vrect& r) { return {r.x2, r.y2}; }
vpoint vrect_center_point(const vrect& r);
// Against its name: false when the corners share a row or a column.
inline bool vrect_is_empty(const vrect& r) { return r.x1 != r.x2 && r.y1 != r.y2; }
bool vrect_rect_in_rect(const vrect& outer, const vrect& inner);
void vrect_offset(vrect& r, int32_t dx, int32_t dy);
void vrect_inflate(vrect& r, int32_t n);
inline void vrect_deflate(vrect& r, int32_t n) { vrect_inflate(r, -n); }
void vrect_set_rect3(vrect& r, const vpoint& corner, const vsize& size);
// Makes the first corner the upper left one.
void vrect_normalize(vrect& r);

// The common part; null when there is none. Rectangles that share an edge overlap there.
void vrect_intersect(vrect& dst, const vrect& r1, const vrect& r2);

// Widens `r` to hold `s`. A null `r` becomes `s`, but a null `s` counts as the rectangle at the
// origin.
void vrect_union2(vrect& r, const vrect& s);

void vrect_to_vrect2(vrect2& dst, const vrect& src);
void vrect2_to_vrect(vrect& dst, const vrect2& src);
void vrect_to_vsrect(const vrect& src, vsrect& dst);

inline bool vsrect_is_null(const vsrect& r) { return r == vsrect{}; }
inline void vsrect_set_null(vsrect& r) { r = {}; }
inline bool vsrect_is_equal(const vsrect& r1, const vsrect& r2) { return r1 == r2; }

// As vrect_intersect.
void vsrect_intersect(vsrect& dst, const vsrect& r1, const vsrect& r2);

// The smallest rectangle that holds both; a null one adds nothing.
void vsrect_union(vsrect& dst, const vsrect& r1, const vsrect& r2);

// The near corner is rounded down, the far corner to the nearest pixel.
void vsrect_to_vrect(const vsrect& src, vrect& dst);

// Widens `r` to hold `s`, as vrect_union2 does.
void vsrect_vrect_union2(vrect& r, const vsrect& s);
